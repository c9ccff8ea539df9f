import { unlessAborted } from '../../pdf/workers/unlessAborted';
import type { ActionWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { documentState } from '../document/document';

/** The comments of a long file are still being read for a while. */
export const allCommentsRead = (app: ActionWindow) =>
  unlessAborted(
    app.signal,
    until(app, documentState, ({ commentsRead }) => commentsRead),
  );
