import type { EditStyle } from '../textEdit';

interface PrintedSpacing {
  fontSize: number;
  /** From baseline to baseline. */
  lineSpacing: number;
}

/** From baseline to baseline of an edited paragraph. Larger letters take their lines apart, or these would overlap. */
export function editedSpacing({ fontSize, lineSpacing }: PrintedSpacing, { lineHeight, size = 0 }: EditStyle = {}) {
  const spacing = lineHeight ? lineHeight * fontSize : lineSpacing;
  return spacing * Math.max(1, size / fontSize);
}
