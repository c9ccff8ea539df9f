import { hasHelper } from '../../tools/toolPath';
import { spoolFolder } from '../spool/spoolFolder';

/** Whether pages offer the printer: on Windows it can always be installed. */
export const hasPrinter = () => (process.platform === 'win32' ? hasHelper() : spoolFolder() !== undefined);
