import { inFrench } from './i18n';
import { backstage } from './state/frame/frame';
import type { AppWindow } from './window/appWindow';

/**
 * Which section of the manual explains a dialog, by what its folded French title contains. The first row that fits
 * counts. Each section is a file of `docs`.
 */
// biome-ignore format: a table
export const TOPICS: readonly (readonly [title: RegExp, section: string])[] = [
  [/apparence du caviardage/, 's-apparence-caches'],
  [/caviard|biffure/, 's-caviarder'],
  [/signatures? numeriques?|apparences de la signature/, 's-signer-numerique'],
  [/mes signatures/, 's-signer-main'],
  [/identites approuvees/, 's-identites'],
  [/chiffre|certificat/, 's-certificats'],
  [/mot de passe|document protege/, 's-mot-de-passe'],
  [/droits du document/, 's-droits'],
  [/preparer la distribution|enveloppe/, 's-enveloppe'],
  [/nettoyer/, 's-nettoyer'],
  [/combiner/, 's-combiner'],
  [/extraire/, 's-extraire'],
  [/recadrer/, 's-recadrer'],
  [/diviser/, 's-diviser'],
  [/numerotation/, 's-numerotation'],
  [/deplacer les pages|etendue de pages/, 'ch-pages'],
  [/table des matieres/, 's-table-matieres'],
  [/propriete.* du signet|favoris/, 's-signets'],
  [/rechercher dans des pdf/, 's-rechercher-pdf'],
  [/rechercher et remplacer|rendre le document editable/, 's-rendre-editable'],
  [/zoom/, 's-zoom'],
  [/regles, grille/, 's-regles'],
  [/page web/, 's-page-web'],
  [/boite de reception/, 's-boite-reception'],
  [/dossier surveille/, 's-dossier-surveille'],
  [/numeriser|document numerise/, 's-scanner'],
  [/verificateur de l.ocr|reconnaitre le texte/, 's-ocr'],
  [/mrc/, 's-mrc'],
  [/pdf\/a/, 's-pdfa'],
  [/accessibilite|texte de remplacement/, 's-accessibilite'],
  [/reduire la taille/, 's-reduire'],
  [/copie aplatie/, 's-enregistrer'],
  [/exporter les pages en images|formulaire word/, 's-exporter'],
  [/donnees de plusieurs formulaires/, 's-plusieurs-formulaires'],
  [/donnees du formulaire|remplissage automatique/, 's-donnees'],
  [/en-tete et pied/, 's-entete'],
  [/papier a en-tete/, 's-papier-entete'],
  [/filigrane/, 's-filigrane'],
  [/police/, 's-polices'],
  [/resume des commentaires/, 's-gerer-commentaires'],
  [/orthographe/, 's-orthographe'],
  [/traitement par lots|journal des travaux/, 's-lots'],
  [/versions enregistrees/, 's-versions'],
  [/recuperation/, 's-recuperation'],
  [/envoyer par e-mail/, 's-envoyer-mail'],
  [/imprimer/, 's-imprimer'],
  [/profil de creation/, 's-profils'],
  [/proprietes du document/, 'ch-enregistrer'],
  [/logiciel pdf par defaut/, 's-par-defaut'],
  [/mise a jour/, 's-maj'],
  [/fermer le document/, 's-fermer'],
];

/** Without accents and capitals, and with one kind of apostrophe. */
export const fold = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replaceAll('’', "'")
    .toLowerCase();

/** The section for a dialog, by its title in the language of the page. */
export function manualTopic(title: string): string | null {
  const folded = fold(inFrench(title));
  return TOPICS.find(([pattern]) => pattern.test(folded))?.[1] ?? null;
}

/** The section for what the user has before him. The dialog in front decides, also when nothing explains it. */
export function currentManualTopic(app: AppWindow): string | null {
  const titles = Array.from(document.querySelectorAll('[role="dialog"]'), titleOf).filter(Boolean);
  const front = titles.at(-1);
  if (front) return manualTopic(front);
  return app.get(backstage).shown?.page === 'options' ? 'ch-options' : null;
}

const titleOf = (dialog: Element) =>
  dialog.getAttribute('aria-label') ??
  document.getElementById(dialog.getAttribute('aria-labelledby') ?? '')?.textContent ??
  '';
