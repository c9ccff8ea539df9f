import { sameFacts } from '../../../shared/sameFacts';
import type { FileReference } from '../../platform/batch';
import type { AppWindow } from '../../window/appWindow';

/** A scanner writes a page at a time. */
const QUIET_MS = 2000;
/** The core looks at no more at a time. */
const MOST = 500;

/** The files that nobody is writing any more. */
export async function whole(app: AppWindow, files: readonly FileReference[]) {
  const looked = files.slice(0, MOST);
  const facts = () => app.platform.fileInfo(looked.map(({ location }) => location));
  const before = await facts();
  await new Promise(resolve => setTimeout(resolve, QUIET_MS));
  const after = await facts();
  return looked.filter((_, index) => {
    const last = after[index];
    return !!last?.size && sameFacts(before[index], last);
  });
}
