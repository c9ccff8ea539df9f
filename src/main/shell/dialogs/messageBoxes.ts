import { type MessageQuestion, messageBoxMembers } from '../../../bridge/dialogs';
import { coreLocale } from '../../../core/i18n';
import { withoutTurns } from '../../../shared/plainName';
import { serve } from '../serve';
import type { Dialogs } from '../shell';
import { createDialogPages } from './dialogPages';
import type { Desk, DialogWindow, OpenDialog } from './dialogWindows';

export function createMessageBoxes(desk: Desk, openDialog: OpenDialog): Dialogs['message'] {
  const boxes = createDialogPages<{ question: MessageQuestion; dialog: DialogWindow<number> }>();

  serve(desk, messageBoxMembers, {
    messageQuestion: caller => boxes.of(caller).question,
    pressButton(caller, button) {
      const { question, dialog } = boxes.of(caller);
      if (question.buttons[button] !== undefined) dialog.answer(button);
    },
  });

  return async (owner, { settled, ...box }) => {
    const cancel = box.cancel ?? box.buttons.length - 1;
    const dialog = openDialog<number>(owner, box.title, 'shell/dialogs/message');
    dialog.block();
    const [message, detail] = [withoutTurns(box.message), box.detail && withoutTurns(box.detail)];
    const question = { ...box, message, detail, main: box.main ?? 0, cancel, locale: coreLocale() };
    boxes.add(dialog.view, { question, dialog });
    settled?.addEventListener('abort', () => dialog.answer(cancel));
    return (await dialog.answered) ?? cancel;
  };
}
