import type { PlatformFile } from '../../bridge/documents';
import type { FileFilter } from '../../bridge/files';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { setNotice } from '../state/frame/status';
import type { AppWindow } from './appWindow';

const notRead = (app: AppWindow, error: unknown) =>
  setNotice(app, t('Fichier non ouvert : {describeLoadError}', { describeLoadError: describeLoadError(error) }));

/** The platform's pickers, which here never fail: the status bar says what could not be read, and the list is empty. */
export function pick(app: AppWindow) {
  const { platform } = app;
  const orNone = (files: Promise<PlatformFile[]>) =>
    files.catch((error): PlatformFile[] => {
      notRead(app, error);
      return [];
    });
  return {
    pdfs: (title: string, several: boolean) => orNone(platform.pickPdfs(title, several)),
    files: (title: string, filters: FileFilter[], several: boolean) =>
      orNone(platform.pickFiles(title, filters, several)),
    images: (title: string, extensions: string[], several: boolean) =>
      orNone(platform.pickImages(title, extensions, several)),
    dropped: (files: Iterable<File>) => orNone(platform.filesFromDrop(files)),
  };
}
