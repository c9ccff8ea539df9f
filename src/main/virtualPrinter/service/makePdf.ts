import { readFile } from 'node:fs/promises';
import type { MailResult } from '../../../bridge/mail';
import type { PrintRunResult } from '../../../bridge/printWindow';
import { willEncrypt } from '../../../core/printProfiles/applying/willEncrypt';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { fileName } from '../../../shared/fileName';
import { createQueue } from '../../../shared/queue';
import { reasonOf } from '../../../shared/reasonOf';
import { fillFreeName } from '../../folders/freeNames';
import { t } from '../../i18n';
import { writeDocument, writeErrorMessage } from '../../saving/documentWrite';
import { documentQueue } from '../../saving/writeQueue';
import type { Dialogs, ShellWindow } from '../../shell/shell';
import { selectInFolder } from '../../system/openWithSystem';
import type { PrintProfilesFile } from '../profiles/printProfilesFile';
import type { ReceivedPrint } from '../spool/spoolWatcher';
import type { CallPrintThread } from '../thread/startPrintThread';
import { copyToCloud } from './cloudCopy';
import { readNamedFile } from './readNamedFile';
import { type Sign, signPrint } from './signPrint';
import { targetPath } from './targetPath';

export interface PdfMakerNeeds {
  dialogs: Pick<Dialogs, 'saveFile'>;
  profiles: Pick<PrintProfilesFile, 'withPasswords'>;
  call: CallPrintThread;
  sign: Sign;
  /** In the window in front, or in a new one. */
  openInEditor(path: string): void;
  /** Opens a new message and waits until the user has dealt with it. */
  mail(path: string, subject: string): Promise<MailResult>;
}

interface Order extends ReceivedPrint {
  /** Of the printed document. */
  name: string;
  profile: PrintProfile;
  /** Above which the user is asked. He may close it meanwhile. */
  window(): ShellWindow | null;
  /** The PDF is there: whatever fails afterwards, the print is not made again. */
  onWritten(needsPassword: boolean): void;
}

/** Makes finished PDFs of received prints, signed, copied, opened and mailed as their profiles say. Never fails. */
export function createPdfMaker({ dialogs, profiles, call, sign, openInEditor, mail }: PdfMakerNeeds) {
  /** One thread works on all prints. So none has to be in memory before its turn. */
  const inTurn = createQueue();

  function applyProfile({ path, jobName, name }: Order, profile: PrintProfile) {
    return inTurn(async () => {
      const [letterhead, merge] = await Promise.all(
        // A note says which one is missing.
        [profile.letterhead, profile.after.merge].map(file => file && readNamedFile(file.path).catch(() => undefined)),
      );
      const named = { letterhead: letterhead ?? undefined, merge: merge ?? undefined };
      return call('applyPrintProfile', await readFile(path), profile, { jobName: jobName || name, ...named });
    });
  }

  /** Writes the PDF, and gives its path; null when the user has chosen none. */
  async function write(order: Order, notes: string[]) {
    const profile = await profiles.withPasswords(order.profile);
    const applied = await applyProfile(order, profile);
    notes.push(...applied.notes);
    const parentWindow = order.window()?.handle() ?? null;
    const pdf = await signPrint(applied.bytes, profile, { sign, parentWindow, notes });
    const path = await targetPath(profile, order.name, { dialogs, window: order.window() });
    if (!path) return null;
    const written = await writeTo(path, pdf, profile.output.autoSave);
    order.onWritten(willEncrypt(profile) && !!profile.security?.userPassword);
    return written;
  }

  async function finish(path: string, { after }: PrintProfile, notes: string[]) {
    if (after.cloud !== 'none') notes.push(...(await copyToCloud(path, after.cloud, after.cloudFolder)));
    if (after.open) openInEditor(path);
    if (!after.email) return;
    const result = await mail(path, fileName(path).replace(/\.pdf$/i, ''));
    if (result !== 'unavailable') return;
    notes.push(t('Aucune messagerie compatible : le PDF est montré dans l’Explorateur, à glisser dans un message.'));
    await selectInFolder(path);
  }

  return async (order: Order): Promise<PrintRunResult> => {
    const notes: string[] = [];
    let path: string | null;
    try {
      // As a write of its own, for which the program waits before it ends.
      path = await documentQueue.run(`${order.path}.pdf`, () => write(order, notes));
    } catch (error) {
      return { ok: false, message: t('Création impossible : {x}', { x: reasonOf(error) }), notes };
    }
    if (!path) return { ok: false, message: t('Enregistrement annulé.'), notes };
    await finish(path, order.profile, notes).catch(error => notes.push(reasonOf(error)));
    return { ok: true, path, message: t('PDF créé : {target}', { target: path }), notes };
  };
}

/** The path that it has got: where nobody was asked, it replaces no other file. */
async function writeTo(path: string, pdf: readonly Uint8Array[], mustBeFree: boolean) {
  let target = path;
  try {
    if (!mustBeFree) await writeDocument(path, pdf);
    else {
      await fillFreeName(path, free => {
        target = free;
        return writeDocument(free, pdf);
      });
    }
    return target;
  } catch (cause) {
    throw new Error(writeErrorMessage(cause, target), { cause });
  }
}
