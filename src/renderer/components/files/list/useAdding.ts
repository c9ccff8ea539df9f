import type { DragEvent } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { withFiles } from '../../../state/batch/fileList';
import type { FileWork } from '../../../state/batch/fileWork';
import { useAppWindow } from '../../../window/hooks';
import { type Added, takeDropped } from './addListed';

/** Puts files at the end of the list, and says what is to be known of them. */
export function useAdding({ files: list, run }: FileWork) {
  const app = useAppWindow();
  return async (adding: Promise<Added>) => {
    try {
      const { files, message = '' } = await adding;
      const before = app.get(list);
      const after = withFiles(before, files);
      app.set(list, after);
      const areKnown = files.length > 0 && after.files.length === before.files.length;
      if (areKnown) app.set(run, { message: t('Déjà dans la liste.') });
      else if (files.length || message) app.set(run, { message });
    } catch (error) {
      app.set(run, { message: describeLoadError(error) });
    }
  };
}

/** Adds what is dropped on the dialog. */
export function useFileDrops(work: FileWork, isOpen: boolean, extensions: readonly string[]) {
  const app = useAppWindow();
  const add = useAdding(work);
  const accepts = (drag: DragEvent) => {
    const isWanted = isOpen && drag.dataTransfer.types.includes('Files');
    if (isWanted) drag.preventDefault();
    return isWanted;
  };
  return {
    onDragOver: accepts,
    onDrop: (drop: DragEvent) => accepts(drop) && add(takeDropped(app, [...drop.dataTransfer.files], extensions)),
  };
}
