// How the editor writes a comment into an FDF file, and how it knows one again that it has written.
import { parseJson } from '../../../shared/json';
import { entriesText } from '../../pdf/file/literalText';
import type { Reference } from '../../pdf/file/serialise';
import type { LiteralDict } from '../../pdf/objects';
import { fromHex } from '../../pdf/strings';
import { UTF8_MARK } from '../../pdf/textString';
import { type Annotation, newAnnotationId } from '../annotation';
import { checkedComment } from '../checkComment';
import { DATA_KEY } from '../file/storedComment';

const COPY = `/${DATA_KEY} <${UTF8_MARK}`;
const PAGE = '>/Page ';

/** Programs that change an object leave out the remark or make its sum a wrong one (FNV-1a). */
function ending(entries: string, page: number) {
  let sum = 0;
  for (let at = 0; at < entries.length; at++) sum = Math.imul(sum ^ entries.charCodeAt(at), 0x01000193);
  return `${PAGE}${page}>> %${sum}\nendobj\n`;
}

/** What stands around the digits of its private copy. */
export function textAround(entries: LiteralDict, page: number, reference: Reference) {
  const start = `<<${entriesText(entries, reference)}`;
  return [start + COPY, ending(start, page)] as const;
}

export interface Untouched {
  page: number;
  /** What answers call it in the file. */
  name: string;
  comment: Annotation;
}

const decoder = new TextDecoder();

/**
 * The comment of an object that stands in the file letter for letter as the editor has written it, as a new one for the
 * document. Only what other programs have changed needs to be read entry by entry, which takes three times as long.
 */
export function untouchedComment(object: Uint8Array): Untouched | undefined {
  const text = decoder.decode(object);
  const copyAt = text.indexOf(COPY);
  const pageAt = text.indexOf(PAGE, copyAt);
  if (copyAt < 0 || pageAt < 0) return undefined;
  const page = Number.parseInt(text.slice(pageAt + PAGE.length, pageAt + PAGE.length + 9), 10);
  const entries = text.slice(text.indexOf('<<'), copyAt);
  if (!text.startsWith(ending(entries, page), pageAt)) return undefined;
  const copy = decoder.decode(fromHex(text.slice(copyAt + COPY.length, pageAt)));
  const comment = checkedComment(parseJson(copy));
  // A comment without a date has got that of its export, which only the entries tell.
  if (!comment?.created) return undefined;
  const name = comment.id;
  comment.id = newAnnotationId();
  return { page, name, comment };
}
