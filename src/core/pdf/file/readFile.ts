import { t } from '../../i18n';
import { dictAt, entryAt, numberAt } from '../objects';
import { PDFCatalog, PDFContext, type PDFDict, PDFHeader } from '../pdflib';
import { findWord } from '../strings';
import { headerVersion } from '../version';
import { type CrossReferences, readCrossReferences } from './crossReferences';
import { FileObjects } from './fileObjects';
import { searchObjects } from './searchObjects';

/** Readers look so far for the header. */
const HEADER_WITHIN = 1024;

/**
 * Called at every step of a long reading. The promise it may give is waited for: so a page goes on answering while it
 * reads.
 */
export type Pause = () => Promise<unknown> | undefined;

export interface Reading {
  distrust?: boolean;
  pause?: Pause;
  /** The tables of a first part of the same file, which are not read again. */
  earlier?: CrossReferences | undefined;
  /** The entry by which its catalogue is known. */
  leadsTo?: 'Pages' | 'FDF';
}

/**
 * The objects of a file by its tables, as the rendering engine finds them: what is saved must be what was shown. Where
 * the tables are damaged, or with `distrust`, the file is searched, and of two objects of one number the later counts.
 * Only the trailer's entries can be read before `unlock` is called.
 */
export async function readFile(file: Uint8Array, reading: Reading = {}) {
  const { distrust = false, pause = () => undefined, earlier, leadsTo = 'Pages' } = reading;
  // Offsets count from the header. The view is a plain array also where the file is a Buffer, whose `slice` shares.
  const start = Math.max(0, findWord(file.subarray(0, HEADER_WITHIN), '%PDF-'));
  const bytes = new Uint8Array(file.buffer, file.byteOffset + start, file.length - start);
  const context = PDFContext.create();
  const [major = 1, minor = 4] = headerVersion(bytes)?.split('.').map(Number) ?? [];
  context.header = PDFHeader.forVersion(major, minor);

  const tables = await readCrossReferences(bytes, context, pause, earlier);
  const found = tables.sound && !distrust ? undefined : searchObjects(bytes, context);
  if (found?.objects.length === 0) throw new Error(t('Ce fichier n’est pas un PDF, ou il est trop endommagé.'));

  const objects = new FileObjects(bytes, context, found ? new Map() : tables.places);
  /**
   * What the tables say rightly counts more than what was found, but not that something was deleted. Where no table can
   * be read, the engine prefers what stands in no object stream, and of those the first.
   */
  function placeFound(withObjectStreams: boolean) {
    if (!found) return;
    for (const { number, offset, type } of found.objects) {
      objects.places.set(number, offset);
      if (type !== 'ObjStm' || !withObjectStreams) continue;
      objects.forget();
      for (const inner of objects.numbersIn(number)) {
        if (tables.trailers.length > 0 || !objects.places.has(inner)) objects.places.set(inner, { inStream: number });
      }
    }
    if (!distrust) for (const [number, place] of tables.places) if (place) objects.places.set(number, place);
  }
  placeFound(false);

  /** A later object has its number. */
  function replacedCatalogue() {
    const last = found?.objects.findLast(({ type }) => type === 'Catalog');
    const catalogue = last && objects.readAt(last.offset);
    return catalogue && context.register(catalogue);
  }

  const trailers = [...tables.trailers, ...(found?.trailers ?? []), ...(found?.streamTrailers ?? [])];
  // An update repeats all of the trailer; only in a damaged file may an older one know more.
  const latest = (key: string) =>
    (found ? trailers : trailers.slice(0, 1)).map(dict => entryAt(dict, key)).find(Boolean);
  context.trailerInfo = { Encrypt: latest('Encrypt'), ID: latest('ID'), Info: latest('Info') };
  if (!found && !context.lookup(context.trailerInfo.Encrypt)) delete context.trailerInfo.Encrypt;

  return {
    /** From the header on. */
    bytes,
    context,
    objects,
    tables,
    isDamaged: found !== undefined,
    /** An update of the file refers to it. In a damaged file no reader would find the rest by it. */
    last: found ? undefined : { ...tables.last, header: start, size: numberAt(tables.trailers[0], 'Size') ?? 0 },
    /** Makes all objects readable, and finds the catalogue. */
    unlock(decipher: FileObjects['decipher']) {
      objects.decipher = decipher;
      placeFound(true);
      objects.forget();
      for (const number of objects.places.keys()) {
        context.largestObjectNumber = Math.max(context.largestObjectNumber, number);
      }
      const contentsOf = (trailer: PDFDict) => dictAt(dictAt(trailer, 'Root'), leadsTo);
      // Of two files in one, the engine shows the first, unless the last table can be read.
      const root =
        tables.trailers.find(contentsOf) ??
        found?.trailers.findLast(
          trailer => entryAt(trailer, 'ID') && numberAt(contentsOf(trailer), 'Count') !== undefined,
        ) ??
        found?.trailers.find(contentsOf) ??
        found?.streamTrailers.findLast(contentsOf);
      context.trailerInfo.Root = root
        ? entryAt(root, 'Root')
        : (objects.entries().findLast(([, object]) => object instanceof PDFCatalog)?.[0] ?? replacedCatalogue());
    },
  };
}
