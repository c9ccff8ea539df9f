import { french } from '../i18n';

/** What the checker looks at, in the order of its options. Both texts are translated where they are shown. */
export const CHECKS = [
  ...category(french('Document'), {
    tagged: french('Document balisé'),
    language: french('Langue du document'),
    title: french('Titre du document'),
    displayTitle: french('Titre affiché dans la barre de titre'),
    permissions: french('Accès des lecteurs d’écran'),
    bookmarks: french('Signets'),
    fonts: french('Polices incorporées'),
    unicode: french('Texte restituable (Unicode)'),
    pdfua: french('Déclaration PDF/UA'),
  }),
  ...category(french('Contenu des pages'), {
    scanned: french('Pages numérisées'),
    untagged: french('Tout le contenu est balisé'),
    altText: french('Texte de remplacement des figures'),
    altNested: french('Textes de remplacement des éléments parents et enfants'),
    altContent: french('Textes de remplacement associés à un contenu'),
    altHidesAnnot: french('Textes de remplacement qui masquent une annotation'),
    annotAlt: french('Textes de remplacement des annotations'),
    headings: french('Titres'),
    tables: french('Tableaux avec en-têtes'),
    tableStructure: french('Relations entre les éléments des tableaux'),
    tableRegular: french('Même nombre de cellules dans chaque ligne des tableaux'),
    tableSummary: french('Résumé des tableaux'),
    lists: french('Listes'),
    listItems: french('Étiquette et contenu des éléments de liste'),
  }),
  ...category(french('Formulaires, liens et pièces jointes'), {
    tooltips: french('Info-bulles des champs'),
    links: french('Description des liens'),
    linkTargets: french('Liens multiples vers une même cible'),
    targetSize: french('Taille des cibles (44 × 44 pixels)'),
    annotsTagged: french('Liens, champs et commentaires dans la structure'),
    tabs: french('Ordre de tabulation'),
    attachments: french('Description des pièces jointes'),
  }),
  ...category(french('À vérifier soi-même'), {
    order: french('Ordre de lecture logique'),
    layout: french('Tableaux et listes'),
    contrast: french('Contraste des couleurs'),
    color: french('Information portée par la couleur seule'),
  }),
];

export type CheckId = (typeof CHECKS)[number]['id'];

export const CATALOG = Object.fromEntries(CHECKS.map(check => [check.id, check])) as Record<
  CheckId,
  (typeof CHECKS)[number]
>;

function category<Id extends string>(category: string, labels: Record<Id, string>) {
  return Object.entries<string>(labels).map(([id, label]) => ({ id: id as Id, category, label }));
}
