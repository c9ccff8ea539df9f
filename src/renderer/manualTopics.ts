import { dictionary, inFrench } from './i18n';
import type { PanelId } from './panels';
import { backstage, shownEditor } from './state/frame/frame';
import { panelState } from './state/frame/panels';
import type { AppWindow } from './window/appWindow';

/**
 * Which section of the manual explains a dialog, by what its folded French title contains. The first row that fits
 * counts. Each place is a file of `docs`; what has no section yet leads to its chapter.
 */
// biome-ignore format: a table
export const TOPICS: readonly (readonly [title: RegExp, section: string])[] = [
  [/^formulaire xfa —|^abandonner ce formulaire/, 's-xfa'],
  [/— proprietes$|calcul des champs/, 's-proprietes-champs'],
  [/apparence du caviardage/, 's-apparence-caches'],
  [/nettoyer|^(caviardage|document) enregistre$|envoyer (un document caviarde|le document)$/, 's-nettoyer'],
  [/caviard|biffure/, 's-caviarder'],
  [/^signatures numeriques$|^changements depuis la signature/, 's-verifier-signatures'],
  [/^versions enregistrees|^revenir a une version|enregistrer une revision|conserver les revisions/, 's-versions'],
  [/signatures? numeriques?|apparences de la signature/, 's-signer-numerique'],
  [/mes signatures/, 's-signer-main'],
  [/identites approuvees/, 's-identites'],
  [/^chiffrement par certificat|faits pour signer|ajouter mon certificat/, 's-destinataires'],
  [/^document chiffre/, 's-mot-de-passe'],
  [/chiffre|certificat/, 's-certificats'],
  [/mot de passe du fichier/, 's-certificats'],
  [/protection par mot de passe|^supprimer le plan$/, 's-proteger'],
  [/mot de passe|document protege/, 's-mot-de-passe'],
  [/droits du document/, 's-droits'],
  [/preparer la distribution/, 's-diffuser'],
  [/enveloppe/, 's-enveloppes'],
  [/importer des reglages/, 's-tous-les-postes'],
  [/^verifier l.orthographe$/, 's-orthographe'],
  [/^retirer le dictionnaire$/, 's-dictionnaires'],
  [/comparaison visuelle/, 's-comparer-images'],
  [/combiner/, 's-combiner'],
  [/extraire/, 's-extraire'],
  [/recadrer/, 's-recadrer'],
  [/diviser/, 's-diviser'],
  [/numerotation bates|^abandonner cette numerotation|^ces numeros ont deja/, 's-bates-fichiers'],
  [/numerotation/, 's-numerotation'],
  [/deplacer les pages|etendue de pages/, 'ch-pages'],
  [/table des matieres/, 's-table-matieres'],
  [/propriete.* du signet|favoris/, 's-signets'],
  [/rechercher dans des pdf/, 's-rechercher-pdf'],
  [/rendre le document editable|^abandonner les modifications$/, 's-editeur-ouvrir'],
  [/rechercher et remplacer/, 's-editeur-suivi'],
  [/^(paragraphe|bordure et trame|style personnel|supprimer le style)$/, 's-editeur-styles'],
  [/^(inserer un (tableau|symbole)|lien vers une adresse web)$/, 's-editeur-objets'],
  [/^(format de papier|retirer la page)$/, 's-editeur-pages'],
  [/zoom/, 's-zoom'],
  [/regles, grille/, 's-regles'],
  [/page web/, 's-page-web'],
  [/boite de reception/, 's-boite-reception'],
  [/dossier surveille|^surveiller et convertir/, 's-dossier-surveille'],
  [/numeriser|document numerise/, 's-scanner'],
  [/verificateur de l.ocr|reconnaitre le texte/, 's-ocr'],
  [/mrc/, 's-mrc'],
  [/pdf\/a/, 's-pdfa'],
  [/aux normes|pdf\/[xe]-|uspto \(/, 's-normes'],
  [/verifier la conformite/, 's-conformite'],
  [/^baliser le document/, 's-baliser'],
  [/^baliser les|en artefact|(proprietes de|supprimer) la balise/, 's-balises'],
  [/options d.accessibilite/, 's-lecteurs-ecran'],
  [/accessibilite|texte de remplacement/, 's-accessibilite'],
  [/reduire la taille/, 's-reduire'],
  [/vignettes incorporees/, 's-vignettes'],
  [/copie aplatie/, 's-enregistrer'],
  [/exporter les pages en images/, 's-pages-images'],
  [/^convertir en /, 's-exporter'],
  [/donnees de plusieurs formulaires/, 's-plusieurs-formulaires'],
  [/donnees du formulaire|remplissage automatique/, 's-donnees'],
  [/en-tete et pied/, 's-entete'],
  [/papier a en-tete/, 's-papier-entete'],
  [/filigrane/, 's-filigrane'],
  [/^police$/, 's-modifier-texte'],
  [/resume des commentaires/, 's-gerer-commentaires'],
  [/traitement|journal des travaux|la sequence$|inserer des pages/, 's-lots'],
  [/recuperation/, 's-recuperation'],
  [/envoyer par e-mail/, 's-envoyer-mail'],
  [/imprimer/, 's-imprimer'],
  [/profil de creation|supprimer le profil|numerisation non protegee/, 's-profils'],
  [/proprietes du document/, 's-proprietes'],
  [/logiciel pdf par defaut/, 's-par-defaut'],
  [/mise a jour/, 's-maj'],
  [/fermer le document/, 's-fermer'],
  [/modifications non enregistrees/, 's-fermer'],
  [/^proprietes —/, 's-modifier-commentaires'],
  [/exporter les commentaires/, 's-gerer-commentaires'],
  [/relecture partagee|retirer de la session/, 's-relecture-partagee'],
  [/fichier joint/, 's-notes'],
  [/texte a inserer|^remplacer .*par$/, 's-marquer-texte'],
  [/tampon|nouveau groupe/, 's-mes-tampons'],
  [/en-tete et (un|le) pied/, 's-entete'],
  [/calque/, 's-calques'],
  [/proprietes de l.image/, 's-modifier-objet'],
  [/(renommer|supprimer) l.image|categorie/, 's-clipart'],
  [/ouvrir le lien|fichier d.un autre serveur/, 's-se-deplacer'],
  [/lien/, 's-liens'],
  [/zone de la page/, 's-copier'],
  [/pivoter|supprimer (la|.+) pages? \?|pages blanches|proprietes de la page/, 's-organiser'],
  [/combinaison/, 's-combiner'],
  [/index|fichiers d.autres serveurs/, 's-index'],
  [/plusieurs langues/, 's-ocr'],
  [/page scannee/, 's-corriger-scan'],
  [/scanner|numerisation/, 's-scanner'],
  [/office/, 's-office'],
  [/nouveau document|a convertir|fichiers deposes|non converti/, 's-creer'],
  [/porte-documents|dossier tres volumineux|dans ce dossier|retirer le dossier/, 's-porte-documents'],
  [/changer l.extension/, 's-pieces-jointes'],
  [/fax/, 's-fax'],
  [/enregistrement impossible|fichier a change|n.est plus la|document signe|version enregistree/, 's-enregistrer'],
  [/plan de signature/, 's-plans-signature'],
  [/champs de signature/, 's-verifier-signatures'],
  [/l.identite/, 's-identites'],
  [/supprimer le serveur/, 's-signature-durable'],
  [/jeu de codes/, 's-apparence-caches'],
  [/loupe|vue agrandie/, 's-zoom'],
  [/acces rapide/, 's-acces-rapide'],
  [/recherche windows/, 's-recherche-windows'],
  [/journal et rapport/, 's-assistance'],
];

/** Where the side panels are explained. */
export const PANEL_TOPICS: Readonly<Record<PanelId, string>> = {
  pages: 's-vignettes',
  bookmarks: 's-signets',
  destinations: 's-destinations',
  layers: 's-calques',
  search: 's-rechercher',
  compare: 's-comparer',
  attachments: 's-pieces-jointes',
  comments: 's-gerer-commentaires',
  stamps: 's-mes-tampons',
  clipart: 's-clipart',
  readingOrder: 's-ordre-lecture',
  fields: 's-creer-formulaire',
  watermarks: 's-filigrane',
  signatures: 's-verifier-signatures',
  signPlans: 's-plans-signature',
  protection: 's-proteger',
  envelopes: 's-enveloppes',
  tags: 's-balises',
};

/** What the advanced editor does in its own way, by the section that explains it for the rest of the program. */
const IN_EDITOR: Readonly<Record<string, string>> = {
  's-entete': 's-editeur-pages',
  's-modifier-texte': 's-editeur-texte',
};

/** Without accents and capitals, and with one kind of apostrophe. */
export const fold = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .replaceAll('’', "'")
    .toLowerCase();

/** The section for a dialog, by its title in the language of the page: « Drucken » is « Imprimer », but « impression » too. */
export function manualTopic(title: string): string | null {
  const texts = Array.from(dictionary).flatMap(([french, shown]) => (shown === title ? french : []));
  const folded = [...texts, inFrench(title)].map(fold);
  return TOPICS.find(([pattern]) => folded.some(text => pattern.test(text)))?.[1] ?? null;
}

/** The section for what the user has before him: the dialog that has the keys or lies in front, also when nothing explains it, or the panel. */
export function currentManualTopic(app: AppWindow): string | null {
  const dialogs = Array.from(document.querySelectorAll('[role="dialog"]')).filter(titleOf);
  // A small window that stays open, like the magnifier, may come after the dialog in use.
  const front = dialogs.find(dialog => dialog.contains(document.activeElement)) ?? dialogs.at(-1);
  const isEditing = !!app.get(shownEditor);
  if (front) {
    const section = manualTopic(titleOf(front));
    return (isEditing && section && IN_EDITOR[section]) || section;
  }
  if (app.get(backstage).shown?.page === 'options') return 'ch-options';
  if (isEditing) return 'ch-editeur-avance';
  const { open } = app.get(panelState);
  return open && document.activeElement?.closest('aside.panel') ? PANEL_TOPICS[open] : null;
}

const titleOf = (dialog: Element) =>
  dialog.getAttribute('aria-label') ??
  document.getElementById(dialog.getAttribute('aria-labelledby') ?? '')?.textContent ??
  '';
