/*
 * Shows the index manager in its window and closes it by setting isManaged to false.
 */
import { textIndexState } from '../../../state/search/textIndexes';
import { useAppWindow } from '../../../window/hooks';
import { IndexManagerDialog } from './IndexManagerDialog';

export default function IndexManagerHost() {
  const app = useAppWindow();
  return <IndexManagerDialog onClose={() => app.set(textIndexState, { isManaged: false })} />;
}
