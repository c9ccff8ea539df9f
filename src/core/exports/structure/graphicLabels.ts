import { isInRect } from '../../geometry/geometry';
import type { DocxLine, DocxPage, DocxSegment } from '../pages/exportPage';
import { placeOfSegment } from '../pages/segments';

/** Longer texts, in letters, are no labels: whoever reads them wants to edit them. */
const LONGEST_LABEL = 60;

/**
 * A chart is a picture with its labels in it: these don't stand in the text as well, but describe the picture. What holds
 * longer texts is no chart, and its text stays text.
 */
export function takeLabels(page: DocxPage): DocxPage {
  const { graphics = [] } = page;
  let { lines, images } = page;
  for (const region of graphics) {
    const image = images.find(({ rect }) => rect.every((side, index) => side === region[index]));
    if (!image) continue;
    const isLabel = (line: DocxLine) => (segment: DocxSegment) => isInRect(placeOfSegment(line, segment), region);
    const labels = lines.flatMap(line => line.segments.filter(isLabel(line)).map(({ text }) => text));
    if (labels.some(text => text.length > LONGEST_LABEL)) {
      images = images.filter(other => other !== image);
      continue;
    }
    images = images.map(other => (other === image ? { ...image, text: labels.join(' ') } : other));
    lines = lines.flatMap(line => {
      const segments = line.segments.filter(segment => !isLabel(line)(segment));
      return segments.length ? [{ ...line, segments }] : [];
    });
  }
  return lines === page.lines && images === page.images ? page : { ...page, lines, images };
}
