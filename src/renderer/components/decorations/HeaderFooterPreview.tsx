import { useMemo } from 'react';
import { bandStyle, placeBands } from '../../../core/decorations/placeDecorations';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Rect } from '../../../core/geometry/geometry';
import { useFaces } from '../kit/pageLayers/TextRunSvg';
import { LineSvg } from './LineSvg';

interface HeaderFooterPreviewProps {
  extras: Pick<DocumentExtras, 'headerFooter' | 'info'>;
  /** The visible box of the page, and its total rotation. */
  view: Rect;
  rotation: number;
  /** From 1. Whether it lies in the range of the settings is for the caller to say. */
  page: number;
  pages: number;
  title: string;
  /** What {created} stands for; nothing without it. */
  created?: Date;
}

/** The header and footer of a page, as its file will show them: SVG in page space. */
export function HeaderFooterPreview({ extras, ...place }: HeaderFooterPreviewProps) {
  const { headerFooter, info } = extras;
  const { view, rotation, page, pages, title, created } = place;
  const { author, subject } = info;
  const style = useMemo(() => headerFooter && bandStyle(headerFooter), [headerFooter]);
  const faces = useFaces(style);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the widths are those of the faces that are loaded
  const bands = useMemo(() => {
    const context = { page, pages, title, author, subject, date: new Date(), ...(created && { created }) };
    return headerFooter && placeBands(headerFooter, view, rotation, context);
  }, [headerFooter, author, subject, view, rotation, page, pages, title, created, faces]);
  if (!bands?.lines.length) return null;
  return (
    <g transform={`matrix(${bands.matrix})`} pointerEvents="none">
      {bands.lines.map(line => (
        <LineSvg key={`${line.x} ${line.y}`} {...line} />
      ))}
    </g>
  );
}
