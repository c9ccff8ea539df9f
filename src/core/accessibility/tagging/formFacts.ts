import { type ContentOp, isName, isString } from '../../content/operands';
import { pageContentBytes } from '../../content/pageContent';
import { parseContent } from '../../content/parseContent';
import { asDict, asRef, asStream, dictAt, entriesOf, entryAt, inheritedAt, nameAt, streamAt } from '../../pdf/objects';
import type { PDFDict, PDFPage, PDFRef, PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { showsText } from '../../text/glyphs/holdsText';
import { markThatStays } from './marks';

/** How deep forms in each other are looked into. */
const MAX_DEPTH = 4;

const isForm = (stream: PDFStream | undefined) => !!stream && nameAt(stream.dict, 'Subtype') !== 'Image';

/** What has to be known of the forms of a document before its content is marked. */
export type FormFacts = ReturnType<typeof formFacts>;

export function formFacts(pages: readonly PDFPage[]) {
  const uses = countFormUses(pages);
  const known = new Map<PDFStream, FormContents>();

  /** Whether it shows text and images that are no artifacts. A form without resources has those of its caller. */
  function contents(form: PDFStream, resources: PDFDict | undefined, depth = 0): FormContents {
    const before = known.get(form);
    if (before) return before;
    const found = { text: false, image: false };
    known.set(form, found);
    const data = depth > MAX_DEPTH ? undefined : readableBytes(form);
    const own = dictAt(form.dict, 'Resources') ?? resources;
    const marks: boolean[] = [];
    for (const operation of data ? parseContent(data) : []) {
      const { op, args } = operation;
      const [name] = args;
      if (op === 'BMC' || op === 'BDC') marks.push(markThatStays(operation, own) === 'artifact');
      if (op === 'EMC') marks.pop();
      if (marks.includes(true)) continue;
      const drawn = op === 'Do' && isName(name) ? streamAt(dictAt(own, 'XObject'), name.v) : undefined;
      const inner = drawn && isForm(drawn) ? contents(drawn, own, depth + 1) : undefined;
      found.text ||= (showsText(operation) && !isOnlySpaces(operation)) || !!inner?.text;
      found.image ||= op === 'BI' || (!!drawn && !inner) || !!inner?.image;
      if (found.text && found.image) break;
    }
    return found;
  }

  return { isDrawnOnce: (form: PDFRef) => uses.get(form) === 1, contents };
}

/** The header that some programs put on each page, though there is nothing in it. */
const isOnlySpaces = ({ args }: ContentOp) =>
  args.flat().every(item => !isString(item) || item.v.every(byte => byte === 0x20));

interface FormContents {
  text: boolean;
  image: boolean;
}

/** How often each form is drawn. Pages without forms needn't be read for that. */
export function countFormUses(pages: readonly PDFPage[]): Map<PDFRef, number> {
  const uses = new Map<PDFRef, number>();
  const waiting: { data: Uint8Array | undefined; resources: PDFDict | undefined; depth: number }[] = [];
  function count({ data, resources, depth }: (typeof waiting)[number]) {
    const names = dictAt(resources, 'XObject');
    if (!data || !entriesOf(names).some(([, drawn]) => isForm(asStream(drawn)))) return;
    for (const { op, args } of parseContent(data)) {
      const [name] = args;
      if (op !== 'Do' || !isName(name)) continue;
      const [ref, form] = [asRef(entryAt(names, name.v)), streamAt(names, name.v)];
      if (!ref || !form || !isForm(form)) continue;
      const before = uses.get(ref) ?? 0;
      uses.set(ref, before + 1);
      if (before === 0 && depth < MAX_DEPTH)
        waiting.push({
          data: readableBytes(form),
          resources: dictAt(form.dict, 'Resources') ?? resources,
          depth: depth + 1,
        });
    }
  }
  for (const page of pages) {
    const resources = asDict(inheritedAt(page.node, 'Resources'));
    const hasForms = entriesOf(dictAt(resources, 'XObject')).some(([, drawn]) => isForm(asStream(drawn)));
    if (hasForms) waiting.push({ data: pageContentBytes(page, undefined, () => {}), resources, depth: 0 });
    for (let next = waiting.pop(); next; next = waiting.pop()) count(next);
  }
  return uses;
}
