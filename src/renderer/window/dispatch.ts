import { COMMANDS, type CommandId, FOLLOW_COMMANDS, VIEW_COMMANDS } from '../commands';
import { t } from '../i18n';
import { reportError } from '../startUp';
import { documentState, followNotice, hasDoc } from '../state/document/document';
import { deniedNotice, isDenied, isEncrypted, PROTECTED_NOTICE } from '../state/document/protection';
import { saveNotice } from '../state/files/saving';
import { advancedEditor, shownEditor } from '../state/frame/frame';
import { blocked, busy, setNotice, setStatus, status } from '../state/frame/status';
import { deletable, showSelectedPages } from '../state/selection';
import { marksSettled } from '../state/typing/marksOnWords';
import { goOnTyping, textEditing } from '../state/typing/textEditing';
import { finishForSave, finishTyping, hasUnsaved } from '../state/typing/typing';
import { endZonePick } from '../state/viewer/zonePick';
import type { AppWindow } from './appWindow';
import { conditions } from './conditions';
import { provided } from './feature';
import { failureText } from './runner';
import { defineSlice, derive, until } from './slices';

/** What it would do now, or why it is grey. */
export function descriptionOf(app: AppWindow, id: CommandId) {
  const kind = id === 'delete' && app.get(deletable);
  return forbiddenBy(app, id) || (kind && app.get(provided).deletions[kind]?.description) || COMMANDS[id].description;
}

/** Why the document's protection keeps it grey. */
export function forbiddenBy(app: AppWindow, id: CommandId) {
  if (isDenied(app, id)) return deniedNotice(COMMANDS[id].label);
  return id === 'digitalSign' && app.get(isEncrypted) ? PROTECTED_NOTICE : null;
}

const staysWithOrigin = (app: AppWindow, id: CommandId) => app.get(documentState).following && !FOLLOW_COMMANDS.has(id);

/** Who sees the first page of a long document may look at the others, and search them, while it is being read. */
const looksAhead = (app: AppWindow, id: CommandId) =>
  app.get(documentState).arriving && (VIEW_COMMANDS.has(id) || id === 'find');

/** Commands that also come from the icon near the clock, where a click that does nothing would not be understood. */
const BESIDE_WORK: readonly CommandId[] = ['watchTasks', 'watchPause', 'scanInbox'];

/**
 * What the user does to the selected pages goes on during a save, as his typing does: the file gets the document as it was
 * at its start. Once it ends, something else may be selected.
 */
const ON_SELECTION: readonly CommandId[] = ['delete', 'duplicate', 'rotateLeft', 'rotateRight', 'rotate180'];

/** They end what a save is still at work on, or begin with another document. */
const OTHER_DOCUMENTS: readonly CommandId[] = ['new', 'open', 'close', 'closeAllTabs', 'quit'];

/** A save or a check goes on beside these. Whatever a follow window can do, too, leaves the document as it is. */
const isBesideSaves = (id: CommandId) =>
  ON_SELECTION.includes(id) || (FOLLOW_COMMANDS.has(id) && !OTHER_DOCUMENTS.includes(id));

/** Whether what is running now keeps nobody from this. */
const isBesideWork = (app: AppWindow, id: CommandId) =>
  !app.get(busy) || looksAhead(app, id) || BESIDE_WORK.includes(id) || (!app.get(blocked) && isBesideSaves(id));

/** Commands that concern files and the program, or end the editor's work by themselves. */
// biome-ignore format: a list
const BESIDE_EDITOR: readonly CommandId[] = [
  'new', 'open', 'fromFile', 'scan', 'close', 'closeAllTabs', 'quit', 'save', 'saveAs', 'manual',
  'batch', ...BESIDE_WORK,
];

/** While the advanced editor has the document, nothing else may act on what lies behind it. */
const staysBehindEditor = (app: AppWindow, id: CommandId) => !!app.get(shownEditor) && !BESIDE_EDITOR.includes(id);

/** Asked for every button at every change: it only looks up what has been worked out. */
export const enabled = (app: AppWindow, id: CommandId) =>
  staysBehindEditor(app, id)
    ? !!app.get(shownEditor)?.can(id)
    : (!app.get(blocked) || looksAhead(app, id) || BESIDE_WORK.includes(id)) &&
      !!app.get(provided).commands[id] &&
      !staysWithOrigin(app, id) &&
      !isDenied(app, id) &&
      app.get(conditions)[COMMANDS[id].when];

/**
 * What is asked for during a save or a check follows it, and so does what is asked of a document that is still being read;
 * a print follows any action, such as the last print.
 */
const isWorthWaiting = (app: AppWindow, id: CommandId) =>
  id === 'print' || !app.get(blocked) || app.get(documentState).arriving;

const turns = defineSlice({
  /** The commands that have begun and not ended. */
  underWay: [] as readonly CommandId[],
  /** Those that follow what is running now. */
  waiting: [] as readonly CommandId[],
});

/** Whether a save has been asked for and has not ended. */
export const isSaveUnderWay = derive(
  ({ get }) => [get(turns)],
  ({ underWay, waiting }) => [...underWay, ...waiting].some(isSave),
);

const isSave = (id: CommandId) => id === 'save' || id === 'saveAs';

/** Who asks for one of these twice means it twice. Of any other, a double click means one. */
const COUNTED: readonly CommandId[] = ['undo', 'redo', 'paste', 'insertBlank'];

/** After a longer action the user has turned to something else, and would answer a dialog that he does not expect. */
const LONGEST_WAIT_MS = 10_000;

