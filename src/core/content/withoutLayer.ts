import { asStream, itemsAt, setEntry } from '../pdf/objects';
import type { PDFPage } from '../pdf/pdflib';
import { isLayerStream } from './pageContent';

/**
 * Changes the page's own content while what the editor has drawn around it is set aside: the ranks of its operations are
 * those that it has without that.
 */
export async function withoutLayer<Result>({ doc, node }: PDFPage, change: () => Promise<Result>): Promise<Result> {
  const entries = itemsAt(node, 'Contents');
  const isOwn = entries.map(entry => {
    const stream = asStream(doc.context.lookup(entry));
    return !stream || !isLayerStream(stream);
  });
  const [start, end] = [isOwn.indexOf(true), isOwn.lastIndexOf(true) + 1];
  if (start < 0 || (start === 0 && end === entries.length)) return change();
  setEntry(node, 'Contents', entries.slice(start, end));
  const result = await change();
  setEntry(node, 'Contents', [...entries.slice(0, start), ...itemsAt(node, 'Contents'), ...entries.slice(end)]);
  return result;
}
