// Added text that is to be text of its page, as if the page had always had it.
import { fillColor, place } from '../../content/writeContent';
import { applyMatrix } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import type { Pen, PenFont } from '../../text/edits/letters/pen';
import { endsOf } from '../../text/edits/writing/contentPlaces';
import { type WrittenMark, writeMarks } from '../../text/edits/writing/writeMarks';
import { scriptRise } from '../../textStyle/textStyle';
import type { AddedText } from '../addedObject';
import { type PlacedRun, placeText } from '../placeText';
import { loadFaces } from '../textRuns';
import { type DrawingTools, drawStroke, fontsReady, outlineOf, partsOf, scaleOf } from './drawObject';
import type { LayerForm } from './layerForm';

/** Of the size of a letter: a gap that is smaller is no space. */
const LEAST_SPACE = 0.1;

/** The baseline of its line. */
const lineOf = ({ y, style }: PlacedRun) => y + scriptRise(style);

/** The page's resources have a name for each font already. */
const NAMES = { nameOf: (font: PenFont) => ('key' in font ? font.key : ''), encode: () => '' };

/**
 * Each line is in one piece, with its spaces, so that it is read and corrected as what other programs write. Gives the
 * operations, and where the letters begin and end.
 */
export async function writeText({ fonts }: LayerForm, text: AddedText, tools: DrawingTools) {
  await loadFaces(text.style, text.spans);
  const { matrix, height } = localFrame(text.rect, text.rotation);
  const { runs, strokes } = placeText(text);
  await fontsReady(runs, tools);
  const [a, b, c, d] = matrix;

  function marksOf(run: PlacedRun): WrittenMark[] {
    const { x, y, size, style } = run;
    const { charSpacing: tc = 0 } = style;
    const parts = partsOf(run, tools);
    const tz = scaleOf(run, parts);
    const outline = outlineOf(run);
    let along = x;
    return parts.map(({ font, text, width }) => {
      const pen: Pen = {
        ...{
          font: { key: fonts.nameOf(font) },
          size,
          tc,
          tz,
          ts: 0,
          tr: outline?.tr ?? 0,
          fill: fillColor(style.color),
        },
        ...{ linear: [a, b, c, d], sx: 1, th: tz / 100, ...(outline && { outline }) },
      };
      const at = applyMatrix(matrix, [along, height - y]);
      const advance = ((width * size + tc * [...text].length) * tz) / 100;
      along += advance;
      return { at, u: [a, b], pen, shown: font.encodeText(text).asBytes(), advance };
    });
  }

  const marks = runs.flatMap((run, at) => {
    const next = runs[at + 1];
    const end = run.x + run.width;
    const isApart = !!next && Math.abs(lineOf(next) - lineOf(run)) < 0.01 && next.x > end + LEAST_SPACE * run.size;
    // Who hears the text has no lines.
    const endsLine =
      !!next && next.x < run.x + run.width && next.y > run.y + 0.5 * run.size && !/[-\s]$/.test(run.text);
    // The raised number of a footnote is smaller than the space after it.
    const spaced = isApart && scriptRise(run.style) ? next : run;
    return [...marksOf(run), ...(isApart || endsLine ? marksOf({ ...spaced, text: ' ', x: end }) : [])];
  });
  const lines = strokes.flatMap(stroke => drawStroke(stroke, height));
  return {
    content: [writeMarks(marks, NAMES), ...(lines.length ? [place(matrix), ...lines] : [])].join('\n'),
    ends: endsOf(marks),
  };
}
