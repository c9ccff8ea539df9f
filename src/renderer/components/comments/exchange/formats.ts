import { french } from '../../../../core/i18n';

/** The files that comments can leave in, in the order of the dialog. `filter` names them where a place is chosen. */
export const COMMENT_FORMATS = [
  {
    id: 'xfdf',
    label: 'XFDF',
    hint: french('format d’échange d’Adobe, relu par la plupart des logiciels PDF'),
    filter: french('Commentaires XFDF'),
  },
  {
    id: 'fdf',
    label: 'FDF',
    hint: french('ancien format d’Adobe, pour les logiciels qui ne lisent pas le XFDF'),
    filter: french('Commentaires FDF'),
  },
  {
    id: 'xml',
    label: 'XML',
    hint: french('le même contenu que le XFDF, dans un fichier .xml'),
    filter: french('Commentaires XML'),
  },
  {
    id: 'txt',
    label: french('Texte'),
    hint: french('liste lisible (page, type, auteur, date, texte, réponses), sans réimport possible'),
    filter: french('Texte'),
  },
] as const;

export type CommentFileFormat = (typeof COMMENT_FORMATS)[number]['id'];

/** The files that they can come from. */
export const IMPORT_FILTERS = [
  {
    name: french('Commentaires (XFDF, FDF) ou autre version du document (PDF)'),
    extensions: ['xfdf', 'xml', 'fdf', 'pdf'],
  },
  { name: french('Commentaires XFDF'), extensions: ['xfdf', 'xml'] },
  { name: french('Commentaires FDF'), extensions: ['fdf'] },
  { name: french('Autre version du document (PDF)'), extensions: ['pdf'] },
];
