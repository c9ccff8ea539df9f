// The parts of an XPS file, as the Open Packaging Conventions lay them out in a ZIP file.
import { decoded } from '../../shared/decoded';
import { joinBytes } from '../../shared/joinBytes';
import { xmlDecoder } from '../../shared/xml';
import { t } from '../i18n';
import { expandSmall } from '../pdf/streams/inflateUpTo';
import { unpacked, type ZipEntry, zipEntries } from '../zip/zipEntries';

export interface Package {
  /** The reference stands in the part `base`. */
  get(reference: string, base?: string): Uint8Array | undefined;
  text(reference: string, base?: string): string;
  /** Of all parts, in small letters. */
  names: string[];
}

/** A few kilobytes can unfold to more than the computer has, and one part can be asked for many times. */
const MOST_BYTES = { part: 2 ** 28, together: 2 ** 32 };

/** Packed, in bytes: most pages are. */
const SMALL = 64 * 1024;

const PIECE = /^(.*)\/\[(\d+)\](?:\.last)?\.piece$/;

export function openPackage(file: Uint8Array): Package {
  const entries = zipEntries(file);
  if (!entries.length) throw damaged();
  const parts = new Map<string, ZipEntry[]>();
  for (const entry of entries) {
    const name = decoded(entry.name).toLowerCase();
    const [, whole, rank] = PIECE.exec(name) ?? [];
    if (whole === undefined) parts.set(name, [entry]);
    else {
      const pieces = parts.get(whole) ?? [];
      pieces[Number(rank)] = entry;
      parts.set(whole, pieces);
    }
  }
  let read = 0;

  function get(reference: string, base?: string) {
    const entries = parts.get(resolvePart(reference, base).slice(1).toLowerCase());
    if (!entries) return undefined;
    const pieces: Uint8Array[] = [];
    let length = 0;
    // Pieces may be missing.
    for (const entry of entries.filter(entry => entry)) {
      for (const bytes of unpack(entry)) {
        pieces.push(bytes);
        length += bytes.length;
        read += bytes.length;
        if (length > MOST_BYTES.part || read > MOST_BYTES.together) throw tooLarge();
      }
    }
    return pieces.length === 1 ? pieces[0] : joinBytes(pieces);
  }
  return {
    get,
    text(reference, base) {
      const bytes = get(reference, base);
      return bytes ? xmlDecoder(bytes).decode(bytes) : '';
    },
    names: [...parts.keys()],
  };
}

function* unpack(entry: ZipEntry) {
  try {
    const small = entry.deflated && entry.packed.length <= SMALL && expandSmall(entry.packed);
    if (small) yield small;
    else yield* unpacked(entry);
  } catch (cause) {
    throw damaged(cause);
  }
}

const damaged = (cause?: unknown) => new Error(t('Ce fichier XPS est endommagé.'), { cause });

export const tooLarge = () => new Error(t('Ce document XPS est trop volumineux pour être converti.'));

/** The absolute name of a part, which never leads out of the package. */
export function resolvePart(reference: string, base = '/'): string {
  const path = decoded(reference.replace(/#.*/s, ''));
  const segments: string[] = [];
  for (const segment of (path.startsWith('/') ? path : base.slice(0, base.lastIndexOf('/') + 1) + path).split('/')) {
    if (segment === '..') segments.pop();
    else if (segment && segment !== '.') segments.push(segment);
  }
  return `/${segments.join('/')}`;
}
