import { oneOf, readFields } from '../../shared/json';
import { readStoredJson, writeStoredJson } from './storage';

export interface PrinterPrefs {
  /** Which printer the dialogs propose: the system's default one, or the one used last. */
  proposal: 'default' | 'last';
  last: string;
}

const KEY = 'ostrel.imprimante';

export const loadPrinterPrefs = () =>
  readFields<PrinterPrefs>(readStoredJson(KEY), { proposal: 'default', last: '' }, { proposal: oneOf(['last']) });

const change = (fields: Partial<PrinterPrefs>) => writeStoredJson(KEY, { ...loadPrinterPrefs(), ...fields });

export const savePrinterProposal = (proposal: PrinterPrefs['proposal']) => change({ proposal });

export function rememberPrinter(name: string) {
  if (name) change({ last: name });
}

export function proposedPrinter(printers: readonly { name: string; isDefault: boolean }[], prefs: PrinterPrefs) {
  const last = prefs.proposal === 'last' ? printers.find(({ name }) => name === prefs.last) : undefined;
  return (last ?? printers.find(({ isDefault }) => isDefault) ?? printers[0])?.name;
}
