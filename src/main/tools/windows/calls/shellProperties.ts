import koffi from 'koffi';
import { type ComPointer, check, guid, method } from './com';
import { library } from './library';

/** What the taskbar and the menus of Windows know of a window or a link (`IPropertyStore`). */
export const AS_PROPERTIES = guid('886D8EEB-8CF2-4446-8D02-CDBA1DBDCF99');
/** `kind` is 31 for a text. */
const VALUE = koffi.struct({ kind: 'uint16', none: koffi.array('uint16', 3), text: 'void *', more: 'void *' });
const TEXT = 31;
const getValue = method(5, 'void *', koffi.out(koffi.pointer(VALUE)));
const setValue = method(6, 'void *', koffi.pointer(VALUE));
const commit = method(7);

const property = (kind: string, number: number) => Buffer.concat([guid(kind), Uint8Array.of(number, 0, 0, 0)]);
const ofProgram = (number: number) => property('9F4C2855-9F79-4B39-A8D0-E1D42DE1D5F3', number);
export const TITLE = property('F29F85E0-4FF9-1068-AB91-08002B27B3D9', 2);
export const RELAUNCH_COMMAND = ofProgram(2);
export const RELAUNCH_ICON = ofProgram(3);
export const RELAUNCH_NAME = ofProgram(4);
/** By it the taskbar knows which windows and links belong together (`AppUserModelID`). */
export const APP_ID = ofProgram(5);

const propertiesOf: (window: bigint | number, as: Buffer, found: [ComPointer]) => number = library('shell32.dll').func(
  'int32 __stdcall SHGetPropertyStoreForWindow(intptr_t window, void *as, _Out_ void **found)',
);

export function windowProperties(window: bigint | number): ComPointer {
  const found: [ComPointer] = [null];
  check(propertiesOf(window, AS_PROPERTIES, found));
  return found[0];
}

export function readText(properties: ComPointer, key: Buffer): string | undefined {
  const value: { kind?: number; text?: unknown } = {};
  getValue(properties, key, value);
  return value.kind === TEXT && value.text ? koffi.decode.string16(value.text) : undefined;
}

export function writeTexts(properties: ComPointer, ...texts: [key: Buffer, text: string][]) {
  for (const [key, text] of texts) {
    const value = Buffer.from(`${text}\0`, 'utf16le');
    setValue(properties, key, { kind: TEXT, none: [0, 0, 0], text: value, more: null });
  }
  commit(properties);
}
