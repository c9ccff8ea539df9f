import { joinBytes } from '../../shared/joinBytes';
import { formatNumber, hexString } from '../content/writeContent';
import type { PDFPage } from '../pdf/pdflib';
import type { PageText, ShownItem, ShowRecord } from './pageText';
import { type Replacements, replaceOperation, rewriteContent } from './rewriteContent';

/** Notes what takes the place of the operations that show these letters, so that all others stay where they are. */
export function removeLetters(text: PageText, goes: ReadonlySet<ShownItem>, replacements: Replacements) {
  for (const content of text.streams.values()) {
    for (const [index, record] of content.opText) {
      if (!record.items.some(item => typeof item !== 'number' && goes.has(item))) continue;
      const { op, args } = content.ops[index] as (typeof content.ops)[number];
      const numbers = args.map(arg => formatNumber(typeof arg === 'number' ? arg : 0));
      const before = op === '"' ? `${numbers[0]} Tw ${numbers[1]} Tc T* ` : op === "'" ? 'T* ' : '';
      replaceOperation(replacements, content, index, before + remaining(record, goes));
    }
  }
}

function remaining({ items, size, th }: ShowRecord, goes: ReadonlySet<ShownItem>) {
  const parts: string[] = [];
  const unit = size * th;
  let shown: Uint8Array[] = [];
  let skip = 0;
  function flush() {
    if (shown.length) parts.push(hexString(joinBytes(shown)));
    if (skip && unit) parts.push(formatNumber((-skip * 1000) / unit));
    shown = [];
    skip = 0;
  }
  for (const item of items) {
    if (typeof item === 'number' || goes.has(item)) {
      if (shown.length) flush();
      skip += typeof item === 'number' ? (-item / 1000) * unit : item.tx;
    } else {
      if (skip) flush();
      shown.push(item.bytes);
    }
  }
  flush();
  return `[${parts.join(' ')}] TJ`;
}

/** The page's own content without these letters, for `setPageContent`. */
export function rewriteWithout(page: PDFPage, text: PageText, goes: ReadonlySet<ShownItem>): Uint8Array {
  const replacements: Replacements = new Map();
  removeLetters(text, goes, replacements);
  return rewriteContent(page, text, replacements);
}
