import { parseDefaultAppearance } from '../../comments/file/defaultAppearance';
import { isName, isNumber } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { formatOperand } from '../../content/writeContent';
import { asBytes, asDict, dictAt, entryAt, inheritedAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { latin1, latin1Bytes } from '../../pdf/strings';
import type { StandardStyle } from '../../systemFonts/drawPiece';

/** How a field wants its answer to be written (ISO 32000-1, 12.7.3.3). */
export interface AnswerStyle {
  /** The name of its font in the form's resources; empty for none. */
  fontName: string;
  /** 0 for one that fits the field. */
  size: number;
  /** The operator that sets it. */
  color: string;
  /** What the font's name says of its look. */
  similar: StandardStyle;
}

/** As the file has it. `form` speaks for the fields that say nothing. */
export const writtenStyle = (widget: PDFDict, form: PDFDict | undefined) =>
  latin1(asBytes(inheritedAt(widget, 'DA') ?? objectAt(form, 'DA')) ?? new Uint8Array());

export function answerStyle(written: string): AnswerStyle {
  const operations = parseContent(latin1Bytes(written));
  const [name, size] = operations.findLast(({ op }) => op === 'Tf')?.args ?? [];
  const color = operations.findLast(({ op }) => ['g', 'rg', 'k'].includes(op));
  const usual: StandardStyle = { family: 'helvetica', bold: false, italic: false };
  return {
    fontName: isName(name) ? name.v : '',
    size: isNumber(size) && size > 0 ? size : 0,
    color: color ? `${color.args.map(formatOperand).join(' ')} ${color.op}` : '0 g',
    similar: { ...usual, ...parseDefaultAppearance(written).font },
  };
}

/** The fonts of a name in the form, the field's picture and the page: many forms don't list all of theirs. */
export function fontsNamed(name: string, widget: PDFDict, form: PDFDict | undefined) {
  const holders = [
    dictAt(form, 'DR'),
    asDict(inheritedAt(widget, 'DR')),
    dictAt(streamAt(dictAt(widget, 'AP'), 'N')?.dict, 'Resources'),
    asDict(inheritedAt(dictAt(widget, 'P') ?? widget, 'Resources')),
  ];
  return holders.flatMap(holder => {
    const fonts = dictAt(holder, 'Font');
    const dict = dictAt(fonts, name);
    return dict ? [{ entry: entryAt(fonts, name), dict }] : [];
  });
}
