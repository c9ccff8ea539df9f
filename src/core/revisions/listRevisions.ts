import { LABEL_KEY } from '../metadata/infoKeys';
import { parsePdfDate } from '../pdf/dates';
import { asDict, dictAt, entryAt, numberAt, textAt } from '../pdf/objects';
import { latin1, standsAt } from '../pdf/strings';
import { openRevision, type Revision } from '../signing/revisions/revision';

/** A version of a document that its file still holds: so many of its first bytes. */
export interface SavedVersion {
  /** From 1, the oldest first. The last one is the file as it is. */
  number: number;
  length: number;
  pages: number;
  modified?: Date;
  /** What the user has called it. */
  label: string;
  /** This version, or one before it, was kept on purpose, and is not just what a signature has left. */
  isKept: boolean;
}

const END = '%%EOF';
const [PERCENT, LF, CR] = [0x25, 0x0a, 0x0d];
/** Offsets count from the header, which stands here. */
const HEAD_BYTES = 1024;
/** Fewer bytes behind the last end belong to it. */
const PADDING = 16;
/** So near to the end a file names its last table. */
const TAIL_BYTES = 2048;

/** Where the file may once have ended. Attached files have such marks too, and the first part of one made for the Web. */
export function revisionEnds(bytes: Uint8Array): number[] {
  const ends: number[] = [];
  for (let at = bytes.indexOf(PERCENT); at >= 0; at = bytes.indexOf(PERCENT, at + 1)) {
    if (!standsAt(bytes, END, at)) continue;
    let end = at + END.length;
    if (bytes[end] === CR) end++;
    if (bytes[end] === LF) end++;
    ends.push(end);
  }
  const last = ends.at(-1);
  if (last !== undefined && bytes.length - last < PADDING) ends[ends.length - 1] = bytes.length;
  return ends;
}

/** The versions that can be read. Of each only its own update is: it leads back to the tables of the one before. */
export async function listRevisions(bytes: Uint8Array, password?: string): Promise<SavedVersion[]> {
  const versions: SavedVersion[] = [];
  let earlier: Revision | undefined;
  let lastNamed: string | undefined;
  for (const end of revisionEnds(bytes)) {
    const version = bytes.subarray(0, end);
    if (end < bytes.length && !endsWithTable(version)) continue;
    const revision = await openRevision(version, password, earlier).catch(() => undefined);
    const isSound = revision?.tables.sound;
    if (!revision || (!isSound && end < bytes.length)) continue;
    if (isSound) earlier = revision;
    const info = asDict(revision.at(entryAt(revision.tables.trailers[0], 'Info')));
    const dated = textAt(info, 'ModDate');
    // Later versions keep the date on which the document was created: it says nothing of them.
    const modified = parsePdfDate(dated ?? (versions.length ? undefined : textAt(info, 'CreationDate')));
    const label = textAt(info, LABEL_KEY) ?? '';
    // A signature leaves the name where it is, which is that of the version before.
    const named = `${label} ${dated}`;
    const isOwn = named !== lastNamed;
    lastNamed = named;
    versions.push({
      number: versions.length + 1,
      length: end,
      pages: numberAt(dictAt(revision.catalog, 'Pages'), 'Count') ?? 0,
      ...(modified && { modified }),
      label: isOwn ? label : '',
      isKept: !!entryAt(info, LABEL_KEY),
    });
  }
  return versions;
}

/** Who looks for the objects of a file that has none reads all of it. */
function endsWithTable(version: Uint8Array) {
  const tail = latin1(version.subarray(-TAIL_BYTES));
  const offset = Number(/startxref\s+(\d+)\s+%%EOF\s*$/.exec(tail)?.[1] ?? Number.NaN);
  if (!(offset > 0)) return false;
  // From the header on, which mostly comes first.
  const start = Math.max(0, latin1(version.subarray(0, HEAD_BYTES)).indexOf('%PDF-'));
  return /^\s*(xref|\d+\s+\d+\s+obj)/.test(latin1(version.subarray(start + offset, start + offset + 40)));
}
