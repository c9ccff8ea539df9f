import { type BuildOptions, tellStep } from '../../build/build';
import { buildPdf } from '../../build/buildPdf';
import { EMPTY_EXTRAS } from '../../document/extras';
import { type PageRef, pagesFromSource } from '../../document/pageRef';
import { t } from '../../i18n';
import { bookmarksFromOutlines } from '../../links/bookmarks';
import { readOutline } from '../../links/readOutline';
import { openPdf } from '../../pdf/openPdf';
import { type CombineGroup, combinedBookmarks } from './combinedBookmarks';
import { chosenPages } from './fileRange';

export interface CombineFile {
  /** As the user knows it, and as its bookmark names it. */
  name: string;
  bytes: Uint8Array;
  password?: string;
  /** As typed; all pages when it is blank. */
  range?: string;
  /** Its subfolder: see `combinedBookmarks`. */
  folder?: string;
}

export interface CombineOptions extends Pick<BuildOptions, 'onStep'> {
  /** One for each file, with its own below. Otherwise those of the files follow each other. */
  bookmarks?: boolean;
  keepExtension?: boolean;
  title?: string;
}

export interface Combined {
  bytes: Uint8Array;
  /** So many it has. */
  pages: number;
}

/** Makes one new PDF of many files, in their order. A page calls `combineInWorker`, since this doesn't pause. */
export async function combineFiles(
  files: readonly CombineFile[],
  { bookmarks, keepExtension, title = t('Fusion'), onStep }: CombineOptions = {},
): Promise<Combined> {
  const pages: PageRef[] = [];
  const groups: CombineGroup[] = [];
  for (const [index, file] of files.entries()) {
    tellStep(onStep, `lecture du fichier ${index + 1}/${files.length}`);
    const doc = await open(file);
    const kept = chosenPages(file, pagesFromSource(idOf(index), doc.getPageCount()));
    pages.push(...kept);
    const items = bookmarks ? readOutline(doc) : [];
    groups.push({
      name: file.name,
      firstPageId: kept[0]?.id ?? null,
      children: bookmarksFromOutlines([{ sourceId: idOf(index), items }], kept),
      folder: file.folder,
    });
  }
  if (pages.length === 0) throw new Error(t('Aucune page à combiner.'));

  const byId = <Value>(read: (file: CombineFile) => Value) =>
    new Map(files.map((file, index) => [idOf(index), read(file)]));
  const bytes = await buildPdf(
    byId(file => file.bytes),
    pages,
    {
      title,
      isJoined: true,
      extras: { ...EMPTY_EXTRAS, ...(bookmarks && { outline: combinedBookmarks([], groups, keepExtension) }) },
      passwords: byId(file => file.password ?? ''),
      names: byId(file => file.name),
      onStep,
    },
  );
  return { bytes, pages: pages.length };
}

const idOf = (index: number) => `f${index}`;

async function open({ name, bytes, password }: CombineFile) {
  try {
    return await openPdf(bytes, password);
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error);
    throw new Error(t('« {name} » ne peut pas être ouvert : {error}', { name, error: reason }), { cause: error });
  }
}
