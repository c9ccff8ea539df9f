/*
 * Picks the dialog that the shared state asks for: the label form, the changes if their data is
 * there, and otherwise the list of versions.
 */
import { versionsUi } from '../../state/versions';
import { useSlice } from '../../window/hooks';
import { ChangesDialog } from './ChangesDialog';
import { LabelDialog } from './LabelDialog';
import { VersionsDialog } from './VersionsDialog';

export default function VersionsHost() {
  const { open, changes } = useSlice(versionsUi);
  if (open === 'label') return <LabelDialog />;
  return open === 'changes' && changes ? <ChangesDialog {...changes} /> : <VersionsDialog />;
}
