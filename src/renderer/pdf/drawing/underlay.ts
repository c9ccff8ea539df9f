import type { Overlay } from '../../../core/decorations/overlays';
import { type LaidOverlay, overlaysOn } from '../../../core/decorations/placeOverlay';
import { type TemplateContext, watermarkText } from '../../../core/decorations/templates';
import type { WatermarkSettings } from '../../../core/decorations/watermark';
import { watermarksOn } from '../../../core/decorations/watermarksOn';
import type { Rect } from '../../../core/geometry/geometry';
import { numberOf } from './numberOf';

/** What lies between the paper of a page and its content: part of its picture, since only there the content covers it. */
export interface Underlay {
  watermarks: readonly WatermarkSettings[];
  /** Over the watermarks. */
  letterheads: readonly LaidOverlay[];
  /** The visible box of the page, and its total rotation. */
  view: Rect;
  rotation: number;
  context: TemplateContext;
  /** The same for all decorations that look the same in that place. */
  key: string;
}

export function underlayOf(
  watermark: WatermarkSettings | null,
  overlays: readonly Overlay[],
  view: Rect,
  rotation: number,
  context: TemplateContext,
): Underlay | undefined {
  const { page } = context;
  const watermarks = !watermark || watermark.show === 'print' ? [] : watermarksOn(watermark, page).under;
  const letterheads = overlaysOn(overlays, page).under;
  if (watermarks.length + letterheads.length === 0) return undefined;
  const looks = watermarks.map(item => [
    numberOf(item),
    item.kind === 'text' && watermarkText(item.text, context),
    item.mirrorEven && page % 2,
    item.jitter && page,
  ]);
  const laid = letterheads.map(({ overlay, index }) => [numberOf(overlay), index]);
  return { watermarks, letterheads, view, rotation, context, key: JSON.stringify([looks, laid, view]) };
}
