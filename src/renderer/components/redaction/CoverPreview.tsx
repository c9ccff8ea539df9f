import { hexOf } from '../../../core/document/color';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Rect } from '../../../core/document/geometry';
import { localFrame } from '../../../core/document/viewGeometry';
import { CSS_FAMILY } from '../../../core/objects/cssFamily';
import { coverFont, coverLayout, zoneStyle, zoneText } from '../../../core/redaction/covers';
import type { RedactionStyle } from '../../../core/redaction/zones';
import { redactionStyleOf } from '../../state/redactionStyle';
import type { PageFrame } from '../comments/pageFrame';
import type { Pointed } from './ZoneButtons';

interface CoverPreviewProps extends PageFrame {
  extras: DocumentExtras;
  of: Pointed;
}

/** A zone as the file will show it. */
export default function CoverPreview({ extras, of, ...frame }: CoverPreviewProps) {
  const { redactions, redactionTexts, redactionLooks, foreignRedactions } = frame.page;
  const mark = 'mark' in of ? foreignRedactions?.[of.mark] : undefined;
  const rect = 'zone' in of ? redactions[of.zone] : undefined;
  const rects = mark?.rects ?? (rect ? [rect] : []);
  const [look, text] = 'zone' in of ? [redactionLooks?.[of.zone], redactionTexts?.[of.zone]] : [mark?.look, mark?.text];
  const style = zoneStyle(redactionStyleOf(extras), look);
  return (
    <svg className="redaction-covers" width={frame.width} height={frame.height} aria-hidden="true">
      <g transform={`matrix(${frame.toLayer})`}>
        {rects.map(rect => (
          <Cover key={String(rect)} rect={rect} text={zoneText(style, text)} style={style} rotation={frame.rotation} />
        ))}
      </g>
    </svg>
  );
}

interface CoverProps {
  rect: Rect;
  text: string;
  style: RedactionStyle;
  rotation: number;
}

function Cover({ rect, text, style, rotation }: CoverProps) {
  const { matrix, width, height } = localFrame(rect, rotation);
  const { size, lines } = coverLayout([0, 0, width, height], text, style);
  const { family, bold, italic } = coverFont(style);
  return (
    <g transform={`matrix(${matrix})`}>
      <rect width={width} height={height} fill={hexOf(style.fill)} />
      <g
        fill={hexOf(style.textColor)}
        fontFamily={CSS_FAMILY[family]}
        fontSize={size}
        fontWeight={bold ? 700 : undefined}
        fontStyle={italic ? 'italic' : undefined}
      >
        {lines.flatMap(({ y, pieces }) =>
          pieces.map(({ text, x, width, foreign }) => (
            <text
              key={`${x} ${y}`}
              transform={`matrix(1,0,0,-1,${x},${y})`}
              // The screen has these letters in a font of its own.
              {...(foreign && { textLength: width, lengthAdjust: 'spacingAndGlyphs' })}
            >
              {text}
            </text>
          )),
        )}
      </g>
    </g>
  );
}
