/*
 * Mounts the properties dialog while the `fieldEditing` slice holds a `dialog`, and imports its
 * code only when it is needed.
 */
import { fieldEditing } from '../../../state/forms/fieldUi';
import type { Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { lateDialog } from '../../kit/dialogs/lateDialog';

const Host = lateDialog(() => import('./FieldDialogHost'));

export const fieldPropertiesFeature: Feature = {
  dialogs: { fieldProperties: () => useSlice(fieldEditing).dialog && <Host /> },
};
