import { fontFamilyName } from '../../../../core/pdfFonts/fontNames';
import type { EditStyle } from '../../../../core/text/edits/textEdit';
import type { StylePatch } from '../../../../core/textStyle/textSpans';
import { t } from '../../../i18n';
import { say } from '../../../state/advancedEditor/editorUi';
import { advancedEditor } from '../../../state/frame/frame';
import type { LetterLook } from '../../../state/typing/letterLooks';
import { textEditing } from '../../../state/typing/textEditing';
import type { AppWindow } from '../../../window/appWindow';
import { defineSlice, watch } from '../../../window/slices';
import { consume, isModal } from '../../kit/keys/focus';
import { returnToText } from '../../kit/typedBox/takeFocus';
import { formatTyped } from '../../textEditing/typeParagraph';
import { targetLetters } from './targetLetters';

/** A look that was taken from one place waits for the text that is to have it. */
export const painter = defineSlice({ stop: null as (() => void) | null });

/** All that letters can have: what the look lacks is taken away. */
function wholeLook(look: LetterLook): StylePatch<EditStyle> {
  const { family, fontName = fontFamilyName(look.baseFont), size, bold, italic, color } = look;
  const { underline, underlineStyle, strike, script, outline, outlineColor, charSpacing, highlight } = look;
  return {
    ...(family ? { family, fontName: undefined } : { family: undefined, fontName: fontName || undefined }),
    size,
    bold,
    italic,
    color,
    underline,
    underlineStyle,
    strike,
    script,
    outline,
    outlineColor,
    charSpacing,
    highlight,
  };
}

export function togglePainter(app: AppWindow) {
  const { stop } = app.get(painter);
  returnToText();
  if (stop) {
    stop();
    return say(app, '');
  }
  const letters = app.get(targetLetters);
  if (letters) paint(app, wholeLook(letters.look));
  else
    say(app, t('Reproduire la mise en forme : cliquez d’abord dans le texte dont la mise en forme est à reprendre.'));
}

/** The next text that is selected with the pointer gets the look. Escape ends it, wherever the focus is. */
function paint(app: AppWindow, look: StylePatch<EditStyle>) {
  const listening = new AbortController();
  const { signal } = listening;
  const stopWatching = watch(
    app,
    advancedEditor,
    ({ editor }) => !!editor,
    isOpen => isOpen || stop(),
  );
  function stop() {
    listening.abort();
    delete document.documentElement.dataset.painting;
    app.set(painter, { stop: null });
    queueMicrotask(() => stopWatching());
  }

  let isOnText = false;
  function press({ target }: Event) {
    isOnText = target instanceof Element && !!target.closest('.typed-paragraph, .advanced-paragraphs');
  }
  function release() {
    if (!isOnText) return;
    // The selection is known once the display has followed.
    requestAnimationFrame(() =>
      setTimeout(() => {
        const [start, end] = app.get(textEditing).typed?.history.present.selected ?? [0, 0];
        if (signal.aborted || start === end) return;
        stop();
        formatTyped(app, look);
        say(app, t('Mise en forme reproduite.'));
      }),
    );
  }
  function takeKey(key: KeyboardEvent) {
    if (key.key !== 'Escape' || isModal()) return;
    consume(key);
    stop();
    say(app, '');
  }
  addEventListener('pointerdown', press, { capture: true, signal });
  addEventListener('pointerup', release, { capture: true, signal });
  addEventListener('keydown', takeKey, { capture: true, signal });
  document.documentElement.dataset.painting = '';
  app.set(painter, { stop });
  say(app, t('Sélectionnez le texte qui doit prendre cette mise en forme (Échap : annuler).'));
}
