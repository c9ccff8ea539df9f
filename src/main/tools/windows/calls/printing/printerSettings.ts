import type { Duplex } from '../../../../../bridge/printing';
import type { SheetFile } from '../../../../printing/manifest';
import { library, type WindowsCall } from '../library';
import { choosePaper } from './choosePaper';
import { driverError, type Printer, untilZero } from './spooler';

const spooler = library('winspool.drv');
const documentProperties: WindowsCall = spooler.func(
  'int32 __stdcall DocumentPropertiesW(uintptr_t window, uintptr_t printer, str16 name, _Out_ void *result, void *given, uint32 how)',
);
const capabilities: WindowsCall = spooler.func(
  'int32 __stdcall DeviceCapabilitiesW(str16 name, str16 port, uint16 which, _Out_ void *list, void *settings)',
);
const RESULT = 2;
const GIVEN = 8;

/** What a driver can tell of its printer. */
const FIELDS = 1;
const PAPERS = 2;
const PAPER_SIZES = 3;
const LARGEST = 5;
const TRAYS = 6;
const BOTH_SIDES = 7;
const TRAY_NAMES = 12;
const MOST_COPIES = 18;
const COLLATES = 22;

/** Places in a DEVMODE, which holds the settings of a print, and the flags that say which of them count. */
const FLAGS = 72;
const AT = { orientation: 76, paper: 78, length: 80, width: 82, copies: 86, tray: 88, duplex: 94, collate: 100 };
const HAS = {
  orientation: 1,
  paper: 2,
  length: 4,
  width: 8,
  copies: 0x100,
  tray: 0x200,
  duplex: 0x1000,
  collate: 0x8000,
};
type Field = keyof typeof AT;
const ANY_SIZE = HAS.width | HAS.length;
const PAPER_NAME = 0x10000;
const DUPLEX: Readonly<Record<Duplex, number>> = { none: 1, long: 2, short: 3 };

/** Paper is measured in tenths of a millimetre, and these settings know none of more than three metres. */
const INCH = 254;
const LONGEST = 0x7fff;

function changed(settings: Buffer, values: Partial<Record<Field, number>>): Buffer {
  const result = Buffer.from(settings);
  let flags = settings.readUInt32LE(FLAGS);
  // One way to name a paper rules out the others.
  if ('paper' in values || 'width' in values) flags &= ~(HAS.paper | ANY_SIZE | PAPER_NAME);
  // Some drivers look at it all the same, and 256 (DMPAPER_USER) is the first of many a driver's own papers.
  if ('width' in values) result.writeInt16LE(0, AT.paper);
  for (const [field, value] of Object.entries(values) as [Field, number][]) {
    result.writeInt16LE(Math.min(Math.round(value), LONGEST), AT[field]);
    flags |= HAS[field];
  }
  result.writeUInt32LE(flags >>> 0, FLAGS);
  return result;
}

/** The names of the trays that a printer has, in the order of its driver. */
export const trayNames = (printer: string) => listOf(printer, TRAY_NAMES, 48, untilZero);

function listOf<Item>(printer: string, which: number, size: number, read: (item: Buffer) => Item): Item[] {
  const count = capabilities(printer, null, which, null, null);
  if (count <= 0) return [];
  const list = Buffer.alloc(count * size);
  capabilities(printer, null, which, list, null);
  return Array.from({ length: count }, (_, at) => read(list.subarray(at * size, (at + 1) * size)));
}

/** As much as the driver writes, which has settings of its own too. */
function roomForSettings(printer: Printer, name: string): Buffer {
  const size = documentProperties(0, printer, name, null, null, 0);
  if (size <= 0) throw driverError();
  return Buffer.alloc(size);
}

/** The settings with which the user's prints begin. */
export function usualSettings(printer: Printer, name: string): Buffer {
  const settings = roomForSettings(printer, name);
  if (documentProperties(0, printer, name, settings, null, RESULT) < 0) throw driverError();
  return settings;
}

export const withDuplex = (settings: Buffer, duplex: Duplex) => changed(settings, { duplex: DUPLEX[duplex] });

/** Whether it prints on both sides: settings may ask this of a printer that can't. */
export const isTwoSided = (printer: string, settings: Buffer) =>
  capabilities(printer, null, BOTH_SIDES, null, null) === 1 &&
  Boolean(settings.readUInt32LE(FLAGS) & HAS.duplex) &&
  settings.readInt16LE(AT.duplex) > DUPLEX.none;

/**
 * Has the printer make the copies. `times` says how often the sheets have to be sent: some printers make no copies, or
 * none that are sorted.
 */
export function withCopies(printer: string, settings: Buffer, copies: number, collate: boolean) {
  const can = (which: number) => capabilities(printer, null, which, null, null);
  const isAlone = can(MOST_COPIES) >= copies && (!collate || can(COLLATES) === 1);
  return {
    settings: changed(settings, { copies: isAlone ? copies : 1, collate: Number(collate) }),
    times: isAlone ? 1 : copies,
  };
}

const NONE = [0, 0] as const;
/** Of any size that the printer can be told. */
function largestPaper(name: string) {
  if ((capabilities(name, null, FIELDS, null, null) & ANY_SIZE) !== ANY_SIZE) return NONE;
  const largest = capabilities(name, null, LARGEST, null, null);
  return [largest & 0xffff, largest >>> 16] as const;
}

/**
 * Gives the settings of a print with the paper and the tray of a sheet. Those for the same paper share one object: a printer
 * that is told anew begins another sheet, even where the back is still free.
 */
export function sheetSettings(printer: Printer, name: string, settings: Buffer) {
  const sizes = listOf(name, PAPER_SIZES, 8, size => [size.readInt32LE(0), size.readInt32LE(4)] as const);
  const listed = listOf(name, PAPERS, 2, id => id.readInt16LE()).map((id, at) => ({ id, size: sizes[at] ?? NONE }));
  const trays = listOf(name, TRAYS, 2, id => id.readInt16LE());
  const names = trayNames(name);
  const papers = { listed, usual: settings.readInt16LE(AT.paper), largest: largestPaper(name) };

  const side = (inches: number) => Math.min(inches * INCH, LONGEST);
  const known = new Map<string, Buffer>();
  return ({ width, height, source }: Omit<SheetFile, 'file'>): Buffer => {
    // Some drivers have trays without a name.
    const tray = source ? trays[names.indexOf(source)] : undefined;
    const wanted = {
      ...choosePaper([side(width), side(height)], papers),
      ...(tray !== undefined && { tray }),
    };
    const key = JSON.stringify(wanted);
    const found = known.get(key);
    if (found) return found;
    const result = roomForSettings(printer, name);
    // The driver makes them agree with each other.
    const end = documentProperties(0, printer, name, result, changed(settings, wanted), GIVEN | RESULT);
    if (end < 0) throw driverError();
    known.set(key, result);
    return result;
  };
}
