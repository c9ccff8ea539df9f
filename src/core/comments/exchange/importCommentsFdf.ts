/*
 * Brings in the comments of an FDF file by laying its annotations on made-up pages, one for each
 * page number, and handing these to importPages. Annotations that stand as the editor wrote them,
 * and that nothing in the file answers, come from their private copies and travel along as ready
 * comments; the others are read entry by entry. The entries of the list are the keys between these
 * steps, which relies on equal references being the same object.
 */
import { groupBy } from '../../../shared/groupBy';
import { isRecord, parseJson } from '../../../shared/json';
import type { Binaries } from '../../document/binaries';
import { t } from '../../i18n';
import { asDict, dictAt, dictOf, entryAt, itemsAt, nameAt, numberAt, setList, textAt } from '../../pdf/objects';
import { documentOver, readObjects } from '../../pdf/openPdf';
import { type PDFObject, PDFPage, PDFPageLeaf, PDFRef } from '../../pdf/pdflib';
import { findWord } from '../../pdf/strings';
import type { Annotation } from '../annotation';
import { DATA_KEY } from '../file/storedComment';
import { type Untouched, untouchedComment } from './fdfAnnotation';
import type { ImportedComments } from './importedComments';
import { importPages } from './importPages';

/** A bit of /F. */
const HIDDEN = 2;

/** So near to its beginning a file says that it is one, and to its end that it is whole. */
const SEARCHED_BYTES = 1024;

const isFdf = (bytes: Uint8Array) => findWord(bytes.subarray(0, SEARCHED_BYTES), '%FDF-') >= 0;

/** The editor's comments and other programs'. Fails with a sentence for another kind of file, and a damaged one. */
export async function importCommentsFdf(
  bytes: Uint8Array,
  pageCount: number,
  binaries: Pick<Binaries, 'keep'>,
): Promise<ImportedComments> {
  if (!isFdf(bytes)) throw new Error(t('Fichier FDF attendu (en-tête %FDF absent).'));
  const hasObjects = findWord(bytes, 'obj') >= 0;
  const file = hasObjects ? await readObjects(bytes, '', { leadsTo: 'FDF' }) : undefined;
  const parts = file && partsOf(file);
  if (!file || !parts?.length) throw new Error(t('Ce fichier FDF est endommagé ou incomplet.'));

  const { context } = file;
  const listed = parts.flatMap(part => itemsAt(part, 'Annots'));
  const untouched = untouchedComments(file, listed);
  // The object of an untouched comment has been replaced by now and has no Subtype left, so the
  // map has to be asked first.
  const present = listed.filter(entry => untouched.has(entry) || nameAt(asDict(context.lookup(entry)), 'Subtype'));
  const pageOf = (entry: PDFObject) =>
    untouched.get(entry)?.page ?? numberAt(asDict(context.lookup(entry)), 'Page') ?? 0;
  const doc = documentOver(context);
  const pages = Array.from(groupBy(present, pageOf), ([index, annots]) => {
    const node = PDFPageLeaf.fromMapWithContext(new Map(), context);
    setList(node, 'Annots', annots);
    // Ranks count within this page's list, not the file's: if entries 0 and 2 of the file share a
    // page, they are ranks 0 and 1 here.
    const ready = new Map<number, Annotation>();
    for (const [rank, entry] of annots.entries()) {
      const comment = untouched.get(entry)?.comment;
      if (comment) ready.set(rank, comment);
    }
    const page = PDFPage.of(node, PDFRef.of(0), doc);
    // A negative or fractional page number becomes pageCount, which importPages counts as outside:
    // with 10 pages, -1 becomes 10.
    return [Number.isInteger(index) && index >= 0 ? index : pageCount, page, ready] as const;
  });
  const found = await importPages(pages, pageCount, binaries);
  const isWhole = findWord(bytes.subarray(-SEARCHED_BYTES), 'trailer') >= 0;
  const lost = listed.length - present.length;
  return { ...found, ignored: found.ignored + lost, ...((lost || !isWhole) && { isIncomplete: true }) };
}

type File = Awaited<ReturnType<typeof readObjects>>;

/** A sound file has one, to which its trailer leads. */
function partsOf({ context, isDamaged }: File) {
  const part = dictAt(asDict(context.lookup(context.trailerInfo.Root)), 'FDF');
  if (part && !isDamaged) return [part];
  // Here each indirect object with an FDF dictionary gives a part, so there may be several, or
  // none, which the caller reports as damage.
  return context.enumerateIndirectObjects().flatMap(([, object]) => dictAt(dictOf(object), 'FDF') ?? []);
}

/** The file's comments that nothing in it answers. What stands for them there is nothing to look at any more. */
function untouchedComments({ context, objects }: File, listed: readonly PDFObject[]) {
  const found = new Map<PDFObject, Untouched>();
  const answered = new Set<unknown>();
  for (const entry of listed) {
    const written = entry instanceof PDFRef ? objects.written(entry) : undefined;
    const comment = written && untouchedComment(written);
    if (comment) found.set(entry, comment);
    else {
      const dict = asDict(context.lookup(entry));
      const copy = parseJson(textAt(dict, DATA_KEY));
      // An answer may point to its comment by reference, by name or in its private copy. What is
      // missing adds only values that equal no entry and no name.
      answered
        .add(entryAt(dict, 'IRT'))
        .add(textAt(dict, 'IRT'))
        .add(isRecord(copy) && copy.reply);
    }
  }
  const nothing = context.obj({ F: HIDDEN });
  // This waits for the whole list, as an answer may stand before its comment. An answered comment
  // leaves the map and keeps its object, so that it is read together with its answers.
  for (const [entry, { name }] of found) {
    if (answered.has(entry) || answered.has(name)) found.delete(entry);
    else context.assign(entry as PDFRef, nothing);
  }
  return found;
}