/** A save that has to wait gets what has been typed by now, also where Escape comes before its turn. One goes on typing. */
function joinTyped(app: AppWindow) {
  const { typed } = app.get(textEditing);
  // What fails of it fails again in its turn, and is told then.
  void finishForSave(app)?.catch(() => {});
  if (typed) app.set(textEditing, { typed });
}

/** Does it after what is running now. */
async function follow(app: AppWindow, id: CommandId) {
  const { underWay, waiting } = app.get(turns);
  const isAgain = underWay.includes(id);
  if (waiting.includes(id) ? !COUNTED.includes(id) : isAgain && id !== 'save' && id !== 'print') return;
  const { arriving, file } = app.get(documentState);
  const start = Date.now();
  app.set(turns, { waiting: [...waiting, id] });
  if (isAgain && id === 'save') await until(app, turns, ({ underWay }) => !underWay.includes(id));
  while (!isBesideWork(app, id)) await until(app, busy, isBusy => !isBusy);
  app.set(turns, { waiting: without(app.get(turns).waiting, id) });

  // Who saves once more may have changed something since. Where he has left a question, he is not asked it again.
  const isSaved = app.get(documentState).file?.version !== file?.version;
  if (isAgain && id === 'save' && !(isSaved && app.get(hasUnsaved))) return;
  // A save is counted on, and asks for nothing that he does not expect.
  if (arriving || id === 'save' || Date.now() - start <= LONGEST_WAIT_MS) return perform(app, id);
  const { message } = app.get(status);
  const told = t('« {label} » n’a pas été fait : une opération était en cours.', { label: COMMANDS[id].label });
  setNotice(app, [message, told].filter(Boolean).join(' — '));
}

const without = (ids: readonly CommandId[], id: CommandId) => ids.toSpliced(ids.indexOf(id), 1);

/** Commands that change the selected pages, or offer to. */
// biome-ignore format: a table
const ON_SELECTED_PAGES: readonly CommandId[] = [
  'rotateLeft', 'rotateRight', 'rotate180', 'delete', 'duplicate', 'replacePages', 'extract', 'crop', 'redactPages',
];

const isLeaving = (id: CommandId) => id === 'close' || id === 'quit';

export async function dispatch(app: AppWindow, id: CommandId) {
  const { closing } = app.get(advancedEditor);
  if (closing && !BESIDE_WORK.includes(id) && id !== 'manual')
    return closing.command(id, !staysBehindEditor(app, id) || enabled(app, id));
  const isSavedAgain = isSave(id) && app.get(turns).underWay.includes(id);
  const mustWait = isSavedAgain || (!isBesideWork(app, id) && isWorthWaiting(app, id));
  if (mustWait && isSave(id)) joinTyped(app);
  await (mustWait && !staysBehindEditor(app, id) ? follow : perform)(app, id);
}

async function perform(app: AppWindow, id: CommandId) {
  if (staysBehindEditor(app, id)) {
    if (enabled(app, id)) app.get(shownEditor)?.run(id);
    else setStatus(app, t('« {label} » : fermez d’abord l’éditeur avancé.', { label: COMMANDS[id].label }));
    return;
  }
  if (!VIEW_COMMANDS.has(id) && id !== 'manual') {
    // What is being typed belongs to the document with which something is done now. One goes on typing after a save, and
    // where one would rather not close.
    if (!isSave(id) && !isLeaving(id)) finishTyping(app);
    endZonePick(app);
  }
  if (!enabled(app, id)) {
    const reason = reasonToRefuse(app, id);
    if (reason) setStatus(app, reason);
    if (isPutOff(app, id)) saveNotice(app).wait();
    return;
  }
  if (ON_SELECTED_PAGES.includes(id)) showSelectedPages(app);
  // A notice has waited for this. From here it goes like any sentence.
  app.set(status, { stays: false });
  app.set(turns, { underWay: [...app.get(turns).underWay, id] });
  try {
    // Copies are made of the document as it is now. A save waits by itself, and fails where this does.
    const settling = VIEW_COMMANDS.has(id) ? undefined : marksSettled(app);
    if (settling) await settling.catch(() => {});
    const { typed } = app.get(textEditing);
    const done = app.get(provided).commands[id]?.(app);
    // What fails of it is told below.
    if (typed && isSave(id)) void goOnTyping(app, typed, done).catch(() => {});
    await done;
  } catch (error) {
    // What may fail runs as an action. So this is a fault of ours, but the user must still hear of it.
    reportError(t('interface'), error);
    setNotice(app, failureText(COMMANDS[id].label, error));
  } finally {
    app.set(turns, { underWay: without(app.get(turns).underWay, id) });
  }
}

/** Who asks to save while an action runs must not believe that it was done. */
const isPutOff = (app: AppWindow, id: CommandId) =>
  isSave(id) && app.get(busy) && app.get(hasDoc) && !staysWithOrigin(app, id);

const NEED_PAGES: readonly CommandId[] = ['extract', 'rotateLeft', 'rotateRight', 'rotate180', 'delete'];

/** For who has pressed a shortcut, and sees no grey button. */
function reasonToRefuse(app: AppWindow, id: CommandId) {
  // The reason would only be shown afterwards, in place of the action's result.
  if (app.get(busy)) return null;
  if (staysWithOrigin(app, id)) return followNotice;
  const forbidden = forbiddenBy(app, id);
  if (forbidden) return forbidden;
  if (NEED_PAGES.includes(id) && app.get(hasDoc) && !app.get(conditions)[COMMANDS[id].when])
    return t("Sélectionnez d'abord une ou plusieurs pages (clic sur les vignettes).");
  return null;
}
