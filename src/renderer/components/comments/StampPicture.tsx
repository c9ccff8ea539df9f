/*
 * Draws a stamp in its upright frame, either as its image stretched to the frame or as a border
 * with the label lines and an optional sublabel.
 */
import { CSS_FAMILY } from '../../../core/addedObjects/cssFamily';
import type { Stamp } from '../../../core/comments/annotation';
import { stampLayout } from '../../../core/comments/stamps';
import { binaryUrl } from '../kit/binaryUrl';
import { uprightFrame } from './uprightFrame';

export function StampPicture({ stamp }: { stamp: Stamp }) {
  const { transform, width, height } = uprightFrame(stamp);
  const { image, label, sublabel } = stamp;
  if (image) {
    const href = binaryUrl(image.binary, image.format === 'png' ? 'image/png' : 'image/jpeg');
    return <image transform={transform} href={href} width={width} height={height} preserveAspectRatio="none" />;
  }
  // The layout's y is turned over, since y grows downwards in SVG: 12 in a stamp 50 high is drawn
  // at 38. The border is inset by 1.5 and its stroke reaches out 1.25, so 0.25 stays free and
  // nothing of it passes the frame.
  const lines = stampLayout(label, sublabel, width, height);
  return (
    <g transform={transform} className="comment-text" fontFamily={CSS_FAMILY.helvetica} fill="currentColor">
      <rect
        x={1.5}
        y={1.5}
        width={width - 3}
        height={height - 3}
        rx={6}
        fill="none"
        stroke="currentColor"
        strokeWidth={2.5}
      />
      {lines.label.map(({ text, x, y, size }) => (
        <text key={y} x={x} y={height - y} fontSize={size} fontWeight={700}>
          {text}
        </text>
      ))}
      {lines.sublabel && (
        <text x={lines.sublabel.x} y={height - lines.sublabel.y} fontSize={lines.sublabel.size}>
          {lines.sublabel.text}
        </text>
      )}
    </g>
  );
}
