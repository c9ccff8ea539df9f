/*
 * Makes the attachment while the dialog's work runs, then opens a message with it. If no file
 * comes out of the first step, no message is opened.
 */
import { pagesAt } from '../../../core/document/pageList';
import { withoutPdf } from '../../../shared/fileName';
import { documentState } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import { type MessageFile, messageFile } from '../files/sending/messageFile';
import { mailOutcome, openMessage } from '../files/sending/openMessage';
import type { DialogWork } from '../kit/dialogs/useDialogWork';

export interface MailChoice {
  /** From 1, in their order. */
  pages: readonly number[];
  /** Of the attachment, with ".pdf". */
  name: string;
}

/** The dialog stays until the attachment is made. */
export async function sendByMail(app: AppWindow, { pages, name }: MailChoice, work: Pick<DialogWork, 'start'>) {
  // The callback answers merely whether there is a file, so the file itself gets out through this
  // variable.
  let file: MessageFile | null = null;
  const isReady = await work.start(async app => {
    // Page numbers become pages of the current document, and "Devis.pdf" gives the title "Devis".
    file = await messageFile(app, { pages: pagesAt(app.get(documentState).pages, pages), title: withoutPdf(name) });
    return !!file;
  });
  // Comes after the awaited work, so the dialog need not wait for the user to finish the message.
  if (isReady && file) await sendFile(app, name, file);
}

const sendFile = (app: AppWindow, name: string, { bytes, lacks }: MessageFile) =>
  openMessage(app, { send: mail => mail.send(name, bytes, {}), says: mailOutcome, lacks });
