import './ScrollArrows.css';
import { t } from '../../../i18n';
import { IconButton } from '../controls/Button';
import type { Scrolling } from './useScrollArrows';

interface ScrollArrowsProps extends Pick<Scrolling, 'more' | 'scroll'> {
  /** A row of tabs has its own. */
  labels?: readonly [left: string, right: string];
}

/** Over the ends of a `scroll-row`, with which it shares a `scroll-frame`. For the pointer: keys move the focus. */
export function ScrollArrows({ more, scroll, labels }: ScrollArrowsProps) {
  const [left, right] = labels ?? [
    t('Faire défiler les onglets vers la gauche'),
    t('Faire défiler les onglets vers la droite'),
  ];
  return (
    <>
      {more.left && (
        <IconButton
          className="scroll-arrow left"
          icon="chevronLeft"
          label={left}
          tabIndex={-1}
          onClick={() => scroll(-1)}
        />
      )}
      {more.right && (
        <IconButton
          className="scroll-arrow right"
          icon="chevronRight"
          label={right}
          tabIndex={-1}
          onClick={() => scroll(1)}
        />
      )}
    </>
  );
}
