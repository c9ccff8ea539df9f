// An index in the memory of a worker. Texts stay as the bytes in which they are stored: as texts of the engine those of
// ten thousand files would take twice the room.
import { isRecord } from '../../../shared/json';
import { pathKey } from '../../../shared/pathKey';
import type { IndexedContent } from '../embeddedIndex';
import type { StoredProps } from '../fileHits';
import { lettersOf } from '../firstLook';
import { CONTENT_KEYS, type ContentKind } from '../indexedKinds';
import { fromIndexPath, toIndexPath } from './indexPaths';
import { type IndexSettings, readSettings, storedSettings } from './indexSettings';
import { parseMember, splitJson } from './splitJson';

/** A file on the disk, as a listing tells it. */
export interface ListedFile {
  location: string;
  /** In bytes. */
  size: number;
  /** Milliseconds since 1970. */
  mtime: number;
}

export interface IndexedFile extends ListedFile, IndexedContent {
  name: string;
  /** What was recorded when it was read; without it, comments alone. */
  indexed?: readonly ContentKind[];
}

export interface KeptFile extends ListedFile {
  name: string;
  indexed: readonly string[];
  /** The file could be read: a PDF has a page at least. */
  isRead: boolean;
  props: StoredProps | undefined;
  /** Of all its texts: see `firstLook`. */
  letters: string;
  /** The whole `IndexedFile`, with its path as it is stored. */
  json: Uint8Array<ArrayBuffer>;
}

export interface MemoryIndex {
  settings: IndexSettings;
  /** By `pathKey`. */
  files: Map<string, KeptFile>;
}

export class IndexUnreadable extends Error {}

/** From the JSON text of an index, as it comes. Fails with `IndexUnreadable`. */
export async function readIndex(chunks: AsyncIterable<Uint8Array>, base: string): Promise<MemoryIndex> {
  const members = new Map<string, unknown>();
  const files = new Map<string, KeptFile>();
  try {
    for await (const member of splitJson(chunks, 'files')) {
      if (!member.inner) members.set(member.key, parseMember(member));
      else {
        const file = keptFile(parseMember(member), member.value, base);
        if (file) files.set(pathKey(file.location), file);
      }
    }
  } catch (cause) {
    throw new IndexUnreadable('this is no index', { cause });
  }
  const settings = readSettings(members, base);
  if (!settings) throw new IndexUnreadable('this is no index of version 1');
  return { settings, files };
}

const isTexts = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every(text => typeof text === 'string');

/** Undefined for what is no file: the next update reads it again. */
function keptFile(entry: unknown, json: KeptFile['json'], base: string): KeptFile | undefined {
  if (!isRecord(entry)) return undefined;
  const { location, name, size, mtime, indexed = ['comments'], pages, comments = [], bookmarks = [], props } = entry;
  const { attachments = [], signatures = [], fields = [] } = entry;
  const isWhole =
    [pages, comments, indexed, attachments, signatures, fields].every(isTexts) &&
    Array.isArray(bookmarks) &&
    bookmarks.every(isRecord) &&
    (props === undefined || isRecord(props));
  if (!isWhole || typeof location !== 'string' || typeof size !== 'number' || typeof mtime !== 'number')
    return undefined;
  const file = entry as unknown as IndexedFile;
  return {
    location: fromIndexPath(location, base),
    name: typeof name === 'string' ? name : location,
    size,
    mtime,
    indexed: indexed as string[],
    isRead: file.pages.length > 0,
    props: file.props as StoredProps | undefined,
    letters: lettersOf([...textsOf(file)].join(' ')),
    json,
  };
}

function* textsOf({ pages, comments, bookmarks, attachments, signatures, fields, props }: IndexedContent) {
  yield* pages;
  for (const texts of [comments, attachments, signatures, fields]) if (texts) yield* texts;
  for (const { title } of bookmarks ?? []) yield title;
  for (const value of Object.values(props ?? {})) {
    if (isRecord(value)) yield* Object.values(value) as string[];
    else yield value as string;
  }
}

/** To be put into an index that has its paths relative to `base`. */
export function fileToKeep(file: IndexedFile, base: string): KeptFile {
  const indexed = CONTENT_KEYS.filter(kind => file.indexed?.includes(kind));
  const { location, name, size, mtime, indexed: _, ...content } = file;
  const stored = { location: toIndexPath(location, base), name, size, mtime, ...content, indexed };
  return keptFile(stored, new TextEncoder().encode(JSON.stringify(stored)), base) as KeptFile;
}

export const contentIn = ({ json }: KeptFile) => parseMember({ value: json }) as IndexedFile;

/** The JSON text of an index, piece by piece. */
export function* writeIndex({ settings, files }: MemoryIndex, base: string): Iterable<Uint8Array<ArrayBuffer>> {
  const encoder = new TextEncoder();
  yield encoder.encode(`${JSON.stringify(storedSettings(settings, base)).slice(0, -1)},"files":{`);
  let comma = '';
  for (const { location, json } of files.values()) {
    yield encoder.encode(`${comma}${JSON.stringify(toIndexPath(pathKey(location), pathKey(base)))}:`);
    yield json;
    comma = ',';
  }
  yield encoder.encode(`},"updated":${JSON.stringify(settings.updated)}}`);
}
