import koffi from 'koffi';
import { library, type WindowsCall } from '../library';
import { lastError, WindowsError } from '../windowsError';

const spooler = library('winspool.drv');
const open: WindowsCall = spooler.func(
  'int32 __stdcall OpenPrinterW(str16 name, _Out_ uintptr_t *printer, void *defaults)',
);
const enumPrinters: WindowsCall = spooler.func(
  'int32 __stdcall EnumPrintersW(uint32 which, str16 name, uint32 level, void *table, uint32 size, _Out_ uint32 *needed, _Out_ uint32 *count)',
);
const enumDrivers: WindowsCall = spooler.func(
  'int32 __stdcall EnumPrinterDriversW(str16 server, str16 system, uint32 level, void *table, uint32 size, _Out_ uint32 *needed, _Out_ uint32 *count)',
);
const enumPorts: WindowsCall = spooler.func(
  'int32 __stdcall EnumPortsW(str16 server, uint32 level, void *table, uint32 size, _Out_ uint32 *needed, _Out_ uint32 *count)',
);
const defaultPrinter: WindowsCall = spooler.func(
  'int32 __stdcall GetDefaultPrinterW(_Out_ void *name, _Inout_ uint32 *length)',
);
const getPrinter: WindowsCall = spooler.func(
  'int32 __stdcall GetPrinterW(uintptr_t printer, uint32 level, void *facts, uint32 size, _Out_ uint32 *needed)',
);

const TOO_SMALL = 122;
const NOT_WORKING = 31;

export type Printer = number | bigint;

/** Why the call before has failed, which some drivers don't say. */
export function driverError() {
  const error = lastError();
  return error.code ? error : new WindowsError(NOT_WORKING);
}

/** Null when there is none of this name, or none that this user may use. It stays open: the process soon ends. */
export function openPrinter(name: string): Printer | null {
  const found: [Printer] = [0];
  // Without a name Windows opens its own print server.
  return name && open(name, found, null) ? found[0] : null;
}

/** Asks for a table in memory of ours, until there is enough of it: what it tells of may grow meanwhile. */
export function readTable(ask: (table: Buffer | null, size: number, needed: number[], count: number[]) => number) {
  const needed = [0];
  const count = [0];
  let table = Buffer.alloc(0);
  while (!ask(table.length ? table : null, table.length, needed, count)) {
    const error = lastError();
    if (error.code !== TOO_SMALL) throw error;
    table = Buffer.alloc(Math.max(needed[0] ?? 0, table.length + 1));
  }
  return { table, count: count[0] ?? 0 };
}

/** The text to which a table points. */
export function textAt(table: Buffer, place: number): string {
  const pointer = table.readBigUInt64LE(place);
  return pointer ? koffi.decode.string16(pointer) : '';
}

/** Each row of these tables begins with a name, and nothing but that is read. */
const namesIn = ({ table, count }: ReturnType<typeof readTable>, row: number) =>
  Array.from({ length: count }, (_, at) => textAt(table, at * row));

const OWN_AND_CONNECTED = 2 | 4;
/** Windows knows a PRINTER_INFO_4 without asking the printers. */
export const printerNames = () =>
  namesIn(
    readTable((...room) => enumPrinters(OWN_AND_CONNECTED, null, 4, ...room)),
    24,
  );
export const driverNames = () =>
  namesIn(
    readTable((...room) => enumDrivers(null, null, 1, ...room)),
    8,
  );
export const portNames = () =>
  namesIn(
    readTable((...room) => enumPorts(null, 1, ...room)),
    8,
  );

/** Empty without one. */
export function defaultPrinterName(): string {
  const length = [0];
  defaultPrinter(null, length);
  const name = Buffer.alloc(2 * (length[0] ?? 0));
  return name.length && defaultPrinter(name, length) ? untilZero(name) : '';
}

/** Printers on such a port make a file, and Windows asks for its name. */
export const asksForFile = (port: string) => /^(PORTPROMPT|FILE):/i.test(port);

/** Places in a PRINTER_INFO_2. */
const [PORT, DRIVER, ATTRIBUTES, STATUS] = [24, 32, 104, 124];
const WORKS_OFFLINE = 0x400;
/** Paused, in trouble, jammed, without paper or toner, offline, full, not there, open, or waiting for somebody. */
const STANDS_STILL = 0x5418db;

export function printerFacts(printer: Printer) {
  const { table } = readTable((facts, size, needed) => getPrinter(printer, 2, facts, size, needed));
  const isStill = table.readUInt32LE(ATTRIBUTES) & WORKS_OFFLINE || table.readUInt32LE(STATUS) & STANDS_STILL;
  return { port: textAt(table, PORT), driver: textAt(table, DRIVER), isStill: Boolean(isStill) };
}

/** Whether the sheets wait there. They have reached the queue, even if a server can't tell any more how the printer is. */
export function standsStill(printer: Printer): boolean {
  try {
    return printerFacts(printer).isStill;
  } catch {
    return false;
  }
}

/** A text of UTF-16 in a field of fixed length, which it may fill. */
export const untilZero = (field: Buffer) => field.toString('utf16le').replace(/\0.*$/s, '');
