// The thread of the icons near the clock. It has the window to which Windows tells what the user does with them, and
// sleeps until a message comes: nothing of Node.js happens in between.
import { parentPort, receiveMessageOnPort, workerData } from 'node:worker_threads';
import koffi from 'koffi';
import { letOthersToFront } from '../../../system/windows/foreground';
import { library } from '../calls/library';
import { chooseFromMenu, endMenu } from './iconMenu';
import { iconPicture } from './iconPicture';
import { type IconRequest, type MenuEntry, REQUEST } from './request';
import { removeIcon, showIcon } from './shellIcon';

const user32 = library('user32.dll');
const PROCEDURE = koffi.proto('__stdcall', 'intptr_t', ['intptr_t', 'uint32', 'uintptr_t', 'intptr_t']);
const WINDOW_CLASS = koffi.struct({
  style: 'uint32',
  procedure: koffi.pointer(PROCEDURE),
  classExtra: 'int32',
  windowExtra: 'int32',
  program: 'intptr_t',
  icon: 'intptr_t',
  cursor: 'intptr_t',
  background: 'intptr_t',
  menu: 'str16',
  name: 'str16',
});
const registerClass = user32.func('RegisterClassW', 'uint16', [koffi.pointer(WINDOW_CLASS)]);
const createWindow = user32.func(
  'intptr_t __stdcall CreateWindowExW(uint32 extra, str16 name, str16 title, uint32 style, int x, int y, int width, int height, intptr_t parent, intptr_t menu, intptr_t program, void *data)',
);
const answerAsUsual = user32.func(
  'intptr_t __stdcall DefWindowProcW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
);
const setTimer = user32.func('uintptr_t __stdcall SetTimer(intptr_t window, uintptr_t id, uint32 ms, void *call)');
const stopTimer = user32.func('bool __stdcall KillTimer(intptr_t window, uintptr_t id)');
const getMessage = user32.func(
  'int __stdcall GetMessageW(_Out_ void *message, intptr_t window, uint32 from, uint32 to)',
);
const dispatch = user32.func('intptr_t __stdcall DispatchMessageW(void *message)');
const MESSAGE_SIZE = 48;

const NAME = 'OstrelIcons';
const TIMER = 0x113;
/** Whatever happens to an icon. */
const EVENT = REQUEST + 1;
const MENU = 0x7b;
const CHOSEN = 0x400;
const CHOSEN_BY_KEY = 0x401;
const NOTICE_SHOWN = 0x402;
const NOTICE_HIDDEN = 0x403;
const NOTICE_OVER = 0x404;
const NOTICE_CHOSEN = 0x405;
/** The taskbar was started anew, and has none of the icons. */
const TASKBAR_CREATED = user32.func('uint32 __stdcall RegisterWindowMessageW(str16 name)')('TaskbarCreated');

/** In ms. A notification that has not appeared by then was kept back, and would leave its icon behind. */
const LONGEST_WAIT = 120_000;
/** In ms. A taskbar that has much to do refuses icons. */
const NEXT_TRY = 5_000;

interface Shown {
  /** As the core says it: `icon 1` or `notice 7`. */
  name: string;
  tip: string;
  /** None has a notification. It stands on an icon of its own, or Windows could not tell which one was clicked. */
  menu?: MenuEntry[];
}
/** By the numbers under which Windows knows them. */
const shown = new Map<number, Shown>();
const FIRST_ICON = 1;
const FIRST_NOTICE = 101;

const icon = iconPicture(workerData);
let window = 0;
let isOver = false;

function tell(line: string) {
  letOthersToFront();
  parentPort?.postMessage(line);
}

/** Where it is, or the first free place: Windows remembers for each whether the user wants to see it. */
function placeOf(name: string, first: number) {
  for (const [id, other] of shown) if (other.name === name) return id;
  let id = first;
  while (shown.has(id)) id++;
  return id;
}

function show(id: number, notice?: { title: string; text: string }) {
  const tip = shown.get(id)?.tip ?? '';
  const isTaken = showIcon({ window, id, message: EVENT, icon, tip, notice });
  if (notice) setTimer(window, id, LONGEST_WAIT, null);
  else if (!isTaken) setTimer(window, id, NEXT_TRY, null);
}

function remove(id: number) {
  stopTimer(window, id);
  if (shown.delete(id)) removeIcon({ window, id });
}

function take(request: IconRequest | 'end') {
  if (request === 'end') {
    for (const id of shown.keys()) remove(id);
    isOver = true;
    endMenu();
  } else if ('notice' in request) {
    const name = `notice ${request.notice}`;
    const id = placeOf(name, FIRST_NOTICE);
    shown.set(id, { name, tip: request.title });
    show(id, request);
  } else {
    const name = `icon ${request.icon}`;
    const id = placeOf(name, FIRST_ICON);
    if (!request.menu) return remove(id);
    shown.set(id, { name, tip: request.tooltip, menu: request.menu });
    show(id);
  }
}

/** `x` and `y` are where the menu belongs: at the pointer, or at the icon when a key asked for it. */
function hear(event: number, id: number, x: number, y: number) {
  const own = shown.get(id);
  if (!own) return;
  if (event === NOTICE_SHOWN) stopTimer(window, id);
  if (event === MENU && own.menu) {
    const chosen = chooseFromMenu(own.menu, window, x, y);
    if (chosen) tell(`entry ${own.name.split(' ')[1]} ${chosen}`);
  }
  if (event === CHOSEN || event === CHOSEN_BY_KEY || event === NOTICE_CHOSEN) tell(own.name);
  const isOver = [CHOSEN, CHOSEN_BY_KEY, NOTICE_CHOSEN, NOTICE_HIDDEN, NOTICE_OVER].includes(event);
  if (!own.menu && isOver) remove(id);
}

function begin() {
  for (const [id, { menu }] of shown)
    if (menu) show(id);
    else remove(id);
}

/** The lower and the upper half of a value, each with its sign. */
const halves = (value: number | bigint) => [(Number(value) << 16) >> 16, Number(value) >> 16] as const;

const procedure = koffi.register((to: number, message: number, wide: number | bigint, large: number | bigint) => {
  if (message === REQUEST && parentPort) {
    for (let next = receiveMessageOnPort(parentPort); next; next = receiveMessageOnPort(parentPort)) take(next.message);
  } else if (message === EVENT) {
    const [event, id] = halves(large);
    hear(event, id, ...halves(wide));
  } else if (message === TIMER) {
    const id = Number(wide);
    stopTimer(window, id);
    if (shown.get(id)?.menu) show(id);
    else remove(id);
  } else if (message === TASKBAR_CREATED) begin();
  return answerAsUsual(to, message, wide, large);
}, koffi.pointer(PROCEDURE));

registerClass({
  style: 0,
  procedure,
  classExtra: 0,
  windowExtra: 0,
  program: 0,
  icon: 0,
  cursor: 0,
  background: 0,
  menu: null,
  name: NAME,
});
window = createWindow(0, NAME, '', 0, 0, 0, 0, 0, 0, 0, 0, null);
parentPort?.postMessage(window);

const message = Buffer.alloc(MESSAGE_SIZE);
while (!isOver && getMessage(message, 0, 0, 0) > 0) dispatch(message);
