import koffi from 'koffi';
import { commandLine } from '../../../system/commandLine';
import { AN_OBJECT, type ComPointer, check, createObject, guid, method, queryInterface } from '../calls/com';
import { library } from '../calls/library';
import type { Command } from '../command';

interface Task {
  title: string;
  description: string;
  arguments: string[];
}

const LIST = guid('77F10CF0-3DB5-4966-B520-B7C54FD35ED6');
const AS_LIST = guid('6332DEBF-87B5-4670-90C0-5E57B408A49E');
const setAppId = method(3, 'str16');
const beginList = method(4, koffi.out(koffi.pointer('uint32')), 'void *', AN_OBJECT);
const addUserTasks = method(7, 'void *');
const commitList = method(8);

const COLLECTION = guid('2D3468C1-36A7-43B6-AC24-D3F02FD9607A');
const AS_COLLECTION = guid('5632B1A4-E38A-400A-928A-D4CD63230295');
const AS_ARRAY = guid('92CA9DCD-5622-4BBA-A805-5E9F541BD8C9');
const addObject = method(5, 'void *');

const LINK = guid('00021401-0000-0000-C000-000000000046');
const AS_LINK = guid('000214F9-0000-0000-C000-000000000046');
const setDescription = method(7, 'str16');
const setArguments = method(11, 'str16');
const setIcon = method(17, 'str16', 'int32');
const setPath = method(20, 'str16');

const AS_PROPERTIES = guid('886D8EEB-8CF2-4446-8D02-CDBA1DBDCF99');
/** `kind` is 31 for a text. */
const VALUE = koffi.struct({ kind: 'uint16', none: koffi.array('uint16', 3), text: 'void *', more: 'void *' });
const TEXT = 31;
const getValue = method(5, 'void *', koffi.out(koffi.pointer(VALUE)));
const setValue = method(6, 'void *', koffi.pointer(VALUE));
const commit = method(7);
const property = (kind: string, number: number) => Buffer.concat([guid(kind), Uint8Array.of(number, 0, 0, 0)]);
const TITLE = property('F29F85E0-4FF9-1068-AB91-08002B27B3D9', 2);
const APP_ID = property('9F4C2855-9F79-4B39-A8D0-E1D42DE1D5F3', 5);

const propertiesOf: (window: bigint, as: Buffer, found: [ComPointer]) => number = library('shell32.dll').func(
  'int32 __stdcall SHGetPropertyStoreForWindow(intptr_t window, void *as, _Out_ void **found)',
);

/** What these objects hold goes with the process. */
const run: Command = async call => {
  const tasks: Task[] = JSON.parse(await call.input());
  const list = createObject(LIST, AS_LIST);
  setAppId(list, appIdOf(BigInt(call.option('--fenetre'))));
  beginList(list, [0], AS_ARRAY, [null]);
  const links = createObject(COLLECTION, AS_COLLECTION);
  for (const task of tasks) addObject(links, linkTo(call.option('--exe'), task));
  addUserTasks(list, links);
  commitList(list);
  return {};
};
export default run;

/** By which the taskbar knows to which button the window belongs. */
function appIdOf(window: bigint): string {
  const found: [ComPointer] = [null];
  check(propertiesOf(window, AS_PROPERTIES, found));
  const value: { kind?: number; text?: unknown } = {};
  getValue(found[0], APP_ID, value);
  if (value.kind !== TEXT || !value.text) throw new Error('La fenêtre n’a pas d’AppUserModelID.');
  return koffi.decode.string16(value.text);
}

function linkTo(exe: string, task: Task): ComPointer {
  const link = createObject(LINK, AS_LINK);
  setPath(link, exe);
  setArguments(link, commandLine(task.arguments));
  setDescription(link, task.description);
  setIcon(link, exe, 0);
  const properties = queryInterface(link, AS_PROPERTIES);
  const text = Buffer.from(`${task.title}\0`, 'utf16le');
  setValue(properties, TITLE, { kind: TEXT, none: [0, 0, 0], text, more: null });
  commit(properties);
  return link;
}
