import type { FolderContents, FolderEntry } from '../../../bridge/dialogs';
import type { TypedAhead } from '../../../bridge/typedAhead';
import { stemOf, withExtension } from '../../../shared/extensions';
import { byId, core, showWindow } from './dialogPage';
import { asTyped, beginsPath, namesIn, withOneExtension } from './entries';
import { createFileList } from './fileList';
import { createPathBar } from './pathBar';

declare global {
  interface Window {
    /** Of `earlyEscape.js`, which stops listening. */
    wasEscapePressed(): boolean;
  }
}

const question = await core.fileQuestion();
const { filters, purpose, texts } = question;

const nameField = byId<HTMLInputElement>('name');
const filterField = byId<HTMLSelectElement>('filter');
const accept = byId<HTMLButtonElement>('accept');
const backButton = byId<HTMLButtonElement>('back');
const upButton = byId<HTMLButtonElement>('up');
const newFolder = byId<HTMLDialogElement>('new-folder');
const newFolderName = byId<HTMLInputElement>('new-folder-name');

let folder: FolderContents = { path: '', way: [], entries: [] };
const visited: string[] = [];
let visits = 0;
let choosing = false;

/** The user may have gone to another folder while the server of the first one does not answer. */
let hasFolder = () => {};
const firstFolder = new Promise<void>(resolve => {
  hasFolder = resolve;
});

const enter = (path: string) => visit(core.enterFolder(folder.path, path));
const list = createFileList(question, { selected: showSelection, opened: openSelection });
const pathBar = createPathBar(texts.path, enter);

/** Goes where the core answers; of several questions under way the last one counts. */
async function visit(answer: Promise<FolderContents | null>, { back = false } = {}) {
  const mine = ++visits;
  document.body.ariaBusy = String(!choosing);
  byId('trouble').textContent = '';
  try {
    const next = await answer;
    if (mine === visits && next) show(next, back);
  } catch (error) {
    if (mine === visits) byId('trouble').textContent = (error as Error).message;
  } finally {
    if (mine === visits) document.body.ariaBusy = 'false';
    if (document.activeElement === document.body) list.focus();
  }
}

function show(next: FolderContents, back: boolean) {
  if (back) visited.pop();
  else if (folder.path && folder.path !== next.path) visited.push(folder.path);
  const isAbove = folder.way.some(({ path }) => path === next.path);
  // A path may have been typed before the first folder was there.
  const typed = folder.path ? '' : nameField.value;
  const cameFrom = isAbove ? folder.way[next.way.length]?.name : undefined;

  folder = next;
  hasFolder();
  pathBar.show(next);
  list.show(next, cameFrom);
  showSelection([]);
  if (typed) nameField.value = typed;
  backButton.disabled = !visited.length;
  upButton.disabled = next.way.length < 2;
  for (const place of byId('places').querySelectorAll('button')) {
    place.ariaCurrent = String(place.value === next.path);
  }
}

function showSelection(entries: FolderEntry[]) {
  const names = entries.filter(entry => purpose === 'folder' || !entry.folder).map(({ name }) => name);
  if (names.length || purpose !== 'save') nameField.value = asTyped(names);
  if (purpose === 'folder') nameField.placeholder = folder.way.at(-1)?.name ?? '';
  accept.textContent = entries[0]?.folder && purpose !== 'folder' ? texts.enter : texts.accept;
}

function openSelection(isTypedBefore = false) {
  const [entry] = list.chosen();
  if (entry?.folder) void enter(entry.name);
  else void choose(isTypedBefore);
}

async function choose(isTypedBefore = false) {
  // Quick fingers press Enter before the folder is there, or what they have typed.
  await ready;
  const selected = list.chosen().map(({ name }) => name);
  const names = selected.length ? selected : namesIn(nameField.value);
  if (choosing || (!names.length && purpose !== 'folder')) return;
  // The core may ask the user something meanwhile, in a window above this one.
  choosing = true;
  await visit(core.chooseFiles(folder.path, names, filterField.selectedIndex, isTypedBefore));
  choosing = false;
}

/** Once the dialog has the keyboard, all that comes before has been typed elsewhere. */
const hasKeyboard = new Promise<unknown>(resolve => {
  if (document.hasFocus()) resolve(true);
  for (const type of ['focus', 'keydown', 'pointerdown'])
    addEventListener(type, resolve, { capture: true, once: true });
});

/** As if it had been typed here, before what has been typed here since. */
function takeTyped({ text, from, to }: TypedAhead) {
  if (purpose === 'save') {
    const { value } = nameField;
    if (value === question.name) {
      nameField.value = text;
      nameField.setSelectionRange(from, to);
    } else if (text !== question.name) {
      const extension = question.name.slice(stemOf(question.name, filters).length);
      const typedHere = value.endsWith(extension) ? value.slice(0, value.length - extension.length) : value;
      nameField.value = text.slice(0, from) + typedHere + text.slice(to);
      nameField.setSelectionRange(from + typedHere.length, from + typedHere.length);
    }
    leaveOneExtension();
  } else if (/^([/~\\]|[a-z]:)/i.test(text)) {
    // The end of the path may have chosen a file in the list.
    const typedHere = document.activeElement === nameField ? nameField.value : '';
    nameField.value = text + list.typed() + typedHere;
    nameField.focus();
  } else if (text) list.typedBefore(text);
}

