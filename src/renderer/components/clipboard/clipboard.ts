import { isGarbled } from '../../../core/ocr/words/isGarbled';
import type { Off } from '../../../shared/signal';
import { t } from '../../i18n';
import { mayCopy } from '../../state/document/protection';
import { setNotice, setStatus } from '../../state/frame/status';
import { deletable, selection } from '../../state/selection';
import { drawnField, toolSettings } from '../../state/tools';
import type { AppWindow } from '../../window/appWindow';
import { CLIPBOARDS, type ClipboardAction, provided } from '../../window/feature';
import { focusedElement } from '../kit/keys/focus';
import { copiedText, withoutMarked } from '../kit/pageText/copiedText';
import { isTextAwaited, tellUnreadable, untilTextIsThere } from '../kit/pageText/missingText';
import { hasPageText, rangeOn } from '../kit/pageText/selectedText';
import { selectPageText } from '../kit/pageText/selectPageText';
import { showForgotten } from '../kit/placed/inSight';

const KEYS: Readonly<Record<string, ClipboardAction>> = { c: 'copy', x: 'cut', v: 'paste' };

/** What is still being copied, cut or pasted. */
const atWork = new WeakMap<AppWindow, Promise<unknown>>();

/**
 * Asks one feature after the other: a copy may take longer than the user, who pastes it at once. False when nobody
 * takes it.
 */
function offerToFeatures(app: AppWindow, action: ClipboardAction) {
  const before = atWork.get(app);
  const taken = before ? before.then(async () => offerNow(app, action)) : offerNow(app, action);
  if (typeof taken === 'boolean') return taken;
  const ended = taken.catch(() => {});
  atWork.set(app, ended);
  return taken.finally(() => atWork.get(app) === ended && atWork.delete(app));
}

function offerNow(app: AppWindow, action: ClipboardAction) {
  if (action === 'cut' && showForgotten(app)) return true;
  for (const id of CLIPBOARDS) {
    const taken = app.get(provided).clipboards[id]?.(app, action);
    if (taken) return taken;
  }
  return false;
}

/** Says so when the author forbids it. */
function isRefused(app: AppWindow, action: ClipboardAction) {
  const takesContent = action !== 'paste' && (hasPageText() || app.get(toolSettings).tool === 'editObject');
  return takesContent && !mayCopy(app);
}

/** Pages chosen in the thumbnails are copied by dragging alone. */
function tellOfPages(app: AppWindow, action: ClipboardAction) {
  const { pages, passing } = app.get(selection);
  if (action === 'paste' || app.get(deletable) !== 'pages' || pages === passing) return false;
  setStatus(
    app,
    t(
      'Pour copier ou déplacer des pages, glissez-les dans les vignettes (avec Ctrl : copier), ou vers celles d’un document affiché côte à côte.',
    ),
  );
  return true;
}

/** Whether a font didn't tell what it draws. Single signs, such as bullets, are no text. */
const lacksLetters = (text: string) => /(?!\s)\p{Cc}|\ufffd/u.test(text) || text.split(/\s+/).some(isGarbled);

function tellOfCopy(app: AppWindow, { text, lacksMarked }: ReturnType<typeof copiedText>, done: string) {
  if (tellUnreadable(app)) return;
  if (lacksMarked) return setNotice(app, withoutMarked);
  if (lacksLetters(text))
    return setNotice(app, t('Texte copié, mais une partie est illisible : lancez d’abord l’OCR.'));
  return setStatus(app, done);
}

async function copyText(app: AppWindow, done = t('Texte copié.')) {
  if (!isTextAwaited()) {
    const copied = copiedText();
    await navigator.clipboard.writeText(copied.text);
    return tellOfCopy(app, copied, done);
  }
  return app.run(
    t('Copier'),
    async app => {
      // What was copied before must not pass for this text.
      await navigator.clipboard.writeText('');
      const copying = untilTextIsThere(app).then(copiedText);
      const written = copying.then(({ text }) => new Blob([text], { type: 'text/plain' }));
      // Begun at once: later the user may be in another program, and only the page in use may write there.
      const writing = navigator.clipboard.write([new ClipboardItem({ 'text/plain': written })]);
      const [copied] = await Promise.all([copying, writing]);
      tellOfCopy(app, copied, done);
    },
    { isQuick: true },
  );
}

/** The browser's own copy, by key or menu. */
export function followCopies(app: AppWindow): Off {
  const listening = new AbortController();
  function copy(event: ClipboardEvent) {
    if (![...document.querySelectorAll('.text-select')].some(rangeOn)) return;
    event.preventDefault();
    const isAllowed = mayCopy(app);
    if (isAllowed && isTextAwaited()) return void copyText(app);
    const { text, lacksMarked } = isAllowed ? copiedText() : { text: '' };
    event.clipboardData?.setData('text/plain', text);
    if (isAllowed && !tellUnreadable(app) && lacksMarked) setNotice(app, withoutMarked);
  }
  addEventListener('copy', copy, { signal: listening.signal });
  return () => listening.abort();
}

/** The commands of the ribbon. */
export async function runClipboard(app: AppWindow, action: ClipboardAction) {
  if (isRefused(app, action)) return;
  if (action !== 'paste' && hasPageText()) {
    const stays = t('Texte copié (le texte d’origine reste dans la page : Modifier le texte pour le retirer).');
    await copyText(app, action === 'cut' ? stays : undefined);
    return;
  }
  const taken = offerToFeatures(app, action);
  if (taken && (await taken) !== false) return;
  if (tellOfPages(app, action)) return;
  setStatus(
    app,
    action === 'paste'
      ? t('Rien à coller : copiez d’abord un objet, une image, un champ ou un commentaire.')
      : t('Sélectionnez d’abord du texte, un objet, une image, un champ ou un commentaire.'),
  );
}

/** Ctrl with C, X, V or A. Selected text is left to the browser's own copy; false for a key that is not taken. */
export function takeClipboardKey(app: AppWindow, { key, ctrlKey, shiftKey, altKey }: KeyboardEvent) {
  if (!ctrlKey || shiftKey || altKey) return false;
  const letter = key.toLowerCase();
  const action = KEYS[letter];
  if (action)
    return isRefused(app, action) || (!hasPageText() && (!!offerToFeatures(app, action) || tellOfPages(app, action)));
  // In the thumbnails and the bars it selects all pages.
  const isOnPage = !focusedElement()?.closest('.thumbnails, .ribbon, .side-rail');
  return letter === 'a' && isOnPage && (selectPageText(app) || selectFields(app));
}

/** While they are drawn or edited; with a tool that draws them, those of its kind. */
function selectFields(app: AppWindow) {
  const { tool } = app.get(toolSettings);
  const kind = drawnField(tool);
  if (!kind && tool !== 'fieldEdit') return false;
  void import('../forms/editing/editFields').then(({ selectPageFields }) => selectPageFields(app, kind));
  return true;
}
