import type { ReactNode } from 'react';
import type { PageRef } from '../../../../core/document/pageRef';
import type { Rect } from '../../../../core/geometry/geometry';
import { displaySize, totalRotation } from '../../../../core/geometry/pageSize';
import { type DocumentSource, sizeIn } from '../../../pdf/opening/source';
import { StillLayers } from '../pageLayers/PageLayers';
import { usePageFrame } from '../pageLayers/pageFrame';
import { SourcePage } from './PageCanvas';

interface DocumentPagePreviewProps {
  page: PageRef;
  source: DocumentSource;
  /** In pixels; the height follows. */
  width: number;
  /** SVG in page space, for the page's visible box and its total rotation. */
  overlay(view: Rect, rotation: number): ReactNode;
}

/** A page of the document as it looks now, with what a dialog is about to do to it drawn over it. */
export function DocumentPagePreview({ page, source, width, overlay }: DocumentPagePreviewProps) {
  const size = sizeIn(source, page);
  const scale = size ? width / displaySize(size, page.rotation).width : 1;
  const frame = usePageFrame({ page, source, scale });
  if (!size || !frame) return null;
  return (
    <SourcePage page={page} source={source} scale={scale}>
      <StillLayers page={page} source={source} scale={scale} />
      <svg className="preview-overlay" width={frame.width} height={frame.height} aria-hidden="true">
        <g transform={`matrix(${frame.toLayer.join(' ')})`}>{overlay(size.view, totalRotation(size, page.rotation))}</g>
      </svg>
    </SourcePage>
  );
}
