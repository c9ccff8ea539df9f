/*
 * Lets the user choose what a batch is to work on: single files, a folder, or the PDFs held in
 * portfolios. Files and folders are limited to the same extensions, while portfolios are picked
 * among PDFs and then opened to list their contents. The caller gets the files found and, for
 * portfolios, a message to show with them.
 */
import { BATCH_EXTENSIONS, IMAGE_EXTENSIONS, IMPORT_OFFICE } from '../../../core/creation/fileKinds';
import { t } from '../../i18n';
import { portfolioBatchFiles } from '../../pdf/batch/readBatchFile';
import type { ListedFile } from '../../state/batch/fileList';
import type { AppWindow } from '../../window/appWindow';
import { type Added, pickListedFolder } from '../files/list/addListed';

/**
 * Copied into an array of its own, and shared by the file filter and the folder search so that
 * both take the same kinds.
 */
export const EXTENSIONS = [...BATCH_EXTENSIONS];
const PDF_FILTER = { name: 'PDF', extensions: ['pdf'] };
const FILTERS = [
  { name: t('Fichiers pris en charge'), extensions: EXTENSIONS },
  PDF_FILTER,
  { name: t('Images'), extensions: [...IMAGE_EXTENSIONS] },
  { name: t('Documents Office'), extensions: [...IMPORT_OFFICE] },
];

export async function pickFiles({ platform }: AppWindow): Promise<Added> {
  return { files: await platform.batch.pickFiles(t('Fichiers à traiter'), FILTERS) };
}

export function pickFolder(app: AppWindow, recursive: boolean) {
  const title = recursive ? t('Dossier à traiter, avec ses sous-dossiers') : t('Dossier à traiter');
  return pickListedFolder(app, title, EXTENSIONS, recursive);
}

/** The PDFs attached to portfolios. Of several, all can be read or none is taken. */
export async function pickPortfolios({ platform }: AppWindow): Promise<Added> {
  const portfolios = await platform.batch.pickFiles(t('Porte-documents PDF'), [PDF_FILTER]);
  // Nothing was picked, so it ends without a message. Portfolios that were picked but hold no PDF
  // do get one, further down.
  if (portfolios.length === 0) return { files: [] };
  const files: ListedFile[] = [];
  // Read one after the other, which keeps the files in the order of the portfolios. An error
  // leaves the function before `files` is returned, so what earlier portfolios gave is dropped
  // too.
  for (const { location } of portfolios) files.push(...(await portfolioBatchFiles(platform, location)));
  const n = files.length;
  const found = t('{n} PDF du porte-documents ajouté(s) : décochez ceux à ne pas traiter.', { n });
  return { files, message: n ? found : t('Aucun PDF dans ce porte-documents.') };
}
