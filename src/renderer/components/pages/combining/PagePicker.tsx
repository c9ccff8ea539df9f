import { type KeyboardEvent, type RefObject, useMemo, useState } from 'react';
import { THUMB_CHROME, THUMB_SPACING } from '../../../../core/build/fitThumbSize';
import { displaySize, type PageSize } from '../../../../core/geometry/pageSize';
import type { PlacedBox } from '../../../../core/viewer/pageLayout';
import { layoutThumbnails } from '../../../../core/viewer/thumbnailLayout';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import type { ContentConfig, EngineDocument } from '../../../pdf/opening/engine';
import { PageCanvas } from '../../kit/pages/PageCanvas';
import { useNearItems } from './useNearItems';

export interface ShownFile {
  pdf: EngineDocument;
  contentConfig: Promise<ContentConfig>;
  sizes: readonly PageSize[];
}

interface PagePickerProps extends ShownFile {
  label: string;
  /** Of a thumbnail, in pixels. */
  width: number;
  /** The element of the list, which is measured by who chooses the width, and the room in it. */
  list: RefObject<HTMLDivElement | null>;
  roomWidth: number;
  chosen: ReadonlySet<number>;
  onToggle(index: number): void;
}

/** Around the picture: its button, and the way to the next one. */
const AROUND = {
  width: THUMB_CHROME.width + THUMB_SPACING.gap,
  height: THUMB_CHROME.height + THUMB_SPACING.gap,
};

/** The pages of a file, each to be taken or left with a click. Only those near the view are there. */
export function PagePicker(props: PagePickerProps) {
  const { pdf, contentConfig, sizes, label, width, list, roomWidth, chosen, onToggle } = props;
  /** The one that Tab reaches; the arrows go on from there. */
  const [current, setCurrent] = useState(0);
  const pictureWidth = width - THUMB_CHROME.width;
  const shown = useMemo(() => sizes.map(size => displaySize(size, 0)), [sizes]);
  const layout = useMemo(
    () => layoutThumbnails(shown, pictureWidth, roomWidth, AROUND),
    [shown, pictureWidth, roomWidth],
  );

  const { isThere, isNear, onScroll, focusNext } = useNearItems(list, layout, current, false);

  function takeKey(press: KeyboardEvent) {
    const { columns } = layout;
    const last = sizes.length - 1;
    const steps: Record<string, number> = {
      ArrowUp: -columns,
      ArrowDown: columns,
      ArrowLeft: -1,
      ArrowRight: 1,
      Home: -last,
      End: last,
    };
    const step = steps[press.key];
    if (!step || press.altKey || press.ctrlKey) return;
    press.preventDefault();
    const next = clamp(current + step, 0, last);
    if (next === current) return;
    focusNext('button');
    setCurrent(next);
  }

  function thumbnail({ index, left, top, width, height }: PlacedBox) {
    const size = sizes[index];
    if (!size || !isThere(index)) return null;
    const [n, isTaken] = [index + 1, chosen.has(index)];
    const title = isTaken
      ? t('Page {n} : prise (cliquez pour la laisser)', { n })
      : t('Page {n} : laissée (cliquez pour la prendre)', { n });
    return (
      <button
        key={index}
        type="button"
        className="plain combine-page"
        style={{ left, top, width: width - THUMB_SPACING.gap, height: height - THUMB_SPACING.gap }}
        title={title}
        aria-label={t('Page {n}', { n })}
        aria-pressed={isTaken}
        tabIndex={index === current ? 0 : -1}
        onClick={() => {
          setCurrent(index);
          onToggle(index);
        }}
      >
        <PageCanvas
          pdf={pdf}
          pageIndex={index}
          contentConfig={contentConfig}
          size={size}
          rotation={0}
          scale={pictureWidth / (shown[index]?.width ?? pictureWidth)}
          near={isNear(index)}
          minor
        />
        {n}
      </button>
    );
  }

  return (
    // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
    <div ref={list} role="group" aria-label={label} className="combine-pages" onScroll={onScroll} onKeyDown={takeKey}>
      <div style={{ width: layout.width, height: layout.height }}>
        {layout.boxes.flatMap(box => thumbnail(box) ?? [])}
      </div>
    </div>
  );
}
