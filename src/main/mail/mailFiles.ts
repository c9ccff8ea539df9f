import { basename } from 'node:path';
import type { MailExtras, MailRecipient, MailResult } from '../../bridge/mail';
import { t } from '../i18n';
import { runTool as realTool } from '../tools/runTool';
import { toolResult } from '../tools/toolAnswer';

/** What the system's mail interface answers. */
const RESULTS = new Map<unknown, MailResult>([
  [0, 'sent'],
  [1, 'cancelled'],
]);

/** In UTF-16 units, with its name: of a longer variable a program gets only a part on Windows, and nobody notices. */
const LONGEST_VARIABLE = 32_700;

/** Opens a new message in the user's mail program, with these files. It only fails when the message is too long for that. */
export async function mailFiles(
  paths: readonly string[],
  subject: string,
  { body = '', to = [] }: Pick<MailExtras, 'body' | 'to'> = {},
  runTool = realTool,
): Promise<MailResult> {
  // The program takes one attachment a line.
  const files = paths.filter(path => path && !/[\r\n]/.test(path));
  if (files.length === 0) return 'unavailable';
  const env = {
    OSTREL_MAIL_PATH: files.join('\n'),
    OSTREL_MAIL_NAME: files.map(path => basename(path)).join('\n'),
    OSTREL_MAIL_SUBJECT: withoutNull(subject),
    OSTREL_MAIL_BODY: withoutNull(body),
    OSTREL_MAIL_TO: withoutNull(recipientLines(to)),
  };
  if (Object.entries(env).some(entry => entry.join('=').length > LONGEST_VARIABLE))
    throw new Error(
      t(
        'Ce message est trop long pour être préparé dans votre messagerie : raccourcissez son texte, ou répartissez les destinataires et les pièces jointes sur plusieurs messages.',
      ),
    );
  try {
    // The user writes as long as he likes.
    return RESULTS.get(toolResult(await runTool('courriel', [], { timeout: 0, env })).mapi) ?? 'unavailable';
  } catch {
    return 'unavailable';
  }
}

/** For services that have written their file themselves. */
export const mailPdf = (path: string, subject: string, extras?: Pick<MailExtras, 'body' | 'to'>) =>
  mailFiles([path], subject, extras);

/** A null would end the text for the system, which refuses it. */
const withoutNull = (text: string) => text.replaceAll('\0', '');

function recipientLines(recipients: readonly MailRecipient[]) {
  const inLine = (text: string) => text.replace(/[\t\r\n]+/g, ' ').trim();
  return recipients
    .map(({ name, address }) => ({ name: inLine(name), address: inLine(address) }))
    .filter(({ address }) => address)
    .map(({ name, address }) => `${name || address}\t${address}`)
    .join('\n');
}
