import { useAppWindow } from '../../../window/hooks';
import { FlattenDialog } from './FlattenDialog';
import { flattenUi } from './flattenUi';
import { saveFlattened } from './saveFlattened';

export default function FlattenHost() {
  const app = useAppWindow();
  return (
    <FlattenDialog onApply={choice => saveFlattened(app, choice)} onClose={() => app.set(flattenUi, { open: false })} />
  );
}
