import type { FileHit } from '../../../../core/search/fileHits';
import { t } from '../../../i18n';
import { inCreationWorker } from '../../../pdf/creation/inCreationWorker';
import { attachmentBytes } from '../../../state/attachments/attachments';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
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

export const exportHits = (app: AppWindow, hits: readonly FileHit[], format: 'csv' | 'pdf', query: string) =>
  app.run(t('enregistrement des résultats'), async app => {
    const title = t('Résultats de recherche');
    const bytes = await inCreationWorker(app.signal, format === 'pdf' ? 'hitsPdf' : 'hitsCsv', [], hits, query);
    const filter = { name: format.toUpperCase(), extensions: [format] };
    const saved = await saveMade(app, bytes, `${title}.${format}`, filter);
    if (saved) setStatus(app, t('Résultats enregistrés : {length} ligne(s).', { length: hits.length }));
  });
