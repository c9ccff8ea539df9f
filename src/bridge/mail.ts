import type { NewFile } from './files';
import { type Argument, bytes, flag, listOf, optional, request, text } from './member';

/**
 * The user's mail program has the message, which he has sent, saved or may still be writing; he has given it up; or no mail
 * program could offer it: then he sees the file.
 */
export type MailResult = 'sent' | 'cancelled' | 'unavailable';

export interface MailRecipient {
  /** May be empty. */
  name: string;
  address: string;
}
export interface MailExtras {
  /** Without one, the name of the file. */
  subject?: string | undefined;
  body?: string | undefined;
  to?: MailRecipient[] | undefined;
  /** The bytes are those of a TIFF picture, not of a PDF. */
  tiff?: boolean | undefined;
}

const recipient: Argument<MailRecipient> = value => {
  const { name, address }: Partial<MailRecipient> = Object(value);
  return { name: text()(name), address: text()(address) };
};
const extras: Argument<MailExtras> = value => {
  const { subject, body, to, tiff }: MailExtras = Object(value);
  return {
    subject: optional(text())(subject),
    body: optional(text())(body),
    to: optional(listOf(recipient))(to),
    tiff: flag(tiff),
  };
};
const attachment: Argument<NewFile> = value => {
  const file: Partial<NewFile> = Object(value);
  return { name: text()(file.name), bytes: bytes(file.bytes) };
};

export const mailMembers = {
  /** Opens a new message with this document. `name` is that of its attachment, as the message has it. */
  mailDocument: request(text(), bytes, extras).answers<{ result: MailResult; name: string }>(),
  /** Writes a message with several files, whose names keep their extensions. */
  mailDocuments: request(listOf(attachment), extras).answers<{ result: MailResult; names: string[] }>(),
};
