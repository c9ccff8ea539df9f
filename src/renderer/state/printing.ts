import type { Printer } from '../../bridge/printing';
import type { Rect } from '../../core/geometry/geometry';
import type { PrintLayoutSettings } from '../../core/printing/settings/layoutSettings';
import { oneOf, readFields } from '../../shared/json';
import { reasonOf } from '../../shared/reasonOf';
import { t } from '../i18n';
import type { AppWindow } from '../window/appWindow';
import { defineSlice } from '../window/slices';
import { setNotice } from './frame/status';
import { readStoredJson, writeStoredJson } from './storage/storage';

/** The print dialog, and the parts of a page that it offers. */
export const printUi = defineSlice({
  open: false,
  /** The visible part of the current page when the dialog opened: shares of it as shown, from its upper left corner. */
  view: null as readonly [left: number, top: number, right: number, bottom: number] | null,
  /** The zone last traced for printing, in page space. */
  zone: null as { pageId: string; rect: Rect } | null,
  /** The zone has just been traced. Later prints only offer it. */
  isZoneNew: false,
});

/** What is chosen for the prints of the document that is open, and ends with it. */
export const documentPrint = defineSlice({
  settings: {} as Partial<PrintLayoutSettings>,
  /** Of a print without the system's dialog. */
  copies: 1,
});

/** The printers of the workstation; none until the answer is there, and where printing needs the browser. */
export const printerList = defineSlice({
  printers: [] as readonly Printer[],
  asked: null as Promise<readonly Printer[]> | null,
});

/** Once for each page: the system may take seconds. After a failure, which the user is told, the next print asks anew. */
export function askPrinters(app: AppWindow) {
  const asked = app.get(printerList).asked ?? findPrinters(app);
  app.set(printerList, { asked });
  return asked;
}

async function findPrinters(app: AppWindow): Promise<readonly Printer[]> {
  try {
    const printers = (await app.platform.directPrint?.printers()) ?? [];
    app.set(printerList, { printers });
    return printers;
  } catch (error) {
    app.set(printerList, { asked: null });
    setNotice(app, t('Les imprimantes de ce poste n’ont pas pu être lues : {reason}', { reason: reasonOf(error) }));
    return [];
  }
}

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

export function proposedPrinter(printers: readonly Pick<Printer, 'name' | 'isDefault'>[], prefs: PrinterPrefs) {
  const last = prefs.proposal === 'last' ? printers.find(({ name }) => name === prefs.last) : undefined;
  return (last ?? printers.find(({ isDefault }) => isDefault) ?? printers[0])?.name;
}
