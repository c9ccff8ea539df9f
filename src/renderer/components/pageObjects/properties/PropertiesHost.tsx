/*
 * Holds which object has its properties shown, in a slice that the object menu fills, and renders
 * the dialog while there is one.
 */
import type { PageObject } from '../../../../core/pageObjects/pageObject';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { defineSlice } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';

/**
 * Loaded on demand, so the dialog's code isn't needed until properties are first asked for.
 */
const ShownProperties = lateDialog(() => import('./ShownProperties'));

/** The object whose properties are shown, with its page. */
export const objectProperties = defineSlice({ shown: null as { pageId: string; object: PageObject } | null });

export function PropertiesHost() {
  const app = useAppWindow();
  const { shown } = useSlice(objectProperties);
  return shown && <ShownProperties {...shown} onClose={() => app.set(objectProperties, { shown: null })} />;
}
