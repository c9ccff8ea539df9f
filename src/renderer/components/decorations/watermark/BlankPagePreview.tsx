import type { ReactNode } from 'react';
import type { Rect } from '../../../../core/geometry/geometry';

/** A4, in points. */
const VIEW: Rect = [0, 0, 595, 842];

interface BlankPagePreviewProps {
  /** In pixels; the height follows. */
  width: number;
  /** SVG in page space. */
  overlay(view: Rect, rotation: number): ReactNode;
}

/** What a dialog is about to draw on pages, while there is no document. */
export const BlankPagePreview = ({ width, overlay }: BlankPagePreviewProps) => (
  <svg
    className="blank-page"
    width={width}
    height={(width * VIEW[3]) / VIEW[2]}
    viewBox={`0 0 ${VIEW[2]} ${VIEW[3]}`}
    aria-hidden="true"
  >
    <rect width={VIEW[2]} height={VIEW[3]} />
    <g transform={`matrix(1 0 0 -1 0 ${VIEW[3]})`}>{overlay(VIEW, 0)}</g>
  </svg>
);
