import { insertPages, type Pages } from '../../../../core/document/pageList';
import { replacedBy } from '../../../../core/document/replacedBy';
import { type NewLink, newLinkId } from '../../../../core/links/newLink';
import type { TocLink } from '../../../../core/pages/toc/tocLayout';
import type { TocOptions } from '../../../../core/pages/toc/tocOptions';
import { type TocPlace, tocOrder } from '../../../../core/pages/toc/tocOrder';
import { t } from '../../../i18n';
import { buildTocInWorker } from '../../../pdf/building/tocInWorker';
import { documentState } from '../../../state/document/document';
import { loadBookmarks } from '../../../state/document/sourceLists';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { FoundToc } from '../../../state/pages/toc';
import { allRemoved } from '../../../state/redaction/redactionTraces';
import { selectPages } from '../../../state/selection';
import { goTo } from '../../../state/viewer/viewer';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { until } from '../../../window/slices';
import { openFiles } from '../../files/opening/openDocuments';
import { savedApart } from '../../files/saving/leftOut';
import { saveCopy } from '../../files/saving/saveCopy';
import { NO_PAGE_LEFT, removePages } from '../arrangePages';
import { answersOf, fieldsOnTable, withLaidOn } from './laidOnTable';

const fileName = () => t('Table des matières.pdf');

const isSameOrder = (a: Pages, b: Pages) => a.length === b.length && a.every(({ id }, index) => id === b[index]?.id);

const withLinks = (pages: Pages, links: readonly TocLink[]): Pages =>
  pages.map((page, index) => ({
    ...page,
    newLinks: links
      .filter(({ tocPage }) => tocPage === index)
      .map(({ rect, pageId }): NewLink => ({ id: newLinkId(), rect, target: { kind: 'page', pageId } })),
  }));

/** Makes the table and puts it into the list of pages as that then is. */
export async function placeToc(app: AppWindow, options: TocOptions, place: TocPlace, signal: AbortSignal) {
  for (;;) {
    const bookmarks = await loadBookmarks(app);
    const { pages, sources } = app.get(documentState);
    const tagged = sources.some(({ structure }) => structure !== 'none');
    const order = { ...tocOrder(pages, bookmarks, options, place), tagged };
    const { length } = order.entries;
    if (length === 0) throw new Error(t('Aucun signet ne vise une page du document.'));
    const { bytes, pageCount, links, missingLetters } = await buildTocInWorker(order, signal);
    const tell = (done: string) => tellPlaced(app, done, missingLetters);
    const file = { name: fileName(), bytes };

    if (order.at === undefined) {
      await openFiles(app, [{ ...file, unsaved: true, removedTexts: allRemoved(app) }]);
      return tell(t('Table des matières créée dans un nouveau document ({pageCount} page(s)).', { pageCount }));
    }
    const isRenewed = place.kind === 'replace';
    if (isRenewed) await until(app, documentState, ({ commentsRead }) => commentsRead);
    const fields = isRenewed ? await fieldsOnTable(app, place.ids) : [];
    const loaded = await app.doc.load([file]);
    // The page numbers of the table would be wrong.
    const isOutdated = !isSameOrder(pages, app.get(documentState).pages);
    if (isOutdated || signal.aborted) app.doc.releaseUnused();
    signal.throwIfAborted();
    if (isOutdated) continue;
    const { at } = order;
    const added = withLinks(loaded.pages, links);
    if (place.kind === 'replace') {
      const answers = answersOf(app, fields.flat());
      app.doc.updateBoth(({ pages, extras }) => {
        const old = pages.filter(({ id }) => place.ids.has(id));
        return {
          pages: replacedBy(pages, place.ids, withLaidOn(added, old, fields)),
          extras: fields.length ? { ...extras, formValues: { ...extras.formValues, ...answers } } : extras,
        };
      });
    } else app.doc.update(pages => insertPages(pages, at, added));
    selectPages(app, added);
    // Once the viewer has them.
    setTimeout(() => goTo(app, at));
    const x = place.kind === 'replace' ? t('mise à jour') : t('insérée');
    return tell(t('Table des matières {x} : {pageCount} page(s), {length} ligne(s).', { x, pageCount, length }));
  }
}

function tellPlaced(app: AppWindow, done: string, missing: readonly string[]) {
  if (missing.length === 0) return setStatus(app, done);
  const letters = missing.slice(0, 20).join(' ');
  setNotice(
    app,
    `${done} ${t('Aucune police installée n’a ces lettres, remplacées par « ? » : {letters}', { letters })}`,
  );
}

/** As a file of its own, without the bookmarks and attachments of the document. */
export const exportToc = (app: ActionWindow, { ids, options }: FoundToc) =>
  saveCopy(app, {
    of: 'pages',
    name: fileName(),
    make() {
      const { pages, extras } = app.get(documentState);
      const info = { ...extras.info, title: options.title.trim() || t('Table des matières') };
      return app.doc.build(
        pages.filter(({ id }) => ids.has(id)),
        { extras: { ...extras, info, outline: [] }, signal: app.signal },
      );
    },
    says: (built, location) =>
      savedApart(built, t('Copie enregistrée'), t('Table des matières exportée vers {location}', { location })),
  });

/** Gives the reason when it can't. */
export function deleteToc(app: AppWindow, { ids }: FoundToc): string | undefined {
  if (app.get(documentState).pages.every(({ id }) => ids.has(id))) return NO_PAGE_LEFT;
  removePages(app, ids);
}
