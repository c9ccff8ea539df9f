import type { FileFilter } from '../../../bridge/files';
import { t } from '../../i18n';

const type = (extension: string, name: string): FileFilter => ({ name, extensions: [extension] });

/** In the order in which « Enregistrer sous » lists them. */
export const FILE_TYPES = {
  docx: type('docx', t('Document Word')),
  doc: type('doc', t('Document Word 97-2003')),
  xlsx: type('xlsx', t('Classeur Excel')),
  xls: type('xls', t('Classeur Excel 97-2003')),
  pptx: type('pptx', t('Présentation PowerPoint')),
  rtf: type('rtf', t('Document RTF')),
  wpd: type('wpd', t('Document WordPerfect 5.1')),
  xps: type('xps', t('Document XPS')),
  oxps: type('oxps', t('Document OpenXPS')),
  txt: type('txt', t('Texte')),
};
