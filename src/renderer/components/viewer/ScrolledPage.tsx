import { useEffect, useState } from 'react';
import { flushSync } from 'react-dom';
import { t } from '../../i18n';
import { usePageNumbering } from '../../state/sourceLists';
import { followPointer } from '../kit/followPointer';
import { currentBox, type View } from './view';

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
    function follow() {
      const { scrollTop, scrollHeight, clientHeight } = element;
      const index = isDragged ? currentBox(view)?.index : undefined;
      if (index === undefined) return;
      // Drawing the pages would leave no time for it otherwise.
      flushSync(() => setReached({ index, part: scrollTop / (scrollHeight - clientHeight) }));
    }
    element.addEventListener('pointerdown', press, { signal });
    element.addEventListener('scroll', follow, { signal, passive: true });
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
