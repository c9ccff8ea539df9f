import koffi from 'koffi';
import { AN_OBJECT, type ComPointer, createObject, guid, method } from '../calls/com';
import { letNextToFront } from '../calls/front';
import { WindowsError } from '../calls/windowsError';
import type { Command } from '../command';

const KIND = guid('DC1C5A9C-E88A-4DDE-A5A1-60F82A20AEF7');
const INTERFACE = guid('D57C7288-D4AD-4768-BE02-9D969532D960');
/** Of this dialog, for which Windows remembers the last folder apart from others of the program. */
const OWN_MEMORY = guid('7E0F2C64-5B1D-4C0B-9C55-3B7C6A1D9E42');

const FILTER = koffi.struct({ name: 'str16', pattern: 'str16' });
const A_NUMBER = koffi.out(koffi.pointer('uint32'));
// IFileOpenDialog
const show = method(3, 'intptr_t');
const setFileTypes = method(4, 'uint32', koffi.pointer(FILTER));
const setOptions = method(9, 'uint32');
const getOptions = method(10, A_NUMBER);
const setTitle = method(17, 'str16');
const setClientGuid = method(24, 'void *');
const getResults = method(27, AN_OBJECT);
// IShellItemArray
const getCount = method(7, A_NUMBER);
const getItemAt = method(8, 'uint32', AN_OBJECT);
// IShellItem
const getDisplayName = method(5, 'uint32', koffi.out(koffi.pointer('str16')));

const SEVERAL = 0x200;
/** Only what has a path: no phones, and of a library the folders behind it. */
const WITH_PATH = 0x40;
const PREVIEW = 0x40000000;
const WHOLE_PATH = 0x80058000;
const CANCELLED = 0x800704c7;

const run: Command = async ({ option, write }) => {
  const dialog = createObject(KIND, INTERFACE);
  // Before all else, or Windows has already read what it remembers.
  setClientGuid(dialog, OWN_MEMORY);
  const options = [0];
  getOptions(dialog, options);
  setOptions(dialog, (options[0] ?? 0) | WITH_PATH | PREVIEW | (option('--plusieurs') === '1' ? SEVERAL : 0));
  setTitle(dialog, option('--titre'));
  const filters = filtersOf(option('--filtre'));
  setFileTypes(dialog, filters.length, filters);
  const owner = Number(option('--fenetre'));
  // An owner brings it to the front.
  if (!owner) letNextToFront();
  await write('@pret');
  try {
    show(dialog, owner);
  } catch (error) {
    if (error instanceof WindowsError && error.code === CANCELLED) return { files: [] };
    throw error;
  }
  return { files: chosenFiles(dialog) };
};
export default run;

/** From names and patterns in turn. */
function filtersOf(text: string) {
  const parts = text.split('|');
  return parts.flatMap((pattern, at) => (at % 2 ? [{ name: parts[at - 1], pattern }] : []));
}

function chosenFiles(dialog: ComPointer): string[] {
  const items: [ComPointer] = [null];
  const count = [0];
  getResults(dialog, items);
  getCount(items[0], count);
  return Array.from({ length: count[0] ?? 0 }, (_, at) => {
    const item: [ComPointer] = [null];
    const path = [''];
    getItemAt(items[0], at, item);
    getDisplayName(item[0], WHOLE_PATH, path);
    return path[0] ?? '';
  });
}
