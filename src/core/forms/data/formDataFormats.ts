import { french } from '../../i18n';

export type FormDataFormat = 'xfdf' | 'fdf' | 'xml' | 'txt' | 'csv' | 'html' | 'json';

/** In the order of the export. */
export const FORMATS: readonly { id: FormDataFormat; label: string; hint: string }[] = [
  { id: 'xfdf', label: 'XFDF', hint: french('format d’échange XML d’Adobe, lu par la plupart des logiciels PDF') },
  { id: 'fdf', label: 'FDF', hint: french('ancien format d’Adobe') },
  { id: 'xml', label: 'XML', hint: french('un élément par champ') },
  {
    id: 'txt',
    label: french('Texte (tabulations)'),
    hint: french('les noms des champs, puis les valeurs, séparés par des tabulations'),
  },
  { id: 'csv', label: french('CSV (Excel)'), hint: french('une ligne de noms de champs, une ligne de valeurs') },
  {
    id: 'html',
    label: 'HTML',
    hint: french('tableau des champs et des valeurs, à ouvrir dans un navigateur ou à imprimer'),
  },
  { id: 'json', label: 'JSON', hint: french('pour un autre programme') },
];

/** Of the dialogs that open and save such files. The first extension is the format. */
export const FORM_DATA_FILTERS: readonly { name: string; extensions: readonly [FormDataFormat, ...string[]] }[] = [
  { name: french('Données XFDF'), extensions: ['xfdf'] },
  { name: french('Données FDF'), extensions: ['fdf'] },
  { name: french('Données XML'), extensions: ['xml'] },
  { name: french('Texte séparé par des tabulations'), extensions: ['txt'] },
  { name: french('CSV (Excel)'), extensions: ['csv'] },
  { name: french('Page HTML'), extensions: ['html', 'htm'] },
  { name: 'JSON', extensions: ['json'] },
];