function leaveOneExtension() {
  const { value, selectionEnd } = nameField;
  const name = withOneExtension(value, selectionEnd ?? 0, filters);
  if (name !== value) nameField.value = name;
}

function goBack() {
  const last = visited.at(-1);
  if (last !== undefined) void visit(core.enterFolder(folder.path, last), { back: true });
}

function askNewFolder() {
  newFolderName.value = texts.newFolder;
  newFolder.showModal();
  newFolderName.select();
}

async function showPlaces() {
  const places = await core.filePlaces();
  byId('places').replaceChildren(
    ...places.map(({ kind, name, path }) => {
      const button = (byId<HTMLTemplateElement>('place').content.cloneNode(true) as DocumentFragment)
        .firstElementChild as HTMLButtonElement;
      button.value = path;
      button.title = path;
      button.ariaCurrent = String(path === folder.path);
      button.querySelector('use')?.setAttribute('href', `#${kind}-icon`);
      button.querySelector('span')?.append(name);
      button.onclick = () => enter(path);
      return button;
    }),
  );
}

document.documentElement.lang = question.locale;
document.body.dataset.purpose = purpose;
byId('title').textContent = question.title;
byId('places').ariaLabel = texts.places;
for (const element of document.querySelectorAll<HTMLElement>('[data-text]')) {
  element.textContent = texts[element.dataset.text as Exclude<keyof typeof texts, 'sizeUnits'>];
}
backButton.title = backButton.ariaLabel = texts.back;
upButton.title = upButton.ariaLabel = texts.up;
filterField.ariaLabel = texts.filterLabel;
filterField.append(...filters.map(({ name }) => new Option(name)));
filterField.hidden = !filters.length;
nameField.value = question.name;

backButton.onclick = goBack;
upButton.onclick = () => enter('..');
byId('ask-new-folder').onclick = askNewFolder;
byId('cancel').onclick = () => core.cancelDialog();
byId('no-folder').onclick = () => newFolder.close();
// Who goes to the name means the name, not the folder that he selected before.
nameField.onfocus = () => {
  list.clear();
  accept.textContent = texts.accept;
};
if (purpose === 'save') nameField.oninput = leaveOneExtension;
filterField.onchange = () => {
  const filter = filters[filterField.selectedIndex];
  list.filter(filter);
  if (purpose === 'save') nameField.value = withExtension(stemOf(nameField.value, filters), [], filter);
};
byId('choice').onsubmit = event => {
  event.preventDefault();
  void choose();
};
newFolder.onclose = () => {
  const name = newFolderName.value.trim();
  if (newFolder.returnValue === 'create' && name) void visit(core.createFolder(folder.path, name));
  newFolder.returnValue = '';
};

addEventListener('keydown', event => {
  if (newFolder.open) return;
  const keys = `${event.ctrlKey ? 'Ctrl+' : ''}${event.altKey ? 'Alt+' : ''}${event.shiftKey ? 'Shift+' : ''}${event.key}`;
  const isTyping = event.target instanceof HTMLInputElement;
  const run = {
    Escape: () => core.cancelDialog(),
    F5: () => enter('.'),
    F4: pathBar.edit,
    'Ctrl+l': pathBar.edit,
    'Alt+ArrowLeft': goBack,
    'Alt+ArrowUp': () => enter('..'),
    'Ctrl+Shift+N': () => purpose !== 'open' && askNewFolder(),
    ...(!isTyping && { Backspace: goBack }),
  }[keys];
  if (run) {
    event.preventDefault();
    run();
  } else if (!isTyping && (keys === 'Ctrl+v' || beginsPath(event.key, list.typed()))) {
    // The sign itself, or what is pasted, goes into the field: behind the letter of a drive.
    nameField.value = event.key === ':' ? list.typed() : '';
    nameField.focus();
  }
});
if (window.wasEscapePressed()) core.cancelDialog();

if (purpose === 'save') {
  nameField.focus();
  nameField.setSelectionRange(0, stemOf(question.name, filters).length);
} else list.focus();

showWindow(880, 580);
void showPlaces();
/** Who has given the dialog up doesn't wait for its folder. */
async function typedBefore() {
  await hasKeyboard;
  const typed = await core.typedBefore();
  if (typed?.key === 'Escape') core.cancelDialog();
  return typed;
}
const ready = Promise.all([typedBefore(), Promise.race([visit(core.startFolder()), firstFolder])]).then(([typed]) => {
  if (typed) takeTyped(typed);
  return typed?.key;
});
if ((await ready) === 'Enter') openSelection(true);
