import { SHOWING } from '../content/operators';
import { PAINTING } from '../content/paths';
import { withoutLayer } from '../content/withoutLayer';
import type { PDFPage } from '../pdf/pdflib';
import { latin1 } from '../pdf/strings';
import { setPageContent } from '../text/rewriting/rewriteContent';
import { spliceContent } from '../text/rewriting/spliceContent';
import { scan } from './scan';

export interface ObjectsAlone {
  keys: readonly string[];
  /** Also without what the page does to them: no clip cuts them, and nothing lets them fade. */
  areBare?: boolean;
}

/** Of its own content, the page goes on drawing only these objects, which keep their keys. */
export const leaveObjects = (page: PDFPage, { keys, areBare = false }: ObjectsAlone): Promise<void> =>
  withoutLayer(page, async () => {
    const { content, objects, depth } = scan(page);
    const left = new Set(objects.flatMap(({ key, op }) => (keys.includes(key) ? op : [])));
    const replacements = new Map<number, string>();
    for (const [index, { op, start, end }] of content.ops.entries()) {
      if (left.has(index)) continue;
      if (PAINTING.has(op)) replacements.set(index, 'n');
      // Without it, others of its name would get other keys.
      else if (op === 'Do' || op === 'BI')
        replacements.set(index, `q 0 0 0 0 re W n ${latin1(content.data.subarray(start, end))}\nQ`);
      else if (op === 'sh' || SHOWING.has(op) || (areBare && (op === 'gs' || op === 'W' || op === 'W*')))
        replacements.set(index, '');
    }
    await setPageContent(page, spliceContent(content, replacements).data, depth);
  });
