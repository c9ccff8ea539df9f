import koffi from 'koffi';
import { commandLine } from '../../../system/commandLine';
import { AN_OBJECT, type ComPointer, createObject, guid, method, queryInterface } from '../calls/com';
import { APP_ID, AS_PROPERTIES, readText, TITLE, windowProperties, writeTexts } from '../calls/shellProperties';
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

function appIdOf(window: bigint): string {
  const id = readText(windowProperties(window), APP_ID);
  if (!id) throw new Error('La fenêtre n’a pas d’AppUserModelID.');
  return id;
}

function linkTo(exe: string, task: Task): ComPointer {
  const link = createObject(LINK, AS_LINK);
  setPath(link, exe);
  setArguments(link, commandLine(task.arguments));
  setDescription(link, task.description);
  setIcon(link, exe, 0);
  writeTexts(queryInterface(link, AS_PROPERTIES), [TITLE, task.title]);
  return link;
}
