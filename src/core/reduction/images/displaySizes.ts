import { type ContentOp, isName } from '../../content/operands';
import { pageContentBytes } from '../../content/pageContent';
import { PaintWalk, PLAIN_PAINT } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { innerSpace } from '../../content/spaces';
import type { Matrix, Size } from '../../geometry/geometry';
import { dictsIn, reachableRefs, refsFrom } from '../../pdf/cleanup';
import { asDict, dictAt, entryAt, inheritedAt, nameAt, numberAt, streamAt } from '../../pdf/objects';
import { type PDFDict, type PDFDocument, type PDFObject, PDFRef, type PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';

const DEEPEST_FORM = 6;
/** Forms that draw each other a thousand times draw a billion images. */
const MOST_OPERATIONS = 20_000_000;
const MEASURED = ['q', 'Q', 'cm', 'Do'];

/**
 * The largest width and height at which pages draw each image, in points. Missing are those that may be drawn in other
 * ways as well, which nobody has measured: by patterns, comments, masks and letters.
 */
export function imageDisplaySizes(doc: PDFDocument): Map<PDFRef, Size> {
  const sizes = new Map<PDFRef, Size>();
  const unmeasured: PDFObject[] = [];
  const forms = new Map<PDFStream, ContentOp[]>();
  let operations = 0;

  function walk(ops: readonly ContentOp[], names: PDFDict, base: Matrix, path: readonly PDFStream[]) {
    const walk = new PaintWalk(ops, undefined, { ...PLAIN_PAINT, space: base });
    for (const [index, { op, args }] of ops.entries()) {
      const name = args.at(-1);
      operations++;
      walk.take(index);
      if (op === 'Do' && isName(name)) draw(name.v, names, walk.paint.space, path);
    }
  }

  function draw(name: string, names: PDFDict, space: Matrix, path: readonly PDFStream[]) {
    const drawn = streamAt(names, name);
    const ref = entryAt(names, name);
    if (!drawn || path.includes(drawn)) return;
    if (nameAt(drawn.dict, 'Subtype') === 'Image') {
      if (ref instanceof PDFRef) enter(ref, space);
      return;
    }
    const inner = dictAt(drawn.dict, 'Resources') ? dictAt(dictAt(drawn.dict, 'Resources'), 'XObject') : names;
    if (!inner) return;
    if (path.length === DEEPEST_FORM || operations > MOST_OPERATIONS) return void unmeasured.push(inner);
    const ops = forms.get(drawn) ?? measuredIn(readableBytes(drawn) ?? new Uint8Array());
    forms.set(drawn, ops);
    walk(ops, inner, innerSpace(drawn.dict, space), [...path, drawn]);
  }

  function enter(ref: PDFRef, [a, b, c, d]: Matrix) {
    const known = sizes.get(ref);
    sizes.set(ref, {
      width: Math.max(Math.hypot(a, b), known?.width ?? 0),
      height: Math.max(Math.hypot(c, d), known?.height ?? 0),
    });
  }

  for (const page of doc.getPages()) {
    const names = dictAt(asDict(inheritedAt(page.node, 'Resources')), 'XObject');
    if (!names) continue;
    const unit = numberAt(page.node, 'UserUnit') ?? 1;
    const content = pageContentBytes(page, undefined, () => unmeasured.push(names));
    walk(measuredIn(content), names, [unit, 0, 0, unit, 0, 0], []);
  }
  if (sizes.size)
    for (const ref of refsFrom(doc.context, [...unmeasured, ...otherDrawings(doc)], isPage)) sizes.delete(ref);
  return sizes;
}

const measuredIn = (content: Uint8Array) => parseContent(content).filter(({ op }) => MEASURED.includes(op));

/** Entries that lead to all that draws something besides pages and their forms. */
const otherDrawings = (doc: PDFDocument) =>
  dictsIn([...reachableRefs(doc)].flatMap(ref => doc.context.lookup(ref) ?? [])).flatMap(dict =>
    numberAt(dict, 'PatternType') || nameAt(dict, 'Subtype') === 'Type3'
      ? dict
      : ['AP', 'MK', 'SMask'].flatMap(key => entryAt(dict, key) ?? []),
  );

const isPage = (object: PDFObject) => nameAt(asDict(object), 'Type') === 'Page';
