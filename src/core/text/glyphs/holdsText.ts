import { type ContentOp, isName } from '../../content/operands';
import { SHOWING } from '../../content/operators';
import { parseContent } from '../../content/parseContent';
import { dictAt, nameAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';

export const showsText = ({ op }: Pick<ContentOp, 'op'>) => SHOWING.has(op);

/** The stream that an operator draws by this name: a form, the cell of a pattern or the group of a soft mask. */
export function drawnStream(op: string, name: string, resources: PDFDict | undefined): PDFStream | undefined {
  if (op === 'scn' || op === 'SCN') return streamAt(dictAt(resources, 'Pattern'), name);
  if (op === 'gs') return streamAt(dictAt(dictAt(dictAt(resources, 'ExtGState'), name), 'SMask'), 'G');
  const object = op === 'Do' ? streamAt(dictAt(resources, 'XObject'), name) : undefined;
  return nameAt(object?.dict, 'Subtype') === 'Form' ? object : undefined;
}

/**
 * Makes a test for the streams that are drawn but not read: whether one of them, or what it draws in turn, may show
 * text. Each stream is looked at once, so the test tells of each text once.
 */
export function createTextDetector() {
  const seen = new Set<PDFStream>();

  return function holdsNewText(first: PDFStream, callerResources: PDFDict | undefined): boolean {
    const waiting = [{ stream: first, inherited: callerResources }];
    for (const { stream, inherited } of waiting) {
      if (seen.has(stream)) continue;
      seen.add(stream);
      const data = readableBytes(stream);
      if (!data) return true;
      const resources = dictAt(stream.dict, 'Resources') ?? inherited;
      for (const { op, args } of parseContent(data)) {
        if (SHOWING.has(op)) return true;
        const name = args.at(-1);
        const drawn = isName(name) && drawnStream(op, name.v, resources);
        if (drawn) waiting.push({ stream: drawn, inherited: resources });
      }
    }
    return false;
  };
}
