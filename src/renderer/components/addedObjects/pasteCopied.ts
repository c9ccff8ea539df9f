import { objectsUi } from '../../state/addedObjects';
import type { AppWindow } from '../../window/appWindow';
import { readObjects } from './copiedObjects';
import { pasteObjects } from './editObjects';
import { pastePicture } from './pictures';

/** The objects that were copied last, here or in another tab; else the picture of another program. */
export async function pasteCopied(app: AppWindow, pageId: string) {
  const clipboard = app.get(objectsUi).clipboard ?? (await readObjects());
  if (!clipboard) return pastePicture(app);
  app.set(objectsUi, { clipboard });
  pasteObjects(app, pageId);
}
