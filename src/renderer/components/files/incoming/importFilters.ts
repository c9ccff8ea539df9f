import {
  IMAGE_EXTENSIONS,
  IMPORT_EXTENSIONS,
  IMPORT_OFFICE,
  IMPORT_PS,
  IMPORT_WEB,
  IMPORT_XPS,
} from '../../../../core/creation/fileKinds';
import { t } from '../../../i18n';

const filter = (name: string, extensions: readonly string[]) => ({ name, extensions: [...extensions] });

/** For the dialogs that take files of any kind. */
export const IMPORT_FILTERS = [
  filter(t('Fichiers pris en charge'), IMPORT_EXTENSIONS),
  filter('PDF', ['pdf']),
  filter(t('Images'), IMAGE_EXTENSIONS),
  filter(t('Documents Office'), IMPORT_OFFICE),
  filter(t('E-mails et pages web'), IMPORT_WEB),
  filter(t('Documents XPS'), IMPORT_XPS),
  filter(t('PostScript et EPS'), IMPORT_PS),
];
