import { unlockWith } from '../../../core/pdf/encryption/passwords';
import type { Queue } from '../../../shared/queue';
import { t } from '../../i18n';
import { createPauses } from '../drawing/inTurn';
import { isCertificateError, isPasswordError } from '../opening/describeLoadError';
import { encryptionOf } from '../opening/readSource';
import { unlessAborted } from '../workers/unlessAborted';
import { asBlob } from './deliverResults';
import type { FileInWork } from './fileInWork';
import type { BatchWatch } from './runBatch';

const MOST_QUESTIONS = 3;

/** Nobody has given the password of a file. */
export class LockedError extends Error {}

interface Asking extends Pick<BatchWatch, 'askPassword' | 'signal'> {
  onStep(text: string): void;
  /** One question at a time. */
  ask: Queue;
  /** The file leaves its room to others until the answer comes. */
  wait<Answer>(answer: Promise<Answer>): Promise<Answer>;
}

/** Works on a file, once more with each password that the user gives for it. No other file ever gets these. */
export async function withPassword<Result>(
  file: FileInWork,
  { askPassword, signal, onStep, ask, wait }: Asking,
  work: (file: FileInWork) => Promise<Result>,
): Promise<Result> {
  let asked = 0;
  for (;;) {
    try {
      return await work(file);
    } catch (error) {
      signal.throwIfAborted();
      if (isCertificateError(error))
        throw new Error(
          t(
            'chiffré pour certaines personnes : ouvrez-le dans l’éditeur, avec le certificat de l’une d’elles, pour le traiter',
          ),
        );
      if (!isPasswordError(error)) throw error;
    }
    if (!askPassword) throw new Error(t('protégé par un mot de passe : ouvrez-le dans l’éditeur pour le traiter'));
    const password = await rightPassword(askPassword);
    if (password === null)
      throw new LockedError(t('protégé par un mot de passe : passé (mot de passe non donné ou faux)'));
    file.password = password;
  }

  async function rightPassword(askPassword: NonNullable<BatchWatch['askPassword']>) {
    const encryption = await encryptionOf(file.bytes, createPauses());
    // Hundreds of files may wait for theirs.
    const content = asBlob(file.bytes);
    file.bytes = new Uint8Array();
    onStep(t('Mot de passe demandé…'));
    // Whoever mistyped it wants to try again before he is asked about another file.
    const answer = ask(async () => {
      while (asked < MOST_QUESTIONS && !signal.aborted) {
        const password = await askPassword(file.name, asked++ > 0);
        if (password === null || !encryption?.isKnown || unlockWith(encryption, password)) return password;
      }
      return null;
    });
    const password = await wait(unlessAborted(signal, answer));
    file.bytes = new Uint8Array(await content.arrayBuffer());
    return password;
  }
}
