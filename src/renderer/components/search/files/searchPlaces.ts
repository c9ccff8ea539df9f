// Where the user can search: folders and files of the disk, the documents that are open, and the files of a portfolio.
import { MOST_LISTED } from '../../../../bridge/folders';
import type { Attachment } from '../../../../core/document/attachment';
import { extensionOf } from '../../../../core/document/canOpenAttachment';
import { fileName } from '../../../../shared/fileName';
import { pathKey } from '../../../../shared/pathKey';
import { t } from '../../../i18n';
import type { FileSource } from '../../../pdf/fileSearch/inFileWorkers';
import { copyOf } from '../../../pdf/opening/engine';
import type { FileReference } from '../../../platform/batch';
import { attachmentBytes, loadAttachments } from '../../../state/attachments/attachments';
import { documentState } from '../../../state/document/document';
import type { SearchPlace } from '../../../state/search/folderSearch';
import type { AppWindow } from '../../../window/appWindow';

const PDF_FILTER = [{ name: 'PDF', extensions: ['pdf'] }];

export async function pickFolder(app: AppWindow, recursive: boolean): Promise<SearchPlace | null> {
  const title = recursive ? t('Dossier où chercher, avec ses sous-dossiers') : t('Dossier où chercher');
  const folder = await app.platform.batch.pickFolder(title);
  return folder === null ? null : filesIn(app, folder, recursive);
}

async function filesIn(app: AppWindow, folder: string, recursive: boolean): Promise<SearchPlace> {
  const files = await app.platform.batch.listFolder(folder, ['pdf'], recursive);
  const where = recursive ? t('{folder} et ses sous-dossiers', { folder }) : folder;
  const isWhole = files.length < MOST_LISTED;
  return {
    files,
    where: isWhole ? where : t('{where} (les {count} premiers fichiers)', { where, count: files.length }),
    now: () => filesIn(app, folder, recursive),
  };
}

export async function pickFiles({ platform: { batch } }: AppWindow): Promise<SearchPlace | null> {
  const files = await batch.pickFiles(t('PDF où chercher'), PDF_FILTER);
  return files.length ? { files, where: t('{length} fichier(s) choisi(s)', { length: files.length }) } : null;
}

/** As they are on the disk, each once. */
export async function openDocuments(app: AppWindow): Promise<SearchPlace> {
  const here = app.get(documentState).file?.location;
  const others = await app.platform.tabs.openDocuments();
  const files = new Map<string, FileReference>();
  for (const location of [here, ...others.map(document => document.location)]) {
    const key = pathKey(location ?? '');
    if (location && /\.pdf$/i.test(key) && !files.has(key)) files.set(key, { name: fileName(location), location });
  }
  return { files: [...files.values()], where: t('Documents ouverts'), now: () => openDocuments(app) };
}

/** The location of an attached file, which lies on no disk. */
const IN_PORTFOLIO = 'porte-documents:';

export const portfolioPlace = (files: readonly Attachment[]): SearchPlace => ({
  files: files.flatMap(({ id, name }) => (extensionOf(name) === 'pdf' ? { name, location: IN_PORTFOLIO + id } : [])),
  where: t('Porte-documents'),
});

export async function portfolioFile(app: AppWindow, location: string): Promise<Attachment | undefined> {
  if (!location.startsWith(IN_PORTFOLIO)) return undefined;
  return (await loadAttachments(app)).find(({ id }) => IN_PORTFOLIO + id === location);
}

export const filesOf = (app: AppWindow): FileSource<FileReference> => ({
  async sizeOf({ location }) {
    if (location.startsWith(IN_PORTFOLIO)) return 0;
    const [facts] = await app.platform.fileInfo([location]);
    return facts?.size ?? 0;
  },
  async read({ location }) {
    if (!location.startsWith(IN_PORTFOLIO)) return app.platform.batch.read(location);
    const file = await portfolioFile(app, location);
    const bytes = file && (await attachmentBytes(app, file));
    // The document keeps its own.
    return bytes ? { bytes: await copyOf(bytes), gaps: [] } : 'gone';
  },
});
