// What can be read in a locked file without its key.
import { inflateSync } from 'node:zlib';
import { readAttachments } from '../../src/core/attachments/readAttachments';
import { forEachDirect } from '../../src/core/pdf/cleanup';
import { asBytes, asStream, nameAt } from '../../src/core/pdf/objects';
import { openPdf } from '../../src/core/pdf/openPdf';
import type { PDFObject } from '../../src/core/pdf/pdflib';
import type { Scope } from '../../src/core/protection/security';

/** Shorter ones are in any file by chance. */
const SHORTEST = 8;
const FROM_STREAM = 16;
const KEYWORDS = /^(endstream|startxref|xref|trailer|stream|endobj)/;

type Find = (bytes: Uint8Array) => string[];
/** What may not be readable, by what is enciphered. */
type Secrets = Record<Scope, Find>;

/** Words and strings of the open file, and a piece out of the middle of each stream. */
export async function secretsOf(plain: Uint8Array, text = ''): Promise<Secrets> {
  const doc = await openPdf(plain);
  const words = text.split(/\s+/);
  const secrets = new Set([...words, ...words.map(word => Buffer.from(word, 'utf16le').swap16().toString('latin1'))]);
  const metadata = new Set<string>();
  for (const [, object] of doc.context.enumerateIndirectObjects()) {
    const take = (value: PDFObject) => secrets.add(Buffer.from(asBytes(value) ?? []).toString('latin1'));
    take(object);
    forEachDirect(object, take);
    const stream = asStream(object);
    const isMetadata = stream && nameAt(stream.dict, 'Type') === 'Metadata';
    if (stream) (isMetadata ? metadata : secrets).add(middle(stream.getContents()));
  }
  const attached = readAttachments(doc).map(({ bytes }) => middle(bytes));
  return {
    all: finder([...secrets, ...metadata]),
    allButMetadata: finder([...secrets]),
    attachments: finder(attached),
  };
}

function middle(bytes: Uint8Array) {
  const from = Math.max(0, Math.floor((bytes.length - FROM_STREAM) / 2));
  return Buffer.from(bytes.subarray(from, from + FROM_STREAM)).toString('latin1');
}

/** Digits, blanks and a byte repeated are in any file, and so are its own keywords. */
const isTelling = (secret: string) =>
  secret.length >= SHORTEST &&
  /[^\da-f\s.<>()[\]+-]/i.test(secret) &&
  new Set(secret).size > 4 &&
  !KEYWORDS.test(secret);

export function readableIn(locked: Uint8Array, find: Find, scope: Scope): string[] {
  const file = Buffer.from(locked.buffer, locked.byteOffset, locked.length);
  const found = find(scope === 'allButMetadata' ? withoutMetadata(file) : file);
  for (let at = file.indexOf('stream'); at >= 0; at = file.indexOf('stream', at + 6)) {
    if (file.toString('latin1', at - 3, at) === 'end') continue;
    const start = file.indexOf('\n', at) + 1;
    // In most, the first byte tells that they are not packed.
    if (((file[start] as number) & 15) !== 8) continue;
    const before = file.toString('latin1', Math.max(0, at - 600), at);
    const dictionary = before.slice(before.lastIndexOf(' obj'));
    const data = inflated(file.subarray(start, file.indexOf('endstream', start)));
    if (!data || /\/Type ?\/XRef/.test(dictionary)) continue;
    if (scope === 'all') found.push(`stream ${dictionary.slice(0, 80)}`);
    if (scope === 'all' || !/\/Type ?\/Metadata/.test(dictionary)) found.push(...find(data));
  }
  return found;
}

const withoutMetadata = (file: Buffer) =>
  Buffer.from(file.toString('latin1').replace(/<x:xmpmeta.*?<\/x:xmpmeta>/gs, ''), 'latin1');

function inflated(bytes: Uint8Array) {
  try {
    return inflateSync(bytes);
  } catch {
    // Enciphered, or not packed in this way.
    return undefined;
  }
}

/** Looks for many at once, by their first bytes. */
function finder(all: readonly string[]): Find {
  const byStart: string[][] = new Array(1 << 20);
  for (const secret of new Set(all)) {
    if (!isTelling(secret)) continue;
    const start = startAt(Buffer.from(secret, 'latin1'), 0);
    byStart[start] = [...(byStart[start] ?? []), secret];
  }
  return bytes => {
    const file = Buffer.from(bytes.buffer, bytes.byteOffset, bytes.length);
    const found = new Set<string>();
    for (let at = 0; at < file.length - SHORTEST; at++) {
      for (const secret of byStart[startAt(file, at)] ?? [])
        if (file.toString('latin1', at, at + secret.length) === secret && !isInName(file, at)) found.add(secret);
    }
    return [...found];
  };
}

const startAt = (bytes: Uint8Array, at: number) =>
  (((bytes[at] as number) << 12) ^
    ((bytes[at + 1] as number) << 8) ^
    ((bytes[at + 2] as number) << 4) ^
    (bytes[at + 3] as number)) &
  0xfffff;

/** Names are never enciphered: those of fonts and colours stay. */
function isInName(file: Buffer, at: number) {
  let start = at;
  while (start > 0 && !/[\s()<>[\]{}/%]/.test(String.fromCharCode(file[start] as number))) start--;
  return file[start] === 0x2f;
}
