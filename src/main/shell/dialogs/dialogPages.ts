import { t } from '../../i18n';
import type { Caller } from '../serve';
import type { View } from '../shell';

/** What belongs to each dialog's page. Every other page of the program is refused. */
export function createDialogPages<Dialog>() {
  const dialogs = new WeakMap<View, Dialog>();
  return {
    add: (view: View, dialog: Dialog) => dialogs.set(view, dialog),
    of({ view }: Caller): Dialog {
      const dialog = dialogs.get(view);
      if (!dialog) throw new Error(t('Cette page n’est pas une boîte de dialogue.'));
      return dialog;
    },
  };
}
