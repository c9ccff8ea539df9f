import { documentState } from '../../state/document/document';
import { advancedEditor } from '../../state/frame/frame';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';

/** The advanced editor makes room for a corrected text that has none. */
export function makeRoomFor(app: AppWindow, pageId: string, id: string) {
  finishTyping(app);
  const page = app.get(documentState).pages.find(page => page.id === pageId);
  // Written into the file that the document has gone on with, the text is like any other of the page.
  const isKnown = page?.textEdits.some(edit => edit.id === id);
  app.set(advancedEditor, { roomFor: isKnown ? { pageId, id } : null });
  app.command('advancedEdit');
}
