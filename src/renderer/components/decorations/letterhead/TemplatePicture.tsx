/*
 * Draws a template page image inside the matrix that `placeOverlay` works out for it, with the
 * layer's opacity if it has one.
 */
import type { Overlay } from '../../../../core/decorations/overlays';
import { placeOverlay } from '../../../../core/decorations/placeOverlay';
import type { Rect } from '../../../../core/geometry/geometry';
import type { PaperlessPage } from '../../../pdf/drawing/drawOnNothing';

interface TemplatePictureProps {
  overlay: Pick<Overlay, 'position' | 'fit' | 'layer'>;
  image: PaperlessPage;
  view: Rect;
  rotation: number;
}

/** A page of a template where it lies on another page, in page space. */
export function TemplatePicture({ overlay, image, view, rotation }: TemplatePictureProps) {
  // Page space runs upwards and images downwards, hence the flip: an image 842 high spans -842 to
  // 0, which becomes 842 to 0, upright and above the origin.
  const { url, width, height } = image;
  return (
    <g transform={`matrix(${placeOverlay(overlay, image, view, rotation)})`} opacity={overlay.layer?.opacity}>
      <image href={url} transform="scale(1 -1)" y={-height} width={width} height={height} preserveAspectRatio="none" />
    </g>
  );
}
