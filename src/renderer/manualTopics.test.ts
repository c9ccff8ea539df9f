import { afterEach, expect, test, vi } from 'vitest';
import contents from '../../docs/contents.json';
import { playWindow, showPages } from '../../test/playWindow';
import { currentManualTopic, PANEL_TOPICS, TOPICS } from './manualTopics';
import { advancedEditor, openOptions, type ShownEditor } from './state/frame/frame';
import { panelState } from './state/frame/panels';

afterEach(() => {
  document.body.replaceChildren();
  localStorage.clear();
});

// biome-ignore format: a table
const TITLES: Readonly<Record<string, string | null>> = {
  'Apparence du caviardage': 's-apparence-caches',
  'Caviarder des pages': 's-caviarder',
  'Caviardage enregistré': 's-nettoyer',
  'Envoyer un document caviardé': 's-nettoyer',
  'Document enregistré': 's-nettoyer',
  'Apparences de la signature': 's-signer-numerique',
  'Mes signatures': 's-signer-main',
  'Propriétés du signet': 's-signets',
  'Vérificateur de l’OCR': 's-ocr',
  // « Drucken » is also « impression », and « Seitenbereich » « Plage de pages ».
  'Imprimer': 's-imprimer',
  'Étendue de pages': 'ch-pages',
  'Réduire la taille': 's-reduire',
  // Each of these would also fit a broader row.
  'Signatures numériques': 's-verifier-signatures',
  'Changer le mot de passe du fichier': 's-certificats',
  'Chiffrement par certificat — {step}': 's-destinataires',
  'Document chiffré par certificat': 's-mot-de-passe',
  'Protection par mot de passe': 's-proteger',
  'Enveloppe sécurisée': 's-enveloppes',
  'Porte-documents PDF': 's-porte-documents',
  'Mettre à jour l’en-tête et le pied de page': 's-entete',
  'Importer une page comme calque': 's-calques',
  'Fichier d’un autre serveur': 's-se-deplacer',
  'Fichiers d’autres serveurs': 's-index',
  'Convertir en Formulaire Word': 's-exporter',
  'Journal et rapport': 's-assistance',
  'Propriétés — {describeAnnotation}': 's-modifier-commentaires',
  '{x} — propriétés': 's-proprietes-champs',
  'Formulaire XFA — {name}': 's-xfa',
  'Baliser les commentaires, liens et champs sans balise': 's-balises',
  'Copie {label}': 's-normes',
  'Options d’accessibilité': 's-lecteurs-ecran',
  'Traitement par lots': 's-lots',
  'Numérotation Bates : résultat': 's-bates-fichiers',
  'Supprimer la séquence': 's-lots',
  'Vérifier l’orthographe': 's-orthographe',
  'Retirer le dictionnaire': 's-dictionnaires',
  'Changements depuis la signature de {who}': 's-verifier-signatures',
  'Revenir à une version': 's-versions',
  'Relecture partagée : code d’accès': 's-relecture-partagee',
  'Profil de création': 's-profils',
  // A window has other links, and other headers.
  'Lien vers une adresse web': 's-editeur-objets',
  'Paragraphe': 's-editeur-styles',
  'Contrat de licence': null,
};

test.each(['fr', 'en', 'de', 'es'])('dialogs lead to their sections: %s', async language => {
  localStorage.setItem('ostrel.langue', language);
  vi.resetModules();
  const { t } = await import('./i18n');
  const { manualTopic } = await import('./manualTopics');
  // What a file is called says nothing.
  const values = {
    name: 'caviardage.pdf',
    x: t('Champ de signature'),
    describeAnnotation: t('Note'),
    label: 'PDF/X-4',
    step: t('1. Destinataires'),
    who: 'Anne',
  };
  expect(Object.fromEntries(Object.keys(TITLES).map(title => [title, manualTopic(t(title, values))]))).toEqual(TITLES);
});

test('the manual has each place', () => {
  const places = Object.entries(contents).flat(2);
  expect(
    [...TOPICS.map(([, place]) => place), ...Object.values(PANEL_TOPICS), 'ch-options'].filter(
      place => !places.includes(place),
    ),
  ).toEqual([]);
});

test('the dialog in front decides, then the options', () => {
  const { app } = playWindow();
  expect(currentManualTopic(app)).toBeNull();
  showPages(app, 1);
  app.set(advancedEditor, { editor: {} as ShownEditor });
  expect(currentManualTopic(app)).toBe('ch-editeur-avance');
  document.body.innerHTML = '<div role="dialog" aria-label="En-tête et pied de page"></div>';
  expect(currentManualTopic(app)).toBe('s-editeur-pages');
  app.set(advancedEditor, { editor: null });
  expect(currentManualTopic(app)).toBe('s-entete');
  document.body.replaceChildren();
  app.set(panelState, { open: 'compare' });
  expect(currentManualTopic(app)).toBeNull();
  document.body.innerHTML = '<aside class="panel"><input></aside>';
  document.querySelector('input')?.focus();
  expect(currentManualTopic(app)).toBe('s-comparer');
  openOptions(app);
  expect(currentManualTopic(app)).toBe('ch-options');

  document.body.innerHTML =
    '<div role="dialog" aria-labelledby="a"><h2 id="a">Imprimer</h2></div><div role="dialog" aria-label="Zoom à"></div>';
  expect(currentManualTopic(app)).toBe('s-zoom');
  document.querySelector('h2')?.setAttribute('tabindex', '-1');
  document.querySelector('h2')?.focus();
  expect(currentManualTopic(app)).toBe('s-imprimer');
  document.body.innerHTML += '<div role="dialog" aria-label="Contrat de licence"></div>';
  expect(currentManualTopic(app)).toBeNull();
});
