import { type LiteralDict, setEntries } from '../../pdf/objects';
import type { PDFDict, PDFRef } from '../../pdf/pdflib';
import type { FieldFrame } from './fieldFrame';

/** One picture of a widget: its background, its border, and the operators that show its answer. */
export function writeLook(
  { context }: PDFDict,
  frame: FieldFrame,
  content: readonly string[],
  Resources: PDFRef | LiteralDict = {},
): PDFRef {
  const answer = content.length ? ['q', ...content, 'Q'] : [];
  const stream = context.stream([...frame.drawn, '/Tx BMC', ...answer, 'EMC'].join('\n'));
  const BBox = [0, 0, frame.width, frame.height];
  setEntries(stream.dict, { Type: 'XObject', Subtype: 'Form', BBox, Matrix: frame.matrix, Resources });
  return context.register(stream);
}
