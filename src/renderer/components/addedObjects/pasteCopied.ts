import { objectsUi } from '../../state/addedObjects';
import type { AppWindow } from '../../window/appWindow';
import { holdsPicture } from '../kit/pictureClipboard';
import { readObjects } from './copiedObjects';
import { pasteObjects } from './editObjects';
import { pastePicture } from './pictures';

/** What was copied last: objects, here or in another tab, or a picture in any program. */
export async function pasteCopied(app: AppWindow, pageId: string) {
  // Copied objects take the place of a picture, so one that is there has been copied since.
  const clipboard = (await holdsPicture()) ? undefined : (app.get(objectsUi).clipboard ?? (await readObjects()));
  if (!clipboard) return pastePicture(app);
  app.set(objectsUi, { clipboard });
  pasteObjects(app, pageId);
}
