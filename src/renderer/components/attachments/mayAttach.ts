import { documentState, followNotice } from '../../state/document/document';
import { authorRights } from '../../state/document/protection';
import { setNotice, setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';
import { descriptionOf } from '../../window/dispatch';
import { derive } from '../../window/slices';

/** The list of attachments can be changed in this window, and its author allows it. */
export const attachmentsEditable = derive(
  ({ get }) => [get(documentState).following, get(authorRights).modificationDenied],
  (following, denied) => !following && !denied,
);

/** Says why, when it can't. */
export function mayAttach(app: AppWindow): boolean {
  if (app.get(attachmentsEditable)) return true;
  if (app.get(documentState).following) setStatus(app, followNotice);
  else setNotice(app, descriptionOf(app, 'attachFile') ?? '');
  return false;
}
