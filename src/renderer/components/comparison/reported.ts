import type { CompareOutcome } from '../../../core/comparison/difference';
import { markedNote } from '../../../core/comparison/report/withoutMarked';
import { allCommentsRead } from '../../state/comments/allCommentsRead';
import { comparison } from '../../state/comparison/comparison';
import { setNotice, setStatus } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';

/** The comparison that a report tells of. Marks for redaction of other programs come with the comments, and count in it. */
export async function reported(app: ActionWindow) {
  await allCommentsRead(app);
  await until(app, comparison, ({ running }) => !running);
  return app.get(comparison);
}

/** With what the report leaves out. */
export function tellReport(app: AppWindow, done: string, outcome: CompareOutcome) {
  const left = markedNote(outcome);
  if (left) setNotice(app, `${done.replace(/[^.]$/, '$&.')} ${left}`);
  else setStatus(app, done);
}
