import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { t } from '../../i18n';
import { usePageNumbering } from '../../state/document/sourceLists';
import { currentBox, type View } from '../../state/viewer/view';
import { followPointer } from '../kit/gestures/followPointer';

/** Where a drag of the scroll bar has led, beside the bar: in a long document the pages fly past unread. */
export function ScrolledPage({ view }: { view: View }) {
  const [reached, setReached] = useState<{ index: number; part: number } | null>(null);
  const labels = usePageNumbering().texts;

  useEffect(() => {
    const { element } = view;
    const listening = new AbortController();
    const { signal } = listening;
    let isDragged = false;
    function press(event: PointerEvent) {
      if (event.target !== element || event.offsetX < element.clientWidth) return;
      isDragged = true;
      followPointer(event, {
        move() {},
        end() {
          isDragged = false;
          setReached(null);
        },
      });
    }
    let place: typeof reached = null;
    function read() {
      const { scrollTop, scrollHeight, clientHeight } = element;
      const index = isDragged ? currentBox(view)?.index : undefined;
      place = index === undefined ? null : { index, part: scrollTop / (scrollHeight - clientHeight) };
    }
    // Drawing the pages would leave no time for it otherwise.
    const show = () => place && flushSync(() => setReached(place));

    element.addEventListener('pointerdown', press, { signal });
    // Between the two the view puts other pages in place. To ask for sizes after that would lay them out once more.
    element.addEventListener('scroll', read, { signal, passive: true, capture: true });
    element.addEventListener('scroll', show, { signal, passive: true });
    return () => listening.abort();
  }, [view]);

  if (!reached) return null;
  const number = reached.index + 1;
  const label = labels?.[reached.index];
  return (
    <div
      className="scrolled-page"
      aria-hidden="true"
      style={{ top: `${100 * reached.part}%`, translate: `0 ${-100 * reached.part}%` }}
    >
      {number} / {view.inputs.pages.length}
      {label && label !== String(number) && <span>{t('« {label} »', { label })}</span>}
    </div>
  );
}
