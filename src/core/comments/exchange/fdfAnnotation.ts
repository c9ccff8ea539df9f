// How the editor writes a comment into an FDF file, and how it knows one again that it has written.
import { parseJson } from '../../../shared/json';
import { entriesText } from '../../pdf/file/literalText';
import type { Reference } from '../../pdf/file/serialise';
import type { LiteralDict } from '../../pdf/objects';
import { fromHex, latin1 } from '../../pdf/strings';
import { UTF8_MARK } from '../../pdf/textString';
import { type Annotation, newAnnotationId } from '../annotation';
import { checkedComment } from '../checkComment';
import { DATA_KEY } from '../file/storedComment';
import { plainEntries } from '../file/writeComment';

const COPY = `/${DATA_KEY} <${UTF8_MARK}`;
const PAGE = '>/Page ';
const END = '>>\nendobj\n';

/** What stands around the digits of its private copy. */
export const textAround = (entries: LiteralDict, page: number, reference: Reference) =>
  [`<<${entriesText(entries, reference)}${COPY}`, `${PAGE}${page}${END}`] as const;

export interface Untouched {
  page: number;
  /** What answers call it in the file. */
  name: string;
  comment: Annotation;
}

const decoder = new TextDecoder();

/**
 * The comment of an object that stands in the file letter for letter as the editor writes it, as a new one for the
 * document. Only what other programs have changed needs to be read entry by entry, which takes three times as long.
 */
export function untouchedComment(object: Uint8Array): Untouched | undefined {
  const text = latin1(object);
  const copyAt = text.indexOf(COPY);
  const pageAt = text.indexOf(PAGE, copyAt);
  if (copyAt < 0 || pageAt < 0) return undefined;
  const copy = decoder.decode(fromHex(text.slice(copyAt + COPY.length, pageAt)));
  const comment = checkedComment(parseJson(copy));
  const page = Number.parseInt(text.slice(pageAt + PAGE.length, pageAt + PAGE.length + 9), 10);
  if (!comment || !text.startsWith(`${PAGE}${page}${END}`, pageAt)) return undefined;
  const entries = `<<${entriesText(plainEntries(comment), () => undefined)}`;
  const start = text.indexOf('<<');
  if (start + entries.length !== copyAt || !text.startsWith(entries, start)) return undefined;
  const name = comment.id;
  comment.id = newAnnotationId();
  return { page, name, comment };
}
