import './loupe.css';
import { useEffectEvent, useLayoutEffect, useRef } from 'react';
import { centerOf, intersect, type Rect, transformRect } from '../../../core/geometry/geometry';
import { displayTransform, type PageSize, totalRotation } from '../../../core/geometry/pageSize';
import { rectAroundCenter, visualSize } from '../../../core/geometry/viewGeometry';
import { besideZone } from '../../../core/viewer/floatingPlacement';
import { rectOfBox } from '../../../core/viewer/pageLayout';
import { lang, t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { LOUPE_COLORS, LOUPE_FACTORS, type LoupePrefs } from '../../state/viewer/loupe';
import { IconButton } from '../kit/controls/Button';
import { Select } from '../kit/controls/fields';
import { useFloatingWindow } from '../kit/dialogs/useFloatingWindow';
import { PagePart } from '../kit/pages/PagePart';

const MARGIN = 8;
const MIN_BESIDE = { width: 200, height: 150 };

const FACTORS = LOUPE_FACTORS.map(factor => ({ value: factor, label: `× ${factor}` }));
const COLORS = Object.entries(LOUPE_COLORS).map(([value, name]) => ({
  value,
  label: t('cadre {color}', { color: lang === 'de' ? t(name) : t(name).toLowerCase() }),
}));

interface LoupeWindowProps extends LayerProps {
  index: number;
  size: PageSize;
  /** What the tool has framed, and as much of it as there is room for. */
  base: Rect;
  rect: Rect;
  prefs: LoupePrefs;
  onPrefs(prefs: Partial<LoupePrefs>): void;
  onFit(rect: Rect): void;
  onClose(): void;
}

/** What the loupe's frame lies on, enlarged, in a window beside that frame. */
export function LoupeWindow({ index, base, prefs, onPrefs, onFit, onClose, ...shown }: LoupeWindowProps) {
  const { page, size, scale } = shown;
  const { factor, color } = prefs;
  const { ref, frame, grip, place, dragged } = useFloatingWindow(onClose);
  const areaRef = useRef<HTMLDivElement>(null);
  const placedFactor = useRef(0);
  const rotation = totalRotation(size, page.rotation);
  const zone = visualSize(base, rotation);
  const enlarged = scale * factor;

  function leaveZoneFree(loupe: HTMLElement, area: HTMLElement) {
    const pageElement = document.querySelector(`.viewer-page[data-page-id="${page.id}"]`);
    const view = pageElement?.closest('.viewer');
    if (!pageElement || !view) return;
    const corner = pageElement.getBoundingClientRect();
    const [x1, y1, x2, y2] = transformRect(displayTransform(size, page.rotation, scale), base);
    const framed = new DOMRect(corner.x + x1, corner.y + y1, x2 - x1, y2 - y1);
    if (factor === placedFactor.current && !intersect(rectOfBox(framed), rectOfBox(loupe.getBoundingClientRect())))
      return;

    placedFactor.current = factor;
    Object.assign(area.style, { maxWidth: '', maxHeight: '' });
    const whole = { width: loupe.offsetWidth, height: loupe.offsetHeight };
    const { x, y, width, height } = besideZone(whole, framed, view.getBoundingClientRect(), MARGIN, MIN_BESIDE);
    const [maxWidth, maxHeight] = [area.offsetWidth - whole.width + width, area.offsetHeight - whole.height + height];
    if (width < whole.width) area.style.maxWidth = `${maxWidth}px`;
    if (height < whole.height) area.style.maxHeight = `${maxHeight}px`;
    place(x, y);
  }

  const arrange = useEffectEvent(() => {
    const [loupe, area] = [ref.current, areaRef.current];
    if (!loupe || !area) return;
    if (!dragged.current) leaveZoneFree(loupe, area);
    const [width, height] = [
      Math.min(zone.width, area.clientWidth / enlarged),
      Math.min(zone.height, area.clientHeight / enlarged),
    ];
    const isCut = Math.max(zone.width - width, zone.height - height) * enlarged > 1 && width > 0 && height > 0;
    onFit(isCut ? rectAroundCenter(centerOf(base), width, height, rotation) : base);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: these give the window its size
  useLayoutEffect(() => arrange(), [base, enlarged, rotation]);

  return (
    <div {...frame} className="floating-window loupe-window" role="dialog" aria-label={t('Loupe')}>
      <div {...grip} className="floating-title" title={t('Glisser pour déplacer la loupe')}>
        <span className="spacer">
          {t('Loupe — page')} {index + 1}
        </span>
        <Select
          aria-label={t('Grossissement')}
          value={factor}
          options={FACTORS}
          onChange={factor => onPrefs({ factor })}
        />
        <Select
          aria-label={t('Couleur du cadre')}
          value={color}
          options={COLORS}
          onChange={color => onPrefs({ color })}
        />
        <IconButton icon="dismiss" label={t('Fermer la loupe')} onClick={onClose} />
      </div>
      <div
        ref={areaRef}
        className="loupe-area"
        style={{ width: Math.round(zone.width * enlarged), height: Math.round(zone.height * enlarged) }}
      >
        <PagePart
          {...shown}
          scale={enlarged}
          label={t('Zone agrandie ×{factor} de la page {x}', { factor, x: index + 1 })}
        />
      </div>
    </div>
  );
}
