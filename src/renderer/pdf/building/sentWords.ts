// Recognised words are nearly all of what a long scan's records hold. Sent to a worker at once, they would hold up the page.
import type { PageRef } from '../../../core/document/pageRef';
import type { OcrWord } from '../../../core/text/ocrWord';
import { nextTask } from '../workers/nextTask';
import type { BuildOrder } from './buildMessages';

const LONGEST_WORK_MS = 8;

function withPages<Order extends BuildOrder>(order: Order, change: (page: PageRef) => PageRef): Order {
  if (order.type === 'build' || order.type === 'ask') return { ...order, pages: order.pages.map(change) };
  if (order.type === 'file' && order.read)
    return { ...order, read: { ...order.read, pages: order.read.pages.map(change) } };
  if (order.type !== 'parts') return order;
  return { ...order, parts: order.parts.map(part => ({ ...part, pages: part.pages.map(change) })) };
}

/** Gives what is left of the order once the words have been sent. */
export async function sendWords(
  order: BuildOrder,
  send: (pageId: string, words: readonly OcrWord[]) => void,
  signal: AbortSignal,
) {
  const words = new Map<string, readonly OcrWord[]>();
  const rest = withPages(order, page => {
    if (page.ocrWords.length === 0) return page;
    words.set(page.id, page.ocrWords);
    return { ...page, ocrWords: [] };
  });
  let pausedAt = performance.now();
  for (const [pageId, ofPage] of words) {
    if (performance.now() - pausedAt > LONGEST_WORK_MS) {
      await nextTask();
      pausedAt = performance.now();
    }
    if (signal.aborted) break;
    send(pageId, ofPage);
  }
  return rest;
}

/** The order as it was. */
export const withWords = <Order extends BuildOrder>(order: Order, words: ReadonlyMap<string, readonly OcrWord[]>) =>
  withPages(order, page => ({ ...page, ocrWords: words.get(page.id) ?? page.ocrWords }));
