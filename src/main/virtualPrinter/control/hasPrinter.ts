import { hasHelper } from '../../tools/toolPath';
import { spoolFolder } from '../spool/spoolFolder';

/** Whether pages offer the printer: on Windows it can be installed by a program of its own. */
export const hasPrinter = () =>
  process.platform === 'win32' ? hasHelper('imprimante-changer') : spoolFolder() !== undefined;
