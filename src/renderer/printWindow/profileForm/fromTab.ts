import type { ComponentType } from 'react';
import { lateDialog } from '../../components/kit/dialogs/lateDialog';

/**
 * A dialog of the editor's own, or anything else that is made for the page of a tab. Most of such a page is loaded with
 * the first of them.
 */
export const fromTab = <Props extends object>(load: () => Promise<ComponentType<Props>>) =>
  lateDialog<Props>(async () => {
    const [Part, { inDialogWindow }] = await Promise.all([load(), import('./dialogWindow')]);
    return { default: inDialogWindow(Part) };
  });
