import { mkdir, readFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import type { MailResult } from '../../../bridge/mail';
import type { PrintRunResult, printWindowMembers } from '../../../bridge/printWindow';
import { normalizeProfile } from '../../../core/printProfiles/normalizeProfile';
import { jobDocumentName, printFileName } from '../../../core/printProfiles/printNames';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import type { SignatureRequest, SignatureResult } from '../../../core/signing/request';
import { describeError } from '../../../shared/describeError';
import { t } from '../../i18n';
import { writeDocument } from '../../saving/documentWrite';
import { documentsFolder } from '../../shell/dialogs/places';
import type { OwnWindow } from '../../shell/ownWindow';
import type { PageHandlers } from '../../shell/serve';
import type { Shell } from '../../shell/shell';
import type { StatusArea } from '../../system/statusIcon/statusIcon';
import type { PrintProfilesFile } from '../profiles/printProfilesFile';
import type { ReceivedPrint } from '../spool/spoolWatcher';
import type { CallPrintThread } from '../thread/startPrintThread';
import { createPrintWindows } from '../window/printWindows';

export interface PrintServiceNeeds {
  shell: Shell;
  profiles: PrintProfilesFile;
  status: StatusArea;
  call: CallPrintThread;
  /** In the window in front, or in a new one. */
  openInEditor(path: string): void;
  /** `parentWindow` owns what asks for a code. */
  sign(request: SignatureRequest, parentWindow?: string): Promise<SignatureResult>;
  /** Opens a new message and waits until the user has dealt with it. */
  mail(path: string, subject: string): Promise<MailResult>;
}

interface PrintJob extends ReceivedPrint {
  id: string;
  name: string;
  pages: number;
  window?: OwnWindow | undefined;
}

/** Makes finished PDFs of received prints, after a look at the print window or at once. */
export function createPrintService({ shell, profiles, status, call, openInEditor }: PrintServiceNeeds) {
  const jobs = new Map<string, PrintJob>();
  let count = 0;

  const { openWindow, handlers: windowHandlers } = createPrintWindows(shell);

  async function receivePrint(print: ReceivedPrint) {
    const pages = await call('countPages', await readFile(print.path));
    const name = print.jobName ? jobDocumentName(print.jobName) : basename(print.path).replace(/\.pdf$/i, '');
    const job: PrintJob = { ...print, id: String(++count), name, pages };
    jobs.set(job.id, job);
    const { profiles: list, defaultId } = await profiles.loadPrintProfiles();
    const profile = (list.find(({ id }) => id === defaultId) ?? list[0]) as PrintProfile;
    if (profile.ask) {
      job.window = openWindow({ mode: 'job', job: job.id }, t('Impression « {name} » — Ostrel PDF', { name }));
      job.window.window.onClosed(() => {
        job.window = undefined;
      });
      return;
    }
    const { ok, path = '', message } = await runPrintJob(job.id, profile);
    status.notify({
      title: ok ? t('PDF créé') : t('Impression non traitée'),
      text: ok ? basename(path) : message,
      ...(ok && { onClick: () => openInEditor(path) }),
    });
  }

  async function runPrintJob(id: string, profile: PrintProfile): Promise<PrintRunResult> {
    const job = jobs.get(id);
    if (!job) return { ok: false, message: t('Impression introuvable (déjà traitée ?).'), notes: [] };
    try {
      const pdf = await readFile(job.path);
      const { bytes, notes } = await call('applyPrintProfile', pdf, profile, { jobName: job.jobName || job.name });
      const names = { name: job.name, profile: profile.name, date: new Date() };
      const folder = profile.output.folder || (await documentsFolder());
      const path = join(folder, printFileName(profile.output.fileName, names));
      await mkdir(dirname(path), { recursive: true });
      await writeDocument(path, [bytes]);
      if (profile.after.open) openInEditor(path);
      jobs.delete(id);
      return { ok: true, path, message: t('PDF créé : {target}', { target: path }), notes };
    } catch (error) {
      return { ok: false, message: t('Création impossible : {x}', { x: describeError(error).message }), notes: [] };
    }
  }

  const handlers: PageHandlers<typeof printWindowMembers> = {
    printJob(_caller, id) {
      const job = jobs.get(id);
      return job ? { id, name: job.name, jobName: job.jobName, pages: job.pages } : null;
    },
    printSettings: async () => ({
      ...(await profiles.loadPrintProfiles()),
      cloud: {},
      documents: await documentsFolder(),
      passwordsStored: true,
    }),
    savePrintProfiles: (_caller, { defaultId, ...stored }) =>
      profiles.savePrintProfiles({ defaultId, profiles: stored.profiles.map(normalizeProfile) }),
    runPrintJob: (_caller, id, profile) => runPrintJob(id, normalizeProfile(profile)),
    openPrintRaw(_caller, id) {
      const job = jobs.get(id);
      if (job) openInEditor(job.path);
      job?.window?.close();
    },
    ...windowHandlers,
  };

  let profilesWindow: OwnWindow | undefined;
  function openProfilesWindow() {
    if (profilesWindow) return profilesWindow.window.raise();
    profilesWindow = openWindow({ mode: 'profiles' }, t('Profils d’impression — Ostrel PDF'));
    profilesWindow.window.onClosed(() => {
      profilesWindow = undefined;
    });
  }

  return { handlers, receivePrint, openProfilesWindow };
}
