import type { TocOptions } from '../../../../core/pages/toc/tocOptions';
import { t } from '../../../i18n';
import { type DocumentSource, editableDoc } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import { type FoundToc, tocUi } from '../../../state/pages/toc';
import type { AppWindow } from '../../../window/appWindow';

/** Of each file, the pages that belong to a table of contents. */
const marked = new WeakMap<DocumentSource, Promise<ReadonlyMap<number, TocOptions>>>();

async function readMarks(source: DocumentSource) {
  const [{ tocPagesOf }, doc] = await Promise.all([import('../../../../core/pages/toc/tocMark'), editableDoc(source)]);
  return tocPagesOf(doc);
}

function marksOf(source: DocumentSource) {
  // A file that can't be read can't be saved either.
  const marks = marked.get(source) ?? readMarks(source).catch(() => new Map<number, TocOptions>());
  marked.set(source, marks);
  return marks;
}

export async function findToc(app: AppWindow): Promise<FoundToc | null> {
  const { sources } = app.get(documentState);
  const marks = new Map(await Promise.all(sources.map(async source => [source.id, await marksOf(source)] as const)));
  const found = app.get(documentState).pages.flatMap(({ id, sourceId, pageIndex }) => {
    const options = marks.get(sourceId)?.get(pageIndex);
    return options ? [{ id, options }] : [];
  });
  const [first] = found;
  return first ? { ids: new Set(found.map(({ id }) => id)), options: first.options } : null;
}

export const openToc = (app: AppWindow) =>
  app.run(t('table des matières'), async app => app.set(tocUi, { table: await findToc(app) }));
