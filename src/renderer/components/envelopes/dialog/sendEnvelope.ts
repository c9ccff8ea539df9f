import type { Opening } from '../../../../core/envelopes/envelope';
import { t } from '../../../i18n';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { takesSaved } from '../../files/incoming/takesSaved';
import { saveCopy } from '../../files/saving/saveCopy';
import { messageFile } from '../../files/sending/messageFile';
import { mailOutcome, openMessage } from '../../files/sending/openMessage';
import { openingOf } from './envelopeForm';
import { type EnvelopeOrder, envelopeFileName, type MadeEnvelope, makeEnvelope, titleOf } from './makeEnvelope';

export interface Sending extends Pick<EnvelopeOrder, 'form' | 'signer'> {
  /** Of the open document as a piece. */
  documentName: string;
}

/** With the open document, as it is at this moment. Null when it may not join, or the user doesn't want the pieces as they are. */
async function orderOf(app: ActionWindow, { form, signer, documentName: name }: Sending) {
  if (!(await takesSaved(app, form.files))) return null;
  const file = form.joinsDocument ? await messageFile(app) : undefined;
  if (file === null) return null;
  const order: EnvelopeOrder = { form, signer, document: file && { name, bytes: file.bytes } };
  return { order, lacks: file?.lacks };
}

const withNotes = (...sentences: (string | undefined)[]) => sentences.filter(Boolean).join(' ');

/** Answers whether it is on the disk. */
export async function saveEnvelope(app: ActionWindow, sending: Sending) {
  const { form } = sending;
  const { order, lacks } = (await orderOf(app, sending)) ?? {};
  if (!order) return false;
  return saveCopy(app, {
    of: 'otherFile',
    name: envelopeFileName(form),
    // The open document was looked through as a piece.
    make: async app => ({ ...(await makeEnvelope(app, order)), removedTexts: [] }),
    says: ({ note }, where) => withNotes(savedText(form.kind === 'portfolio', openingOf(form), where), note, lacks),
  });
}

function savedText(isPortfolio: boolean, opening: Opening, where: string) {
  if (isPortfolio) return t('Porte-documents enregistré : {where}.', { where });
  return opening === 'password'
    ? t('Enveloppe sécurisée enregistrée : {where}. Communiquez son mot de passe à part.', { where })
    : t('Enveloppe sécurisée enregistrée : {where}.', { where });
}

/** What goes into a message; null as for `orderOf`. */
export async function prepareEnvelope(app: ActionWindow, sending: Sending): Promise<MadeEnvelope | null> {
  const { order, lacks } = (await orderOf(app, sending)) ?? {};
  if (!order) return null;
  const made = await makeEnvelope(app, order);
  return { ...made, note: withNotes(made.note, lacks) };
}

/** Answers whether the user is done with it: not after a cancelled message, or a failure, of which he knows. */
export async function mailEnvelope(app: AppWindow, { form }: Sending, { bytes, letter, note }: MadeEnvelope) {
  const answer = await openMessage(app, {
    send: mail => mail.send(envelopeFileName(form), bytes, { subject: titleOf(form), body: letter }),
    says: answer =>
      answer.result === 'sent' && openingOf(form) === 'password'
        ? t('« {sent} » a été remis à votre messagerie. Communiquez le mot de passe à part.', { sent: answer.name })
        : mailOutcome(answer),
    lacks: note,
    isOther: true,
  });
  return !!answer && answer.result !== 'cancelled';
}
