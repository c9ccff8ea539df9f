import { isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { dictAt, entryAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import { type Marks, openMark } from '../text/markedContent';
import { spliceContent } from '../text/spliceContent';
import { withoutSpokenTexts } from '../text/spokenTexts';

export interface SilencedContent {
  /** Absent when its marks say nothing. */
  data?: Uint8Array<ArrayBuffer>;
  /** The numbers of the tagged content around these drawings. */
  lost: ReadonlySet<number>;
}

/**
 * Takes out of content what its marks say of drawings that have lost something: it may repeat what is gone. Nothing when
 * it draws none of them.
 */
export function silenceDrawn(
  read: () => Uint8Array,
  resources: PDFDict | undefined,
  hasLost: (drawing: PDFObject | undefined) => boolean,
): SilencedContent | undefined {
  const drawings = dictAt(resources, 'XObject');
  if (!drawings?.values().some(hasLost)) return undefined;
  const data = read();
  const ops = parseContent(data);
  const drawn = new Set<number>();
  const lost = new Set<number>();
  let tags: Marks = {};
  for (const [index, { op, args }] of ops.entries()) {
    if (op === 'BMC' || op === 'BDC') tags = openMark(tags, args[1], resources);
    else if (op === 'EMC') tags = tags.outer ?? {};
    else if (op === 'Do' && isName(args[0]) && hasLost(entryAt(drawings, args[0].v))) {
      drawn.add(index);
      for (let tag: Marks | undefined = tags; tag; tag = tag.outer) if (tag.mcid !== undefined) lost.add(tag.mcid);
    }
  }
  if (drawn.size === 0) return undefined;
  const content = { id: '', data, ops, opText: new Map(), path: [], ...(resources && { resources }) };
  const marks = withoutSpokenTexts(content, drawn);
  return { lost, ...(marks.size > 0 && { data: spliceContent(content, marks).data }) };
}
