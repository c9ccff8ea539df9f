/*
 * Surrounds the list of thumbnails with a title, buttons for their size, a menu and a grip. Both
 * widths come from outside: they are fitted and laid out here, and a button or the grip just asks
 * for new ones, which return as properties. The only state is the open menu.
 */
import './Thumbnails.css';
import { type PointerEvent, useMemo, useState } from 'react';
import {
  fittingThumbWidth,
  layoutThumbnails,
  nextThumbWidth,
  THUMB_MARGIN,
  THUMB_SIZES,
} from '../../../core/viewer/thumbnailLayout';
import { t } from '../../i18n';
import { IconButton } from '../kit/controls/Button';
import { followPointer } from '../kit/gestures/followPointer';
import { ContextMenu } from '../kit/menus/Menu';
import { PanelTitle } from '../kit/PanelTitle';
import { ThumbnailList, type ThumbnailListProps } from './ThumbnailList';

export interface ThumbMenuItem {
  label: string;
  run(): void;
  disabled?: boolean;
  /** A line above it. */
  separator?: boolean;
}

/**
 * The layout and the opening of the menu are supplied by the panel itself.
 */
interface ThumbnailsProps extends Omit<ThumbnailListProps, 'layout' | 'onMenu'> {
  /** Of the panel. */
  width: number;
  onWidth(width: number): void;
  onThumbWidth(width: number): void;
  /** Without it there is no menu. */
  menuItems?(index: number): readonly ThumbMenuItem[];
}

const LEAST_WIDTH = 120;
const LEFT_FOR_THE_VIEW = 300;

/** The panel of the pages. It holds nothing of the document: every change goes to its listeners. */
export function Thumbnails({ width, onWidth, onThumbWidth, menuItems, ...list }: ThumbnailsProps) {
  const { sizes } = list;
  const thumbWidth = fittingThumbWidth(list.thumbWidth, width);
  // Kept between renders, because the list runs an effect for each new layout.
  const layout = useMemo(() => layoutThumbnails(sizes, thumbWidth, width), [sizes, thumbWidth, width]);
  const [menu, setMenu] = useState<{ index: number; x: number; y: number } | null>(null);

  // Steps from the width in use, not from the one asked for. The panel is widened when the new
  // size and its two margins would not fit.
  function stepSize(delta: 1 | -1) {
    const next = nextThumbWidth(thumbWidth, delta);
    onThumbWidth(next);
    if (next + 2 * THUMB_MARGIN > width) onWidth(next + 2 * THUMB_MARGIN);
  }

  // Captured, so that the grip keeps the pointer when it leaves the narrow strip. With a panel of
  // 200, a pull of -150 gives 50, raised to 120. In a window 400 wide the upper limit is 100, and
  // the least width still wins.
  function resize(press: PointerEvent) {
    press.currentTarget.setPointerCapture(press.pointerId);
    followPointer(press, {
      move: (_, dx) => onWidth(Math.round(Math.max(Math.min(width + dx, innerWidth - LEFT_FOR_THE_VIEW), LEAST_WIDTH))),
    });
  }

  // Each menu item gives two entries: null for a line above it or false for none, then the item.
  return (
    <div className="thumbnails">
      <PanelTitle>{t('Pages')}</PanelTitle>
      <div className="thumb-tools">
        <span className="hint spacer">
          {list.pages.length} {t('page(s)')}
        </span>
        <IconButton
          icon="minus"
          label={t('Vignettes plus petites')}
          disabled={thumbWidth <= Math.min(...THUMB_SIZES)}
          onClick={() => stepSize(-1)}
        />
        <IconButton
          icon="plus"
          label={t('Vignettes plus grandes')}
          disabled={thumbWidth >= Math.max(...THUMB_SIZES)}
          onClick={() => stepSize(1)}
        />
      </div>
      <ThumbnailList {...list} thumbWidth={thumbWidth} layout={layout} onMenu={menuItems && setMenu} />
      {menu && menuItems && (
        <ContextMenu
          x={menu.x}
          y={menu.y}
          items={menuItems(menu.index).flatMap(({ label, run, disabled, separator }) => [
            separator ? null : false,
            { label, disabled, onClick: run },
          ])}
          onClose={() => setMenu(null)}
        />
      )}
      <div
        className="panel-grip"
        title={t('Tirer pour élargir ou réduire le volet des pages')}
        onPointerDown={resize}
      />
    </div>
  );
}
