/*
 * Draws, as SVG, the overlays that lie in front of one page's content. It keeps those that apply
 * to the page's number, places each in page space, and lets the matrix of the page frame carry
 * them into the layer. Each picture asks for its own template image and stays absent until there
 * is one.
 */
import '../decorations.css';
import { type LaidOverlay, overlaysOn } from '../../../../core/decorations/placeOverlay';
import { keptView } from '../../../../core/geometry/crop';
import type { Rect } from '../../../../core/geometry/geometry';
import type { LayerProps } from '../../../layers';
import { sizeIn } from '../../../pdf/opening/source';
import { shownOverlays } from '../../../state/decorations/decorations';
import { pageNumbers } from '../../../state/document/sourceLists';
import { useSlice } from '../../../window/hooks';
import { usePageFrame } from '../../kit/pageLayers/pageFrame';
import { usePixelRatio } from '../../kit/pages/usePixelRatio';
import { TemplatePicture } from './TemplatePicture';
import { useTemplateImage } from './useTemplateImage';

/** What lies over the content of a page. What lies under it is in the page's picture (`useUnderlay`). */
export default function LetterheadLayer(layer: LayerProps) {
  const { page, source, scale } = layer;
  const frame = usePageFrame(layer);
  const view = sizeIn(source, page)?.view;
  const overlays = useSlice(shownOverlays);
  const number = useSlice(pageNumbers, numbers => numbers.get(page.id));
  const pixels = scale * usePixelRatio();
  // The early returns come after the hooks, since React needs the same hooks in the same order on
  // each render.
  if (!frame || !view || !number) return null;
  const { over } = overlaysOn(overlays, number);
  if (over.length === 0) return null;
  // Overlays are placed against the view left by the page's crop, not against the full view of the
  // source page.
  const place = { view: keptView(view, page.crop), rotation: frame.rotation, pixels };
  return (
    <svg className="page-decorations" width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer})`}>
        {over.map((laid, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else that tells them apart
          <LetterheadPicture key={index} {...laid} {...place} />
        ))}
      </g>
    </svg>
  );
}

interface LetterheadPictureProps extends LaidOverlay {
  view: Rect;
  rotation: number;
  /** Of the screen, per point. */
  pixels: number;
}

/** In page space. */
function LetterheadPicture({ overlay, index, view, rotation, pixels }: LetterheadPictureProps) {
  // `index` replaces the overlay's own `pageIndex`, as the page laid here can differ from the
  // stored one. The resolution follows the layer's scale: 200 asks for twice the pixels per point,
  // and no layer counts as 100.
  const image = useTemplateImage({ ...overlay, pageIndex: index }, pixels * ((overlay.layer?.scale ?? 100) / 100));
  return image && <TemplatePicture {...{ overlay, image, view, rotation }} />;
}
