import type { LiteralDict } from '../pdf/objects';
import type { PDFContext } from '../pdf/pdflib';
import { toUnicodeCMap } from './toUnicode';

export interface DrawnLetter {
  /** Of one byte. */
  code: number;
  name: string;
  /** In thousandths of the text size, as its shape is drawn. */
  width: number;
  text: string;
  /** Operators of a content. */
  shape: string;
}

const BOX = [0, -143, 1000, 820];

/** A font without a program: the file draws each letter by itself, in the colour of the text. */
export function drawnFont(context: PDFContext, letters: readonly DrawnLetter[], FontName: string): LiteralDict {
  const codes = letters.map(({ code }) => code);
  const [first, last] = [Math.min(...codes), Math.max(...codes)];
  const ofCode = new Map(letters.map(letter => [letter.code, letter]));
  const texts = Array.from({ length: last + 1 }, (_, code) => ofCode.get(code)?.text ?? '');
  const draw = ({ width, shape }: DrawnLetter) =>
    context.register(context.flateStream([width, 0, ...BOX, 'd1', shape].join(' ')));
  return {
    Type: 'Font',
    Subtype: 'Type3',
    FontBBox: BOX,
    FontMatrix: [0.001, 0, 0, 0.001, 0, 0],
    FirstChar: first,
    LastChar: last,
    Widths: Array.from({ length: last - first + 1 }, (_, index) => ofCode.get(first + index)?.width ?? 0),
    Encoding: { Type: 'Encoding', Differences: letters.flatMap(({ code, name }) => [code, name]) },
    CharProcs: Object.fromEntries(letters.map(letter => [letter.name, draw(letter)])),
    Resources: {},
    FontDescriptor: context.register(context.obj({ Type: 'FontDescriptor', FontName, Flags: 4, ItalicAngle: 0 })),
    ToUnicode: context.register(context.flateStream(toUnicodeCMap(texts))),
  };
}
