// Where the ribbon stands: at the top, at the bottom, or floating over the window.
import { type PointerEvent, type RefObject, useState } from 'react';
import { keepInView } from '../../../core/viewer/floatingPlacement';
import { t } from '../../i18n';
import type { RibbonPlace } from '../../state/frame/ribbon';
import { IconButton } from '../kit/controls/Button';
import { optionsOf } from '../kit/controls/fields';
import { followPointer } from '../kit/gestures/followPointer';
import { useMeasure } from '../kit/useMeasure';
import { MenuItem, RibbonMenuButton } from './RibbonMenu';

/** In pixels of the window. */
interface Corner {
  x: number;
  y: number;
}

export interface Placing {
  place?: RibbonPlace;
  /** Without it the ribbon stays where it is. */
  onPlace?(place: RibbonPlace): void;
  floatAt?: Corner | null;
  onFloatAt?(corner: Corner): void;
}

/** Let go nearer than this to the top or the bottom of the window, it docks there. */
const DOCK_MARGIN = 48;
const FIRST_CORNER = { x: 80, y: 90 };

export function useFloating(root: RefObject<HTMLElement | null>, floating: boolean, placing: Placing) {
  const { floatAt, onFloatAt, onPlace } = placing;
  const [dragged, setDragged] = useState<Corner | null>(null);
  const corner = dragged ?? floatAt ?? FIRST_CORNER;

  function inView({ x, y }: Corner) {
    const size = root.current?.getBoundingClientRect() ?? { width: 0, height: 0 };
    const kept = keepInView(x, y, size, { width: innerWidth, height: innerHeight });
    return { x: Math.round(kept.x), y: Math.round(kept.y) };
  }

  useMeasure(
    () => (floating ? [root.current, document.documentElement] : []),
    () => {
      const kept = floating && !dragged && inView(corner);
      if (kept && (kept.x !== corner.x || kept.y !== corner.y)) onFloatAt?.(kept);
    },
  );

  function grab(press: PointerEvent) {
    if (press.button !== 0 || (press.target as Element).closest('button')) return;
    press.currentTarget.setPointerCapture(press.pointerId);
    let reached = corner;
    followPointer(press, {
      move(_, dx, dy) {
        reached = inView({ x: corner.x + dx, y: corner.y + dy });
        setDragged(reached);
      },
      end(release) {
        setDragged(null);
        // A mere click docks nothing, wherever the bar lies.
        if (!release || reached === corner) return;
        if (release.clientY < DOCK_MARGIN) onPlace?.('top');
        else if (release.clientY > innerHeight - DOCK_MARGIN) onPlace?.('bottom');
        else onFloatAt?.(reached);
      },
    });
  }

  return { style: floating ? { left: corner.x, top: corner.y } : undefined, grab };
}

export const RibbonGrip = ({ onGrab, onDock }: { onGrab(press: PointerEvent): void; onDock(): void }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: the keyboard has the menu of places
  <div
    className="ribbon-grip"
    title={t('Glisser pour déplacer le ruban ; le lâcher en haut ou en bas de la fenêtre pour l’y ancrer')}
    onPointerDown={onGrab}
    onDoubleClick={onDock}
  >
    <span className="hint spacer">{t('Ruban')}</span>
    <IconButton icon="dismiss" label={t('Ancrer le ruban en haut')} onClick={onDock} />
  </div>
);

const PLACES = optionsOf<RibbonPlace>({
  top: t('Ruban ancré en haut'),
  bottom: t('Ruban ancré en bas'),
  floating: t('Ruban détaché (à déplacer par sa barre)'),
});

export const PlaceButton = ({ place, onPlace }: Required<Pick<Placing, 'place' | 'onPlace'>>) => (
  <RibbonMenuButton iconOnly icon="newWindow" label={t('Place du ruban : en haut, en bas ou détaché')}>
    {PLACES.map(({ value, label }) => (
      <MenuItem key={value} role="menuitemradio" checked={value === place} onClick={() => onPlace(value)}>
        {label}
      </MenuItem>
    ))}
  </RibbonMenuButton>
);
