import type { PlatformFile } from '../../../bridge/documents';
import type { PrintRunResult, printWindowMembers } from '../../../bridge/printWindow';
import { normalizeProfile } from '../../../core/printProfiles/normalizeProfile';
import type { PrintProfile } from '../../../core/printProfiles/printProfile';
import { fileName } from '../../../shared/fileName';
import { inTime } from '../../files/inTime';
import { t } from '../../i18n';
import { logError } from '../../journal/errorLog';
import type { PageHandlers } from '../../shell/serve';
import type { Shell, ShellWindow, View } from '../../shell/shell';
import type { StatusArea } from '../../system/statusIcon/statusIcon';
import type { PrintProfilesFile } from '../profiles/printProfilesFile';
import { createProfilesWindow } from '../profiles/profilesWindow';
import type { ReceivedPrint } from '../spool/spoolWatcher';
import { createPrintWindows } from '../window/printWindows';
import { createPdfMaker, type PdfMakerNeeds } from './makePdf';
import { createPrintJobs, type PrintJob } from './printJobs';
import { readNamedFile } from './readNamedFile';

export interface PrintServiceNeeds extends Omit<PdfMakerNeeds, 'dialogs' | 'profiles' | 'openInEditor'> {
  /** The program's profile folder. */
  profile: string;
  shell: Shell;
  profiles: PrintProfilesFile;
  status: StatusArea;
  countPages(path: string): Promise<number>;
  /** In the window in front, or in a new one: `onSeen` is called once that is on the screen. */
  openInEditor(path: string, onSeen?: () => void): void;
  /** As a document that lies on no disk yet. Settles once its page has it. */
  openUnsaved(file: PlatformFile, onSeen: () => void): Promise<void>;
}

const MOST_FAILURES = 2;
/** In ms. A damaged or endless PDF keeps no window from opening, neither its own nor the next ones. */
const LONGEST_COUNT = 2000;

