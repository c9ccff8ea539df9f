import { type Common, newAnnotationId, type Stamp } from '../comments/annotation';
import type { CustomStamp } from '../comments/customStamp';
import { findStamp, type Identity, stampAnnotation, stampDesign } from '../comments/stamps';
import type { Position } from '../decorations/position';
import type { BinaryId } from '../document/binaries';
import type { Rect, Size } from '../geometry/geometry';
import { pointFromViewFraction, rectAroundCenter, visualSize } from '../geometry/viewGeometry';
import { t } from '../i18n';
import { presentPages } from '../pages/parsePageRange';

/** A stamp on pages of every file, as a comment. It is kept whole: the library may lose it. */
export interface BatchStamp {
  preset: CustomStamp;
  position: Position;
  /** Millimetres from the edges of the page as it is seen. */
  margin: number;
  /** Percent of its usual size. */
  scale: number;
  pages: 'first' | 'last' | 'all' | 'range';
  range: string;
}

export const DEFAULT_BATCH_STAMP: Omit<BatchStamp, 'preset'> = {
  position: 'tr',
  margin: 10,
  scale: 100,
  pages: 'first',
  range: '',
};

const POINTS_PER_MM = 72 / 25.4;

/** Ours say the same in every language: a sequence may come from another one. */
export const stampLabel = ({ image: _, ...preset }: CustomStamp) => findStamp(preset.id, [preset]).label;

/** From 0. Null for a range that can't be read or names no page. */
export function stampPageIndexes({ pages, range }: BatchStamp, pageCount: number): number[] | null {
  if (pageCount === 0) return [];
  if (pages === 'first') return [0];
  if (pages === 'last') return [pageCount - 1];
  if (pages === 'range' && !range.trim()) return null;
  return presentPages(pages === 'all' ? '1-' : range, pageCount)?.map(page => page - 1) ?? null;
}

/** Who stamps, and when. */
export interface Stamper {
  author: string;
  identity: Identity;
  now: Date;
}

/** Where a stamp lies on a page that is seen through `view`, turned by `rotation`. Its size and margin are as seen. */
export function stampRect(
  view: Rect,
  rotation: number,
  { width, height }: Size,
  position: Position,
  margin: number,
): Rect {
  const seen = visualSize(view, rotation);
  const [row, column] = [position[0] as 't' | 'm' | 'b', position[1] as 'l' | 'c' | 'r'];
  // Where there is no room for the margin it lies in the middle.
  const x = Math.min((width / 2 + margin) / seen.width, 0.5);
  const y = Math.min((height / 2 + margin) / seen.height, 0.5);
  const across = { l: x, c: 0.5, r: 1 - x }[column];
  const down = { t: y, m: 0.5, b: 1 - y }[row];
  return rectAroundCenter(pointFromViewFraction(across, down, view, rotation), width, height, rotation);
}

/**
 * Makes its comment for each page that is seen through `view`, turned by `rotation`. `keep` takes its picture, and says
 * how the records of the pages name it.
 */
export function batchStampAnnotation(
  stamp: BatchStamp,
  { author, identity, now }: Stamper,
  keep: (bytes: Uint8Array) => BinaryId,
) {
  const { preset } = stamp;
  const design = findStamp(preset.id, [stampDesign(preset, keep)]);
  const time = now.toISOString();
  const base: Common = {
    id: '',
    author,
    created: time,
    modified: time,
    contents: '',
    color: [0, 0, 0],
    opacity: 1,
  };
  const usual = stampAnnotation(design, base, identity, [0, 0], 0);
  const { width, height } = visualSize(usual.rect, 0);
  const scale = Math.max(stamp.scale / 100, 0.1);
  const size = { width: width * scale, height: height * scale };
  return (view: Rect, rotation: number): Stamp => ({
    ...usual,
    id: newAnnotationId(),
    rotation: ((rotation % 360) + 360) % 360,
    rect: stampRect(view, rotation, size, stamp.position, stamp.margin * POINTS_PER_MM),
  });
}

/** "« APPROUVÉ » — première page" */
export function describeStamp(stamp: BatchStamp): string {
  const pages = {
    first: t('première page'),
    last: t('dernière page'),
    all: t('toutes les pages'),
    range: t('pages {pages}', { pages: stamp.range.trim() }),
  };
  return t('« {label} » — {pages}', { label: stampLabel(stamp.preset), pages: pages[stamp.pages] });
}
