import { isName } from '../content/operands';
import { parseContent } from '../content/parseContent';
import { dictAt, entryAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import { numbersAround } from '../redaction/silenceMarks';
import { spliceContent } from '../text/rewriting/spliceContent';
import { withoutSpokenTexts } from '../text/rewriting/spokenTexts';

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
  const drawn = new Set(
    ops.flatMap(({ op, args: [name] }, index) =>
      op === 'Do' && isName(name) && hasLost(entryAt(drawings, name.v)) ? index : [],
    ),
  );
  if (drawn.size === 0) return undefined;
  const content = { id: '', data, ops, opText: new Map(), path: [], ...(resources && { resources }) };
  const marks = withoutSpokenTexts(content, drawn);
  return { lost: numbersAround(content, drawn), ...(marks.size > 0 && { data: spliceContent(content, marks).data }) };
}
