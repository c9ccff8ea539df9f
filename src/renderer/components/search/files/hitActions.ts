import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import type { FileHit } from '../../../../core/search/fileHits';
import { samePath } from '../../../../shared/recentFolders';
import { t } from '../../../i18n';
import { inCreationWorker } from '../../../pdf/creation/inCreationWorker';
import { attachmentBytes } from '../../../state/attachments/attachments';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { documentState } from '../../../state/document/document';
import { setNotice, setStatus } from '../../../state/frame/status';
import { folderSearchUi } from '../../../state/search/folderSearch';
import { goTo } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import { openDocuments } from '../../files/opening/openDocuments';
import { saveMade } from '../../files/saving/writeMade';
import { portfolioFile } from './searchPlaces';

/** Shows the file at the page of the hit, where it is open already or where the user has files opened. */
export async function openHit(app: AppWindow, { name, location, pageNumber }: FileHit) {
  app.set(folderSearchUi, { isOpen: false });
  if (location === app.get(documentState).file?.location) return goTo(app, (pageNumber ?? 1) - 1);
  await app.run(t('ouverture'), async app => {
    const startPage = pageNumber ?? 1;
    const attached = await portfolioFile(app, location);
    const bytes = attached && (await attachmentBytes(app, attached));
    const file = bytes ? { name, bytes } : await app.platform.readFile(location);
    await openDocuments(app, [[{ ...file, startPage }]]);
  });
}

/**
 * Without those on pages of the open document where something is marked for redaction: what stands around the found words
 * may be just that.
 */
function leavingHits(app: AppWindow, hits: readonly FileHit[]) {
  const { pages, file, sources } = app.get(documentState);
  const marked = adoptForeignRedactions(pages).filter(
    ({ redactions, sourceId }) => redactions.length > 0 && sourceId === sources[0]?.id,
  );
  const numbers = new Set(marked.map(({ pageIndex }) => pageIndex + 1));
  const isHere = ({ location }: FileHit) => samePath(location, file?.location ?? '');
  return hits.filter(hit => !(hit.pageNumber && numbers.has(hit.pageNumber) && isHere(hit)));
}

export const exportHits = (app: AppWindow, hits: readonly FileHit[], format: 'csv' | 'pdf', query: string) =>
  app.run(t('enregistrement des résultats'), async app => {
    const title = t('Résultats de recherche');
    await allCommentsRead(app);
    const leaving = leavingHits(app, hits);
    const bytes = await inCreationWorker(app.signal, format === 'pdf' ? 'hitsPdf' : 'hitsCsv', [], leaving, query);
    const filter = { name: format.toUpperCase(), extensions: [format] };
    const saved = await saveMade(app, bytes, `${title}.${format}`, filter);
    if (!saved) return;
    const done = t('Résultats enregistrés : {length} ligne(s).', { length: leaving.length });
    const count = hits.length - leaving.length;
    if (!count) return setStatus(app, done);
    const left = t(
      '{count} {count|ligne n’en fait pas partie : sa page a|lignes n’en font pas partie : leurs pages ont} des zones à caviarder.',
      { count },
    );
    setNotice(app, `${done} ${left}`);
  });
