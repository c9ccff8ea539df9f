import koffi from 'koffi';
import type { SheetFile } from '../../../../printing/manifest';
import { library, type WindowsCall } from '../library';
import { WindowsError } from '../windowsError';
import { openPicture } from './picture';
import { isTwoSided, sheetSettings, withCopies } from './printerSettings';
import { type Paper, sheetPlace } from './sheetPlace';
import { driverError, type Printer } from './spooler';

const gdi = library('gdi32.dll');
const createDevice: (...given: unknown[]) => Device = gdi.func(
  'uintptr_t __stdcall CreateDCW(str16 driver, str16 printer, str16 port, void *settings)',
);
const changeDevice: (...given: unknown[]) => Device = gdi.func(
  'uintptr_t __stdcall ResetDCW(uintptr_t device, void *settings)',
);
const deleteDevice: WindowsCall = gdi.func('int32 __stdcall DeleteDC(uintptr_t device)');
const DOCUMENT = koffi.struct({ size: 'int32', name: 'str16', output: 'str16', type: 'str16', flags: 'uint32' });
const startDocument: WindowsCall = gdi.func('__stdcall', 'StartDocW', 'int32', ['uintptr_t', koffi.pointer(DOCUMENT)]);
const startPage: WindowsCall = gdi.func('int32 __stdcall StartPage(uintptr_t device)');
const endPage: WindowsCall = gdi.func('int32 __stdcall EndPage(uintptr_t device)');
const endDocument: WindowsCall = gdi.func('int32 __stdcall EndDoc(uintptr_t device)');
const abortDocument: WindowsCall = gdi.func('int32 __stdcall AbortDoc(uintptr_t device)');
const fact: WindowsCall = gdi.func('int32 __stdcall GetDeviceCaps(uintptr_t device, int32 which)');
const setStretching: WindowsCall = gdi.func('int32 __stdcall SetStretchBltMode(uintptr_t device, int32 mode)');
const setOrigin: WindowsCall = gdi.func(
  'int32 __stdcall SetBrushOrgEx(uintptr_t device, int32 x, int32 y, void *former)',
);
const stretch: WindowsCall = gdi.func(
  'int32 __stdcall StretchDIBits(uintptr_t device, int32, int32, int32, int32, int32, int32, int32, int32, void *pixels, void *head, uint32 colors, uint32 how)',
);

type Device = number | bigint;

/** Scales down by mean colours, so that thin lines stay. */
const SMOOTH = 4;
const COPY = 0xcc0020;

/** The user has given up the print: in a dialog of the driver, or in the printer's queue. */
const CANCELLED = [63, 1223];
/** What a negative result of a print means, as Windows numbers its errors. */
const REASONS: Readonly<Record<number, number>> = { [-3]: 63, [-4]: 112, [-5]: 8 };

export interface Print {
  printer: Printer;
  printerName: string;
  /** For the queue. */
  name: string;
  /** Those that count for all sheets. */
  settings: Buffer;
  copies: number;
  /** Whole copies one after the other, and not all of the first sheet at first. */
  collate: boolean;
  sheets: readonly SheetFile[];
  /** Path of a file to print into; null for the printer. */
  output: string | null;
  write(line: string): Promise<void>;
}

export type PrintEnd = 'ok' | 'cancel' | 'invalid';

/** Ends when all sheets are in the printer's queue, and writes a line for each. */
export async function printSheets({
  printer,
  printerName,
  name,
  copies,
  collate,
  sheets,
  output,
  write,
  ...print
}: Print): Promise<PrintEnd> {
  const { settings, times } = withCopies(printerName, print.settings, copies, sheets.length > 1 && collate);
  const settingsOf = sheetSettings(printer, printerName, settings);
  let present = sheets[0] && settingsOf(sheets[0]);
  const device = present ? createDevice(null, printerName, null, present) : 0;
  if (!device) return 'invalid';
  try {
    check(startDocument(device, { size: koffi.sizeof(DOCUMENT), name, output, type: null, flags: 0 }));
    /** Of the paper that lies in the printer. */
    let sides = 0;
    for (let copy = 0; copy < times; copy++) {
      // It would begin on the back of the one before.
      if (sides % 2 && isTwoSided(printerName, settings)) printPage(device);
      for (const sheet of sheets) {
        const wanted = settingsOf(sheet);
        if (wanted !== present) {
          if (!changeDevice(device, wanted)) throw driverError();
          sides = 0;
        }
        present = wanted;
        printPage(device, sheet);
        await write('@feuille');
        sides++;
      }
    }
    check(endDocument(device));
    return 'ok';
  } catch (error) {
    abortDocument(device);
    if (error instanceof WindowsError && CANCELLED.includes(error.code)) return 'cancel';
    throw error;
  } finally {
    deleteDevice(device);
  }
}

/** Without a sheet it stays empty. */
function printPage(device: Device, sheet?: SheetFile) {
  check(startPage(device));
  if (sheet) drawSheet(device, sheet);
  check(endPage(device));
}

function drawSheet(device: Device, sheet: SheetFile) {
  const picture = openPicture(sheet.file);
  try {
    setStretching(device, SMOOTH);
    setOrigin(device, 0, 0, null);
    const { left, top, width, height } = sheetPlace([sheet.width, sheet.height], paperOf(device));
    const dot = (line: number) => top + Math.round((line * height) / picture.height);
    for (const band of picture.bands()) {
      const [from, to] = [dot(band.top), dot(band.top + band.height)];
      const place = [left, from, width, to - from, 0, 0, picture.width, band.height];
      // Zero alone is a failure.
      check(Math.abs(stretch(device, ...place, band.pixels, head(picture.width, band.height), 0, COPY)));
    }
  } finally {
    picture.close();
  }
}

function paperOf(device: Device): Paper {
  const facts = (x: number, y: number) => [fact(device, x), fact(device, y)] as const;
  return { printable: facts(8, 10), dotsPerInch: facts(88, 90), whole: facts(110, 111), margin: facts(112, 113) };
}

/** Says what the pixels of a band are (BITMAPINFOHEADER). */
function head(width: number, height: number): Buffer {
  const bytes = Buffer.alloc(40);
  bytes.writeInt32LE(bytes.length, 0);
  bytes.writeInt32LE(width, 4);
  // From top to bottom.
  bytes.writeInt32LE(-height, 8);
  bytes.writeInt16LE(1, 12);
  bytes.writeInt16LE(24, 14);
  return bytes;
}

function check(result: number) {
  if (result > 0) return;
  throw REASONS[result] ? new WindowsError(REASONS[result]) : driverError();
}
