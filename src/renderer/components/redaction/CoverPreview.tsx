/*
 * Shows the cover of the one zone or mark pointed at, over the page. What is pointed at gives
 * rectangles, a look and a text; the document's own style fills in behind the look. Each rectangle
 * then becomes a Cover in page space, which the toLayer matrix brings onto the layer.
 */
import type { DocumentExtras } from '../../../core/document/extras';
import { zoneStyle, zoneText } from '../../../core/redaction/coverStyle';
import { redactionStyleOf } from '../../state/redaction/redactionStyle';
import type { PageFrame } from '../kit/pageLayers/pageFrame';
import { Cover } from './Cover';
import type { Pointed } from './ZoneButtons';

interface CoverPreviewProps extends PageFrame {
  extras: DocumentExtras;
  of: Pointed;
}

/** A zone as the file will show it. */
export default function CoverPreview({ extras, of, ...frame }: CoverPreviewProps) {
  const { redactions, redactionTexts, redactionLooks, redactionComments, foreignRedactions } = frame.page;
  const mark = 'mark' in of ? foreignRedactions?.[of.mark] : undefined;
  // A zone that has an entry in redactionComments gets no cover, and neither does a place no
  // longer in the list.
  const rect = 'zone' in of && !redactionComments?.[of.zone] ? redactions[of.zone] : undefined;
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
