import { useMemo } from 'react';
import { placeWatermark, watermarkStyle } from '../../../core/decorations/placeDecorations';
import type { TemplateContext } from '../../../core/decorations/templates';
import type { WatermarkSettings } from '../../../core/decorations/watermark';
import type { Rect } from '../../../core/geometry/geometry';
import { pictureUrl } from '../../pdf/drawing/pictureUrl';
import { useFaces } from '../kit/pageLayers/TextRunSvg';
import { LineSvg } from './LineSvg';

interface WatermarkPreviewProps {
  /** One watermark. Whether the page has it is for the caller to say: see `watermarksOn`. */
  w: WatermarkSettings;
  /** The visible box of the page, and its total rotation. */
  view: Rect;
  rotation: number;
  ctx: TemplateContext;
}

/** A watermark as the file will show it: SVG in page space. Of a PDF page it shows the picture. */
export function WatermarkPreview({ w, view, rotation, ctx }: WatermarkPreviewProps) {
  const style = useMemo(() => (w.kind === 'text' ? watermarkStyle(w) : undefined), [w]);
  const faces = useFaces(style);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the widths are those of the faces that are loaded
  const placed = useMemo(() => placeWatermark(w, view, rotation, ctx), [w, view, rotation, ctx, faces]);
  if (!placed) return null;
  const { matrix, line, size } = placed;
  return (
    <g transform={`matrix(${matrix})`} opacity={w.opacity} pointerEvents="none">
      {line && <LineSvg {...line} />}
      {size && w.image && (
        <image
          href={pictureUrl(w.image)}
          transform="scale(1 -1)"
          x={-size.width / 2}
          y={-size.height / 2}
          {...size}
          preserveAspectRatio="none"
        />
      )}
    </g>
  );
}
