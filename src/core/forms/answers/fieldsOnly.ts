import { joinBytes } from '../../../shared/joinBytes';
import { isName, isNumber } from '../../content/operands';
import { parseContent } from '../../content/parseContent';
import { annotations, removeAnnotations } from '../../pdf/annotations';
import {
  asDict,
  asStream,
  deleteEntries,
  dictAt,
  entryAt,
  inheritedAt,
  nameAt,
  nameText,
  objectAt,
  setEntry,
} from '../../pdf/objects';
import { type PDFDict, type PDFDocument, PDFRawStream, type PDFRef, type PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { fieldType, isBox } from '../file/fieldType';

/**
 * Leaves nothing of a document but the answers in its fields, without frames and grounds, for a form that is there on
 * paper already. What shows an answer stays byte for byte.
 */
export function fieldsOnly(doc: PDFDocument) {
  /** Widgets may share their pictures. */
  const reduced = new Map<PDFStream, PDFRef>();
  function reduce(holder: PDFDict, key: string, rewrite: (data: Uint8Array) => Uint8Array | undefined) {
    const look = asStream(objectAt(holder, key));
    if (!look) return;
    let ref = reduced.get(look);
    if (!ref) {
      const read = readableBytes(look);
      const data = read && rewrite(read);
      if (!data) return;
      const dict = look.dict.clone();
      deleteEntries(dict, 'DecodeParms', 'Length');
      setEntry(dict, 'Filter', 'FlateDecode');
      ref = doc.context.register(PDFRawStream.of(dict, doc.context.flateStream(data).getContents()));
      reduced.set(look, ref);
    }
    setEntry(holder, key, ref);
  }

  for (const page of doc.getPages()) {
    deleteEntries(page.node, 'Contents');
    // Old pictures of answers may take their fonts from the page.
    setEntry(page.node, 'Resources', { Font: entryAt(asDict(inheritedAt(page.node, 'Resources')), 'Font') });
    removeAnnotations(page, ({ dict }) => nameAt(dict, 'Subtype') !== 'Widget');
    for (const { dict } of annotations(page)) {
      const looks = dictAt(dict, 'AP');
      const states = asDict(objectAt(looks, 'N'));
      if (looks && fieldType(dict) === 'text') reduce(looks, 'N', markedTexts);
      if (states && isBox(dict)) for (const key of states.keys()) reduce(states, nameText(key), withoutFrames);
    }
  }
}

/** What shows the answer (ISO 32000-1, 12.7.3.3). Nothing for a picture that doesn't mark it. */
function markedTexts(data: Uint8Array): Uint8Array | undefined {
  const blocks: Uint8Array[] = [];
  let [start, depth] = [0, 0];
  for (const operation of parseContent(data)) {
    const { op, args } = operation;
    if (op === 'BMC' || op === 'BDC') {
      const [tag] = args;
      if (depth === 0 && !(isName(tag) && tag.v === 'Tx')) continue;
      if (depth++ === 0) start = operation.start;
    }
    if (op === 'EMC' && depth > 0 && --depth === 0) blocks.push(data.subarray(start, operation.end), LINE_FEED);
  }
  return blocks.length ? joinBytes(blocks) : undefined;
}

const PAINTS = new Set(['S', 's', 'f', 'F', 'f*', 'F*', 'b', 'b*', 'B', 'B*', 'n']);

/** Without the rectangles that are painted at once. The sign of a box is a letter, or drawn in lines. */
function withoutFrames(data: Uint8Array): Uint8Array {
  const parts: Uint8Array[] = [];
  const operations = parseContent(data);
  let kept = 0;
  for (const [index, { op, args, start }] of operations.entries()) {
    const next = operations[index + 1];
    if (op !== 're' || args.filter(isNumber).length !== 4 || !next || !PAINTS.has(next.op)) continue;
    parts.push(data.subarray(kept, start));
    kept = next.end;
  }
  return joinBytes([...parts, data.subarray(kept)]);
}

const LINE_FEED = Uint8Array.of(10);
