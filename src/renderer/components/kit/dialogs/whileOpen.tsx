import type { ComponentType } from 'react';
import { type PageDialog, pageDialogs } from '../../../state/pages/pageDialogs';
import { useAppWindow, useSlice } from '../../../window/hooks';

export interface PageDialogProps {
  onClose(): void;
}

/** For the `dialogs` of a feature: draws this one while `pageDialogs` says so. */
export const whileOpen = (Dialog: ComponentType<PageDialogProps>, ...names: PageDialog[]) =>
  function OpenPageDialog() {
    const app = useAppWindow();
    return (
      names.includes(useSlice(pageDialogs).open as PageDialog) && (
        <Dialog onClose={() => app.set(pageDialogs, { open: null })} />
      )
    );
  };
