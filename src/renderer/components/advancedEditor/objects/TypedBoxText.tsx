/*
 * Lays an editable field over the text box or table cell being typed in. The present state of the
 * typing history gives the box, partOn takes from it the text of the box or cell, and fillText
 * writes that into the field at the scale of the page. The selection goes both ways: shownSpan
 * gives the one to show, and a press on the page is turned into a caret and stored through
 * selectInBox.
 */
import { useCallback, useEffectEvent, useLayoutEffect, useMemo } from 'react';
import { partOn } from '../../../../core/advancedEditor/layout/typedPart';
import type { TypedBox } from '../../../state/advancedEditor/boxInHand';
import { documentState } from '../../../state/document/document';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { fillText } from '../../addedObjects/typing/fillText';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { useReadingColors } from '../../kit/pageLayers/readingColors';
import { uprightBox } from '../../kit/pageLayers/uprightBox';
import { positionAt, showSelection } from '../../kit/typedBox/boxPlaces';
import { ON_ITS_OWN } from '../../kit/typedBox/onItsOwn';
import { TypedField } from '../../kit/typedBox/TypedField';
import { useTypedBox } from '../../kit/typedBox/useTypedBox';
import { geomOf } from './displayFrame';
import { shownSpan, textOfBox, typedSpan } from './textOfBox';
import { selectInBox } from './typeBox';

/** The field over a text box or a cell: its picture lies below it, with the same letters in the same places. */
export function TypedBoxText({ frame, typed }: { frame: PageFrame; typed: TypedBox }) {
  const app = useAppWindow();
  const colors = useReadingColors();
  const language = useSlice(documentState, ({ extras }) => extras.info.language);
  const { scale } = frame;
  const { pressed, history, cell } = typed;
  const { box } = history.present;
  const selected = shownSpan(typed);
  const text = useMemo(() => partOn(box, cell, geomOf(frame)), [box, cell, frame]);
  // Kept the same until the text or the scale changes, since useTypedBox receives it as a value.
  const fill = useCallback((field: HTMLElement) => fillText(field, text, scale), [text, scale]);
  const field = useTypedBox({ text: () => textOfBox(app), fill, selected, state: text });

  // As an effect event it reads the latest typed box and history without making the effect below
  // run again at each keystroke.
  const putCaret = useEffectEvent((place: NonNullable<typeof pressed>) => {
    // Where the press hits no position in the field, the selection of the history is kept; a caret
    // at 5 becomes the empty span from 5 to 5.
    const caret = field.current && positionAt(field.current, place.clientX, place.clientY);
    selectInBox(app, typeof caret === 'number' ? typedSpan(typed, [caret, caret]) : history.present.selected);
  });
  // Effects of one component run in the order of their calls, so this one must stay after
  // useTypedBox.
  useLayoutEffect(() => {
    if (pressed) putCaret(pressed);
  }, [pressed]);

  return (
    <div className="typing-frame" style={uprightBox(frame, text)} {...ON_ITS_OWN}>
      <TypedField
        ref={field}
        className="typed-text"
        spellCheck
        lang={language}
        onFocus={event => showSelection(event.currentTarget, selected)}
        style={{ caretColor: colors.shown(text.style.color) }}
      />
    </div>
  );
}
