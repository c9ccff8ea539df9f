import type { TextEdit } from '../../../core/text/edits/textEdit';
import { advancedEditor } from '../../state/frame/frame';
import { finishTyping } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';

/** The advanced editor makes room for a corrected text that has none. */
export function makeRoomFor(app: AppWindow, pageId: string, { id, text }: Pick<TextEdit, 'id'> & Partial<TextEdit>) {
  finishTyping(app);
  app.set(advancedEditor, { roomFor: { pageId, id, ...(text && { text }) } });
  app.command('advancedEdit');
}
