import { dictAt, ensureDict, setEntry } from '../pdf/objects';
import type { PDFDocument, PDFPage } from '../pdf/pdflib';

/** The name under which a page finds this opacity. Its resources must be its own by now. */
export function opacityState(out: PDFDocument, { node }: PDFPage, opacity: number): string {
  const percent = Math.round(Math.min(Math.max(opacity, 0), 1) * 100);
  const name = `GSedit${percent}`;
  const states = ensureDict(ensureDict(node, 'Resources'), 'ExtGState');
  const alpha = percent / 100;
  if (!dictAt(states, name)) setEntry(states, name, out.context.obj({ Type: 'ExtGState', ca: alpha, CA: alpha }));
  return name;
}
