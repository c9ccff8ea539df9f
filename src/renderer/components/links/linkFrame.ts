import type { CSSProperties } from 'react';
import { hexOf } from '../../../core/geometry/color';
import type { LinkStyle } from '../../../core/links/newLink';

/** The border that a link has in the file; nothing for one that shows none. Its width is the same at every zoom. */
export function linkFrame(style: Pick<LinkStyle, 'visible' | 'width' | 'dash' | 'color'> | undefined): CSSProperties {
  if (!style?.visible) return {};
  const { width, dash, color } = style;
  const line = `${width}px ${dash === 'dashed' ? 'dashed' : 'solid'} ${hexOf(color)}`;
  return dash === 'underline'
    ? { border: 'none', borderBottom: line, borderRadius: 0 }
    : { border: line, borderRadius: 0 };
}
