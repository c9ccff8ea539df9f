/*
 * Draws the header and footer of a page, or its watermarks, as an SVG laid over it. The hooks
 * gather the frame, the visible box after cropping and the values for the templates. When these
 * are there and nothing rules the drawing out, `kind` picks one of two plain functions, and what
 * it returns is put in a group that maps page space to the layer.
 */
import './decorations.css';
import { type ReactNode, use, useMemo } from 'react';
import { isLeftAlone } from '../../../core/decorations/isDrawnAnew';
import { inRange } from '../../../core/decorations/pageRange';
import type { TemplateContext } from '../../../core/decorations/templates';
import { watermarksOn } from '../../../core/decorations/watermarksOn';
import type { DocumentExtras } from '../../../core/document/extras';
import { keptView } from '../../../core/geometry/crop';
import type { Rect } from '../../../core/geometry/geometry';
import type { LayerProps } from '../../layers';
import { sizeIn } from '../../pdf/opening/source';
import { DrawnAnew, useTemplateContext } from '../../state/decorations/decorations';
import { documentState } from '../../state/document/document';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { ShownColors, useReadingColors } from '../kit/pageLayers/readingColors';
import { HeaderFooterPreview } from './HeaderFooterPreview';
import { useCreationDate } from './useCreationDate';
import { WatermarkPreview } from './WatermarkPreview';

interface Place {
  view: Rect;
  rotation: number;
}

/** The header and footer of a page, or its watermarks: those under its content are in its picture (`useUnderlay`). */
export default function PageDecorations({ kind, ...layer }: LayerProps & { kind: 'headerFooter' | 'watermark' }) {
  const { page, source } = layer;
  const frame = usePageFrame(layer);
  const size = sizeIn(source, page);
  // Memoised to keep the same object between renders: `HeaderFooterPreview` places its bands anew
  // whenever `view` is another object.
  const view = useMemo(() => size && keptView(size.view, page.crop), [size, page.crop]);
  const extras = useSlice(documentState, ({ extras }) => extras);
  const present = useTemplateContext(page.id);
  const { headerFooter } = extras;
  // Given null for watermarks and not skipped, since a hook has to be called at each render.
  const created = useCreationDate(kind === 'headerFooter' ? headerFooter : null);
  // While there is no creation date the key is left out, and the context is passed on as it is.
  const context = present && (created ? { ...present, created } : present);
  const colors = useReadingColors();
  const isDrawnAnew = use(DrawnAnew) === kind;
  // Stands below the hooks, as an earlier return would change which of them run from one render to
  // the next.
  if (isDrawnAnew || !frame || !view || !context || isLeftAlone(page, extras)) return null;
  const draw = kind === 'watermark' ? watermarks : headerAndFooter;
  // Null or false means nothing to draw, and then there is no SVG either: a page outside the range
  // of the header, or a watermark with nothing over the content.
  const drawn = draw(extras, context, { view, rotation: frame.rotation });
  return (
    drawn && (
      <ShownColors value={colors}>
        <svg className="page-decorations" width={frame.width} height={frame.height} aria-hidden="true">
          <g transform={`matrix(${frame.toLayer})`}>{drawn}</g>
        </svg>
      </ShownColors>
    )
  );
}

/**
 * The range is checked here because the preview leaves that to its caller. The date is taken out
 * of the context, as the preview sets its own when it places the bands.
 */
function headerAndFooter(extras: DocumentExtras, { date: _, ...context }: TemplateContext, place: Place): ReactNode {
  if (!extras.headerFooter || !inRange(extras.headerFooter.range, context.page)) return null;
  return <HeaderFooterPreview extras={extras} {...context} {...place} />;
}

function watermarks({ watermark }: DocumentExtras, context: TemplateContext, place: Place): ReactNode {
  // A watermark set to 'print' isn't drawn in this layer.
  if (!watermark || watermark.show === 'print') return null;
  const { over } = watermarksOn(watermark, context.page);
  // biome-ignore lint/suspicious/noArrayIndexKey: they have nothing else, and keep no state
  return over.length > 0 && over.map((w, index) => <WatermarkPreview key={index} w={w} ctx={context} {...place} />);
}
