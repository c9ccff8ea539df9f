import { groupBy } from '../../../shared/groupBy';
import type { Binaries } from '../../document/binaries';
import { t } from '../../i18n';
import { asDict, dictAt, dictOf, itemsAt, nameAt, numberAt, setList } from '../../pdf/objects';
import { documentOver, readObjects } from '../../pdf/openPdf';
import { type PDFObject, PDFPage, PDFPageLeaf, PDFRef } from '../../pdf/pdflib';
import { findWord } from '../../pdf/strings';
import type { ImportedComments } from './importedComments';
import { importPages } from './importPages';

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
  const context = hasObjects ? (await readObjects(bytes)).context : undefined;
  const parts = context?.enumerateIndirectObjects().flatMap(([, object]) => dictAt(dictOf(object), 'FDF') ?? []);
  if (!context || !parts?.length) throw new Error(t('Ce fichier FDF est endommagé ou incomplet.'));

  const doc = documentOver(context);
  const listed = parts.flatMap(part => itemsAt(part, 'Annots'));
  const present = listed.filter(entry => nameAt(asDict(context.lookup(entry)), 'Subtype'));
  const pageOf = (entry: PDFObject) => numberAt(asDict(context.lookup(entry)), 'Page') ?? 0;
  const pages = Array.from(groupBy(present, pageOf), ([index, annots]) => {
    const node = PDFPageLeaf.fromMapWithContext(new Map(), context);
    setList(node, 'Annots', annots);
    return [Number.isInteger(index) && index >= 0 ? index : pageCount, PDFPage.of(node, PDFRef.of(0), doc)] as const;
  });
  const found = await importPages(pages, pageCount, binaries);
  const isWhole = findWord(bytes.subarray(-SEARCHED_BYTES), 'trailer') >= 0;
  const lost = listed.length - present.length;
  return { ...found, ignored: found.ignored + lost, ...((lost || !isWhole) && { isIncomplete: true }) };
}
