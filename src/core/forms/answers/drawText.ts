import { boxPath, operator } from '../../content/writeContent';
import { breakLines } from '../../pdfFonts/breakLines';
import type { FieldFacts } from '../formWidget';
import type { AnswerPen } from './answerPen';
import type { FieldFrame } from './fieldFrame';
import { firstCell, fittingSize, heightOf, LARGEST, SMALLEST, widthOf } from './textFit';

interface PlacedLine {
  text: string;
  /** Where its baseline begins. */
  x: number;
  y: number;
}

type TextLook = Pick<FieldFacts, 'align'> & Partial<Pick<FieldFacts, 'multiline' | 'comb' | 'maxLen'>>;

/** Operators that write a text into its field, cut at the border. */
export function drawText(text: string, look: TextLook, frame: FieldFrame, pen: AnswerPen): string[] {
  const { size, lines } = placeText(text, look, frame, pen);
  let [x, y] = [0, 0];
  return [
    ...[boxPath(frame.clip), 'W n', 'BT', pen.color],
    ...lines.flatMap(line => {
      const move = operator('Td', line.x - x, line.y - y);
      [x, y] = [line.x, line.y];
      return [move, ...pen.show(line.text, size)];
    }),
    'ET',
  ];
}

function placeText(text: string, look: TextLook, frame: FieldFrame, pen: AnswerPen) {
  if (look.multiline) return placeLines(text, look, frame, pen);
  const line = text.replaceAll('\n', ' ');
  return look.comb && look.maxLen
    ? placeInCells(line, look.maxLen, look, frame, pen)
    : placeLine(line, look, frame, pen);
}

/** Capitals stand in the middle; if they are too high for that, all stands on the lower edge. */
function baseline({ height, inside }: FieldFrame, { heights }: AnswerPen, size: number) {
  const capital = heights.capital * size;
  return capital > heightOf(inside) ? inside[1] + heights.descent * size : (height - capital) / 2;
}

/** A text that is too long begins at the left edge, whatever its alignment. */
function startOf(align: TextLook['align'], { room }: FieldFrame, width: number) {
  const free = Math.max(widthOf(room) - width, 0);
  return room[0] + (align === 'center' ? free / 2 : align === 'right' ? free : 0);
}

function placeLine(text: string, { align }: TextLook, frame: FieldFrame, pen: AnswerPen) {
  const width = pen.widthOf(text);
  const size = pen.size || fittingSize(text, frame, pen.heights, width);
  return { size, lines: [{ text, x: startOf(align, frame, width * size), y: baseline(frame, pen, size) }] };
}

/** Each character stands in the middle of its cell. */
function placeInCells(typed: string, maxLen: number, { align }: TextLook, frame: FieldFrame, pen: AnswerPen) {
  const text = typed.normalize('NFC');
  const cell = frame.width / maxLen;
  const size = pen.size || fittingSize(text, frame, pen.heights, 0);
  const first = firstCell(text, { align, maxLen });
  const y = baseline(frame, pen, size);
  const lines = Array.from(text, (text, index): PlacedLine => {
    return { text, x: (first + index + 0.5) * cell - (pen.widthOf(text) * size) / 2, y };
  });
  return { size, lines };
}

function placeLines(text: string, { align }: TextLook, frame: FieldFrame, pen: AnswerPen) {
  const { room } = frame;
  const linesAt = (size: number) => breakLines(text, widthOf(room) / size, pen.widthOf);
  let size = pen.size || LARGEST;
  let lines = linesAt(size);
  while (!pen.size && size > SMALLEST && lines.length * pen.heights.line * size > heightOf(room))
    lines = linesAt(--size);
  return {
    size,
    lines: lines.map((line, index): PlacedLine => {
      const x = startOf(align, frame, pen.widthOf(line) * size);
      return { text: line, x, y: room[3] - (index + 1) * pen.heights.line * size };
    }),
  };
}
