import { cleaningUi } from '../../state/cleaning';
import { setStatus } from '../../state/frame/status';
import { redactionNote } from '../../state/redaction/redaction';
import type { AppWindow } from '../../window/appWindow';
import { reasonToRefuse } from '../files/saving/save';

/** Lets the user choose what is to go, for a copy that may leave by mail then. A question may have named it before. */
export function openCleaning(app: AppWindow, { sends = false, wasAsked = false } = {}) {
  const refusal = reasonToRefuse(app);
  if (refusal) return setStatus(app, refusal);
  app.set(redactionNote, { isTold: true });
  app.set(cleaningUi, { choosing: { sends, wasAsked } });
}
