import './typing.css';
import { useLayoutEffect, useRef } from 'react';
import type { TextMark } from '../../../../core/comments/annotation';
import { applyMatrix } from '../../../../core/geometry/geometry';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { wordsUnder } from '../../../pdf/reading/pageWords';
import { onWindows } from '../../../platform/onWindows';
import type { TypedText } from '../../../state/typing/commentTyping';
import { useAppWindow } from '../../../window/hooks';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { leaveByKey } from '../../kit/typedBox/leaveByKey';
import { ON_ITS_OWN } from '../../kit/typedBox/onItsOwn';
import { takeFocus } from '../../kit/typedBox/takeFocus';
import { DictationHint } from './DictationHint';
import { selectTyped, writeNote } from './editTyped';

/** In pixels. */
const WIDTH = 240;
const HEIGHT = 90;
const HINT = onWindows ? 24 : 0;

/** A mark comes with the words under it: what the user writes first takes their place. */
async function selectQuote(frame: PageFrame, mark: TextMark, field: HTMLTextAreaElement | null) {
  const words = await wordsUnder(frame, mark);
  if (field?.value === words && field.selectionStart === words.length) field.select();
}

/** What one reads in a note, also in that of a drawing. */
export function NoteField({ frame, typed }: { frame: PageFrame; typed: TypedText }) {
  const app = useAppWindow();
  const field = useRef<HTMLTextAreaElement>(null);
  const { comment, selected } = typed.history.present;
  const [x, y] = applyMatrix(frame.toLayer, typed.editor.at);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the selection is that of the field from then on
  useLayoutEffect(() => {
    field.current?.setSelectionRange(...selected);
    takeFocus(field.current);
    if (comment.contents && 'quads' in comment) void selectQuote(frame, comment, field.current);
  }, []);

  return (
    <div
      className="note-field"
      // As much of it on the page as there is room for.
      style={{
        left: clamp(x, 0, Math.max(0, frame.width - WIDTH)),
        top: clamp(y, HINT, Math.max(HINT, frame.height - HEIGHT)),
      }}
      {...ON_ITS_OWN}
    >
      <DictationHint />
      <textarea
        ref={field}
        dir="auto"
        spellCheck
        aria-label={t('Commentaire')}
        placeholder={t('Commentaire… (Ctrl+Entrée pour valider)')}
        value={comment.contents}
        onChange={({ target: { value, selectionStart, selectionEnd } }) =>
          writeNote(app, value, [selectionStart, selectionEnd])
        }
        onSelect={({ currentTarget: { selectionStart, selectionEnd } }) =>
          selectTyped(app, [selectionStart, selectionEnd])
        }
        onKeyDown={press => leaveByKey(app, press.nativeEvent)}
      />
    </div>
  );
}
