/*
 * Shows a status message once a zone has been drawn, provided the page state already holds that
 * zone and aboutGoingWhole has something to say about it.
 */
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import { documentState } from '../../state/document/document';
import { setStatus } from '../../state/frame/status';
import { aboutGoingWhole } from '../../state/redaction/goingWhole';
import type { AppWindow } from '../../window/appWindow';

/** Once a zone is drawn. */
export function tellGoingWhole(app: AppWindow, page: PageRef, zone: Rect) {
  // The test is by object identity, so pass the very Rect stored in redactions; an equal copy
  // isn't found and nothing is told.
  const isMarked = app.get(documentState).pages.some(({ redactions }) => redactions.includes(zone));
  const message = isMarked && aboutGoingWhole(app, [[page, zone]]);
  if (message) setStatus(app, message);
}