/** Makes finished PDFs of received prints, after a look at the print window or at once. */
export function createPrintService({
  profile: folder,
  shell,
  profiles,
  status,
  countPages,
  ...needs
}: PrintServiceNeeds) {
  const { openInEditor, openUnsaved } = needs;
  const jobs = createPrintJobs(folder);
  /** Prints whose windows went with the browser. */
  const lost = new Set<PrintJob>();
  const windows = createPrintWindows(shell);
  const profilesWindow = createProfilesWindow(windows, profiles);
  const makePdf = createPdfMaker({
    ...needs,
    profiles,
    dialogs: shell.dialogs,
    openInEditor: path => openInEditor(path, raiseNext),
  });
  const inWork = new Set<Promise<unknown>>();
  /** Of a print: the one that had the keyboard last. */
  let front: ShellWindow | undefined;

  /** A document that a print has opened would hide the windows of the others. */
  function raiseNext() {
    const open = jobs.all().flatMap(({ window }) => window?.window ?? []);
    (open.find(window => window === front) ?? open[0])?.raise();
  }
  function show(job: PrintJob) {
    if (job.window) job.window.window.raise();
    else windows.whenRoom(() => openWindow(job));
  }
  function openWindow(job: PrintJob) {
    lost.delete(job);
    if (job.window || !jobs.get(job.id)) return;
    const title = t('Impression « {name} » — Ostrel PDF', { name: job.name });
    const own = windows.openWindow({ mode: 'job', job: job.id }, title);
    let hasFailed = false;
    job.pages ??= inTime(countPages(job.path), LONGEST_COUNT).catch(() => 0);
    job.window = own;
    own.window.onFocused(() => {
      front = own.window;
    });
    own.onFailed(reason => {
      hasFailed = true;
      logError({ source: 'impression', message: 'La fenêtre d’impression s’est arrêtée', detail: reason });
    });
    own.window.onClosed(() => {
      job.window = undefined;
      // Whoever ends the program finds his prints again.
      if (shell.ending) return void lost.add(job);
      raiseNext();
      if (hasFailed) void reopen(job);
      // What is being made goes on.
      else if (!job.making) jobs.forget(job);
    });
  }

  /** After a failure of its page, which also takes away the dialog that asks for a place. */
  async function reopen(job: PrintJob) {
    job.failures++;
    const made = await job.making;
    if (made?.ok) return;
    if (job.failures < MOST_FAILURES) show(job);
    else tell(job, { ok: false, message: t('La fenêtre d’impression s’est arrêtée : cliquez ici pour la rouvrir.') });
  }

  function tell(job: PrintJob, { ok, path, message, notes = [] }: Partial<PrintRunResult>) {
    const done = ok && path;
    status.notify({
      title: done ? t('PDF créé') : t('Impression non traitée'),
      text: done ? [fileName(path), notes.join(' ')].filter(Boolean).join(' — ') : (message ?? ''),
      onClick: () => (done ? openInEditor(path) : show(job)),
    });
  }

  /** Whoever asks again meanwhile gets the same answer: there is one PDF. */
  function make(job: PrintJob, profile: PrintProfile) {
    if (job.making) return job.making;
    const making = makePdf({
      path: job.path,
      jobName: job.jobName,
      name: job.name,
      profile,
      window: () => job.window?.window ?? null,
      onWritten: needsPassword => jobs.forget(job, needsPassword),
    }).finally(() => {
      job.making = undefined;
      inWork.delete(making);
    });
    job.making = making;
    inWork.add(making);
    return making;
  }

  async function receivePrint(print: ReceivedPrint) {
    jobs.keep(print);
    const { profiles: list, defaultId } = await profiles.loadPrintProfiles();
    const profile = list.find(({ id }) => id === defaultId) ?? list[0];
    const job = jobs.register(print);
    if (profile && !profile.ask) return tell(job, await make(job, profile));
    for (const earlier of lost) show(earlier);
    show(job);
  }

  /**
   * All without an answer, also those of an earlier run. Each gets its window, whatever its profile says: it may have
   * brought the program down, or its notification has gone unseen.
   */
  async function showWaitingPrints() {
    // There is no screen any more.
    if (shell.ending) return;
    await jobs.bringBack();
    for (const job of jobs.all()) if (!job.window && !job.making) show(job);
  }

  /** Each window has its print, and no other. */
  function jobOf(page: View, id: string) {
    windows.checkPage(page);
    const job = jobs.get(id);
    return job?.window?.view === page ? job : undefined;
  }
  const handlers: PageHandlers<typeof printWindowMembers> = {
    async printJob({ view }, id) {
      const job = jobOf(view, id);
      return job ? { id, name: job.name, jobName: job.jobName, pages: (await job.pages) ?? 0 } : null;
    },
    async runPrintJob({ view }, id, profile) {
      const job = jobOf(view, id);
      if (!job) return { ok: false, message: t('Impression introuvable (déjà traitée ?).'), notes: [] };
      const wanted = normalizeProfile(profile);
      const result = await make(job, wanted);
      const { open, email } = wanted.after;
      // The print's window closes by itself then, and nothing else would say where the PDF is.
      const isUnseen = result.ok && !result.notes.length && !open && !email;
      if (isUnseen || !view.alive) tell(job, result);
      // The document that it has opened would hide what it has to say.
      else if (result.notes.length) job.window?.window.raise();
      return result;
    },
    async openPrintRaw({ view }, id) {
      const job = jobOf(view, id);
      if (!job) return;
      const bytes = await readNamedFile(job.path);
      // The print's file goes after a week: whoever works on it must choose a place.
      jobs.handOver(job, () => openUnsaved({ name: `${job.name}.pdf`, bytes, unsaved: true }, raiseNext));
      job.window?.close();
    },
    ...profilesWindow.handlers,
    ...windows.handlers,
  };

  /** Settles once all PDFs are written, copied and mailed, or have failed. */
  const whenMade = () => Promise.all(inWork);

  return {
    handlers,
    receivePrint,
    showWaitingPrints,
    whenMade,
    openProfilesWindow: profilesWindow.open,
    takePrint: jobs.take,
    wantedPrints: jobs.wantedPrints,
    /** For the end of the program: the user is not done with his prints as long as one is open, made, copied or mailed. */
    async whenAnswered() {
      await windows.whenClosed();
      await whenMade();
    },
  };
}
