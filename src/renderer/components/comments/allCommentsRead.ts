import { unlessAborted } from '../../pdf/workers/unlessAborted';
import { documentState } from '../../state/document/document';
import type { ActionWindow } from '../../window/appWindow';
import { until } from '../../window/slices';

/** Those of a long file are still being read for a while. */
export const allCommentsRead = (app: ActionWindow) =>
  unlessAborted(
    app.signal,
    until(app, documentState, ({ commentsRead }) => commentsRead),
  );
