import { createReadStream, existsSync } from 'node:fs';
import { stat, unlink } from 'node:fs/promises';
import { describeError } from '../../shared/describeError';
import { fileName } from '../../shared/fileName';
import { mainLocale, t } from '../i18n';
import { logError } from '../journal/errorLog';
import { note } from '../journal/journal';
import { profileFolder } from '../profile';
import type { Dialogs, MessageBox, ShellWindow } from '../shell/shell';
import { documentWriteOptions, writeDocument, writeErrorMessage } from './documentWrite';
import { fingerprint, type InterruptedRewrite, interruptedRewrites } from './interruptedRewrites';
import { documentQueue } from './writeQueue';

/**
 * At the start: a rewrite in place that did not come to its end has left an incomplete file. The user is offered the copy
 * of the former one. About a file that turns out to be whole nothing is asked.
 */
export async function offerCopies(dialogs: Dialogs, window: ShellWindow) {
  const rewrites = interruptedRewrites(profileFolder());
  for (const rewrite of rewrites.list()) {
    // No question once the file has been written whole: by the user, or from an earlier copy.
    const isOpen = () => rewrites.list().some(({ copie }) => copie === rewrite.copie);
    try {
      const settled =
        (await isWhole(rewrite)) ||
        !(await documentQueue.run(rewrite.fichier, isOpen)) ||
        (await offerCopy(rewrite, box => dialogs.message(window, box)));
      if (settled) rewrites.remove(rewrite.copie);
    } catch (error) {
      logError({ source: 'enregistrement', ...describeError(error) });
    }
  }
}

/** The copy then goes. */
async function isWhole({ fichier, copie, empreinte }: InterruptedRewrite) {
  if (!existsSync(copie)) return true;
  if (empreinte) {
    const present = await fingerprint(read(fichier)).catch(() => undefined);
    if (present !== empreinte && present !== (await fingerprint(read(copie)))) return false;
  }
  await unlink(copie);
  return true;
}

/** False when the question is to come again. */
async function offerCopy({ fichier, copie }: InterruptedRewrite, ask: (box: MessageBox) => Promise<number>) {
  const journal = (event: string) =>
    note('AVERT', 'enregistrement', `${fileName(fichier)} · ${event}`, `${fichier}\ncopie : ${copie}`);

  journal('enregistrement inachevé, copie proposée');
  const answer = await ask(question(fichier, copie, await stateOf(fichier)));
  if (answer === RESTORE) {
    try {
      await putBack(copie, fichier);
    } catch (error) {
      journal('copie non rétablie');
      await ask(notRestored(writeErrorMessage(error, fichier), copie));
      return false;
    }
    await unlink(copie);
  }
  journal(answer === RESTORE ? 'copie rétablie' : answer === KEEP ? 'fichier gardé tel quel' : 'remis à plus tard');
  return answer !== LATER;
}

async function putBack(copy: string, target: string) {
  const chunks: Uint8Array[] = [];
  for await (const piece of read(copy)) chunks.push(piece);
  // The copy was the user's file, whatever it held.
  await writeDocument(target, chunks, { ...documentWriteOptions(target), pdf: false });
}

const read = (path: string): AsyncIterable<Uint8Array> => createReadStream(path, { highWaterMark: 1 << 20 });

/** What the user needs to see whether somebody has repaired the file since. */
const stateOf = (path: string) =>
  stat(path).then(
    ({ mtime }) =>
      t('modifié le {date}', { date: mtime.toLocaleString(mainLocale(), { dateStyle: 'long', timeStyle: 'short' }) }),
    () => t('introuvable'),
  );

const [RESTORE, KEEP, LATER] = [0, 1, 2];

const question = (path: string, backup: string, state: string): MessageBox => ({
  kind: 'warning',
  title: t('Enregistrement inachevé'),
  message: t('« {name} » est sans doute incomplet : son dernier enregistrement ne s’est pas terminé.', {
    name: fileName(path),
  }),
  detail: t(
    'Une copie d’avant cet enregistrement a été gardée.\n\n• Rétablir la copie : elle remplace le fichier. S’il est ouvert, fermez-le, puis ouvrez-le de nouveau.\n• Garder le fichier : rien ne change, et la copie reste où elle est.\n• Plus tard : la question revient au prochain démarrage.\n\nFichier ({state}) : {path}\nCopie : {backup}',
    { state, path, backup },
  ),
  buttons: [t('Rétablir la copie'), t('Garder le fichier'), t('Plus tard')],
});

const notRestored = (reason: string, backup: string): MessageBox => ({
  kind: 'error',
  title: t('Enregistrement inachevé'),
  message: reason,
  detail: t('La copie reste ici, et vous sera proposée au prochain démarrage : {backup}', { backup }),
  buttons: ['OK'],
});
