import { memo, type PointerEvent } from 'react';
import { flushSync } from 'react-dom';
import type { AddedText } from '../../../core/addedObjects/addedObject';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { openText } from '../addedObjects/typing/openText';
import { selectTyped } from '../addedObjects/typing/typeText';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { uprightBox } from '../kit/pageLayers/uprightBox';
import { positionAt } from '../kit/typedBox/boxPlaces';
import { labelOf } from './ParagraphFrame';

/** A text that was added to the page, also by the advanced editor, which had no more room for it on the one before. */
export const AddedTextFrame = memo(({ frame, object }: { frame: PageFrame; object: AddedText }) => {
  const app = useAppWindow();
  const open = () => openText(app, frame.page.id, object);
  function press(event: PointerEvent) {
    if (event.button !== 0) return;
    event.stopPropagation();
    event.preventDefault();
    flushSync(open);
    const field = document.querySelector<HTMLElement>('.typed-text[contenteditable]');
    const caret = field && positionAt(field, event.clientX, event.clientY);
    if (typeof caret === 'number') selectTyped(app, [caret, caret]);
  }
  return (
    <div className="paragraph-frame-place" style={uprightBox(frame, object)}>
      <button
        type="button"
        className="paragraph-frame"
        aria-label={labelOf(object.text)}
        title={t('Cliquer pour modifier le texte')}
        onPointerDown={press}
        // With the keyboard; the pointer's click is the end of a press.
        onClick={({ detail }) => detail === 0 && open()}
      />
    </div>
  );
});
