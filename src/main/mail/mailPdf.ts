import { basename } from 'node:path';
import type { MailResult } from '../../bridge/mail';
import { runTool as realTool } from '../tools/runTool';
import { toolResult } from '../tools/toolAnswer';

/** What the system's mail interface answers. */
const RESULTS = new Map<unknown, MailResult>([
  [0, 'sent'],
  [1, 'cancelled'],
]);

/** Opens a new message in the user's mail program, with this file. It never fails. */
export async function mailPdf(path: string, subject: string, runTool = realTool): Promise<MailResult> {
  // The program takes one attachment a line.
  if (/[\r\n]/.test(path)) return 'unavailable';
  try {
    const answer = await runTool('courriel', [], {
      // The user writes as long as he likes.
      timeout: 0,
      env: {
        OSTREL_MAIL_PATH: path,
        OSTREL_MAIL_NAME: basename(path),
        OSTREL_MAIL_SUBJECT: subject,
        OSTREL_MAIL_BODY: '',
        OSTREL_MAIL_TO: '',
      },
    });
    return RESULTS.get(toolResult(answer).mapi) ?? 'unavailable';
  } catch {
    return 'unavailable';
  }
}
