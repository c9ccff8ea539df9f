import './typing.css';
import { useCallback } from 'react';
import { CSS_FAMILY } from '../../../../core/addedObjects/cssFamily';
import type { Callout, FreeText } from '../../../../core/comments/annotation';
import { commentLineHeight, textInset } from '../../../../core/comments/text/textFrame';
import { useAppWindow } from '../../../window/hooks';
import { classes } from '../../kit/classes';
import type { PageFrame } from '../../kit/pageLayers/pageFrame';
import { ShownColors, useReadingColors } from '../../kit/pageLayers/readingColors';
import { uprightBox } from '../../kit/pageLayers/uprightBox';
import { showSelection } from '../../kit/typedBox/boxPlaces';
import { ON_ITS_OWN } from '../../kit/typedBox/onItsOwn';
import { TypedField } from '../../kit/typedBox/TypedField';
import { useTypedBox } from '../../kit/typedBox/useTypedBox';
import { AnnotationShape } from '../AnnotationShape';
import { fillBox, screenMetrics } from './boxText';
import type { TypedOnPage } from './editTyped';
import { TypingBar } from './TypingBar';
import { writtenBox } from './writtenBox';

type Written = FreeText | Callout;

/** The text of a text box or callout, typed where it stands. The comment is drawn as it is becoming. */
export function TextBox({ frame, typed }: { frame: PageFrame; typed: TypedOnPage }) {
  const app = useAppWindow();
  const colors = useReadingColors();
  const { scale, width, height, toLayer } = frame;
  const { comment, selected } = typed.history.present;

  const fill = useCallback((box: HTMLElement) => fillBox(box, comment, scale), [comment, scale]);
  const box = useTypedBox({ text: () => writtenBox(app), fill, selected, state: comment });

  return (
    <>
      <ShownColors value={colors}>
        <svg className="comment-shapes" width={width} height={height} aria-hidden="true">
          <g transform={`matrix(${toLayer})`}>
            <AnnotationShape comment={comment} />
          </g>
        </svg>
      </ShownColors>
      <div className="typing-frame" style={uprightBox(frame, comment)} {...ON_ITS_OWN}>
        <TypedField
          ref={box}
          spellCheck
          className={classes('typed-text', comment.kind === 'freetext' && comment.fixedWidth && 'wraps')}
          onFocus={event => showSelection(event.currentTarget, selected)}
          style={{ ...letters(comment, scale), caretColor: colors.shown(comment.color) }}
        />
      </div>
      <TypingBar typed={typed} />
    </>
  );
}

function letters(comment: Written, scale: number) {
  const { fontSize, font, text } = comment;
  const { ascent, descent } = screenMetrics(comment, { text: '' });
  const lineHeight = commentLineHeight(text);
  return {
    // The browser puts the first baseline elsewhere than it is drawn.
    top: scale * (0.8 * fontSize - (lineHeight * fontSize + ascent - descent) / 2),
    padding: scale * textInset(comment),
    fontFamily: CSS_FAMILY[font?.family ?? 'helvetica'],
    fontSize: scale * fontSize,
    lineHeight,
    textAlign: text?.align,
  };
}
