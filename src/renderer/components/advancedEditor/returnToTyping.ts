// Ctrl+S closes the editor. For who types on, it comes back to his paragraph once the file is written.

import type { TextBlock } from '../../../core/text/lines/textBlocks';
import { t } from '../../i18n';
import { editOf } from '../../pdf/editing/pageEditing';
import { reportError } from '../../startUp';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { editorUi } from '../../state/advancedEditor/editorUi';
import { showInEditor } from '../../state/advancedEditor/editorView';
import { settleCome } from '../../state/advancedEditor/settleCome';
import { documentState } from '../../state/document/document';
import { advancedEditor } from '../../state/frame/frame';
import { busy } from '../../state/frame/status';
import { textEditing } from '../../state/typing/textEditing';
import type { AppWindow } from '../../window/appWindow';
import { isSaveUnderWay } from '../../window/dispatch';
import { until } from '../../window/slices';
import { focusedElement, isModal } from '../kit/keys/focus';
import { focusText } from '../kit/typedBox/takeFocus';
import { openParagraph } from '../textEditing/openParagraph';
import { typedField } from '../textEditing/typedField';
import { selectTyped, typeLetters } from '../textEditing/typeParagraph';
import { textsOf } from './paragraphs/goOn';

type Typed = NonNullable<ReturnType<typeof textEditing.load>['typed']>;

const pause = (ms = 20) => new Promise(done => setTimeout(done, ms));

const isComing = (app: AppWindow) => app.get(textEditing).returning === 'coming';

/** What brings the user back to the text that he is typing now; nothing where he types none. */
export function returnToTyping(app: AppWindow) {
  const { typed } = app.get(textEditing);
  const { draft } = app.get(advancedEditor);
  if (!typed && !app.get(boxInHand).typed) return undefined;
  return () => {
    // What has it may be covered soon.
    focusedElement()?.blur();
    // From here on, what is typed waits for its paragraph.
    app.set(textEditing, { returning: 'coming' });
    void goBack(app, typed, draft?.reopen)
      .catch(error => reportError(t('éditeur avancé'), error))
      .then(() => fail(app));
  };
}

/** What was typed is shown instead: not before a pause, or the next space would answer the message unread. */
async function fail(app: AppWindow) {
  const typed = () => (focusedElement() as HTMLTextAreaElement | null)?.value;
  let before: string | undefined;
  do {
    before = typed();
    await pause(1000);
  } while (isComing(app) && typed() !== before);
  if (!isComing(app)) return;
  app.set(textEditing, { returning: 'failed' });
  app.set(textEditing, { returning: null });
}

/** Ends the return where it succeeds. */
async function goBack(app: AppWindow, typed: Typed | null, reopen?: () => void) {
  await app.get(advancedEditor).closing?.done;
  do {
    await pause();
    await until(app, isSaveUnderWay, isSaving => !isSaving);
    await until(app, busy, isBusy => !isBusy);
  } while (isModal());
  if (!typed || !isComing(app)) return;
  if (!app.get(advancedEditor).editor) {
    if (!(await settleCome(app, t('Rendre éditable')))) return;
    if (isComing(app)) reopen?.();
  }
  const found = app.get(advancedEditor).editor && (await findAgain(app, typed));
  if (!found || !isComing(app)) return;
  const { pageId, block, text, start } = found;
  const { edit, selected } = typed.history.present;
  app.set(editorUi, { pageId, box: null });
  openParagraph(app, pageId, block);
  // A file doesn't hold the space at the end of a text.
  const rest = edit.text.slice(start + text.length);
  if (rest) typeLetters(app, [text.length, text.length], rest);
  selectTyped(app, [selected[0] - start, selected[1] - start]);
  await untilTyping(app, () => showInEditor(app, pageId, block.bbox));
}

/** The text gets what has been typed meanwhile as soon as it has the focus: the next key would come before that. */
async function untilTyping(app: AppWindow, show: () => void) {
  const listening = new AbortController();
  function arrive() {
    if (!isComing(app) || !typedField()?.contains(document.activeElement)) return;
    app.set(textEditing, { returning: 'arrived' });
    setTimeout(() => app.get(textEditing).returning === 'arrived' && app.set(textEditing, { returning: null }));
  }
  addEventListener('focusin', arrive, { signal: listening.signal });
  while (isComing(app) && app.get(textEditing).typed && app.get(advancedEditor).editor) {
    if (typedField()) focusText();
    else show();
    arrive();
    await pause();
  }
  listening.abort();
}

/**
 * The paragraph as the document has it now: a protected file was opened again, and a long text may have gone on to the next
 * page with its end. `start` is where it begins in what was typed.
 */
async function findAgain(app: AppWindow, { pageId, block: former, history }: Typed) {
  const { edit, selected } = history.present;
  const { pages } = app.get(documentState);
  const at = pages.findIndex(({ id }) => id === pageId);
  const texts: { pageId: string; block: TextBlock; text: string; start: number }[] = [];
  for (const page of at < 0 ? [] : pages.slice(at, at + 2))
    for (const block of await textsOf(app, page)) {
      const text = editOf(page, block)?.text ?? block.flowText;
      const start = edit.text.trimEnd().length - text.trimEnd().length;
      texts.push({ pageId: page.id, block, text, start });
    }
  const isHead = (head: string) => !head || texts.some(({ text }) => text.trimEnd() === head);
  const distance = ({ block: { bbox } }: (typeof texts)[number]) =>
    Math.hypot(bbox[0] - former.bbox[0], bbox[3] - former.bbox[3]);
  return texts
    .filter(
      ({ text, start }) =>
        start >= 0 &&
        selected[0] >= start &&
        edit.text.slice(start).trimEnd() === text.trimEnd() &&
        isHead(edit.text.slice(0, start).trimEnd()),
    )
    .sort((a, b) => a.start - b.start || distance(a) - distance(b))[0];
}
