// An archive that the user saves and sends to the support: the workstation, the last failure and the journal.
import { mkdir, readFile } from 'node:fs/promises';
import { cpus, freemem, hostname, totalmem } from 'node:os';
import { basename, join } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { zipSync } from 'fflate';
import type { CrashCause, journalMembers, ReportOrigin } from '../../bridge/journal';
import { formatDuration, formatSize } from '../../shared/quantities';
import { SUPPORT_EMAIL } from '../../shared/support';
import { VERSION } from '../../shared/version';
import { showFolder, showInFolder } from '../files/openOutside';
import { mainLanguage, t } from '../i18n';
import { profileFolder } from '../profile';
import { writeSafely } from '../saving/safeWrite';
import { codeOf } from '../saving/writeError';
import { findPlaces } from '../shell/dialogs/places';
import type { PageHandlers } from '../shell/serve';
import type { Shell, ShellWindow, View } from '../shell/shell';
import { formerLogs, journalFolder, journalOf, masked, note } from './journal';
import { lastLines, localTime } from './journalLine';
import { latestMinidump } from './minidumps';
import { ORIGINS, type ReportInfo, reportText } from './reportText';
import { sessionStart } from './session';
import { isPackaged, windowsText } from './startupLines';

export interface ReportNeeds {
  shell: Pick<Shell, 'dialogs' | 'screens' | 'engine' | 'dumpFolder'>;
  lastCrash(): CrashCause | undefined;
  tabPages(): View[];
  accelerationSummary(): string;
  splashEnabled(): boolean;
  /** A line of settings. */
  printerSummary(): string;
  safeMode: boolean;
}

const LANGUAGE_NAMES = { fr: 'français', en: 'anglais', de: 'allemand', es: 'espagnol' };
/** A graphics process that hangs holds up no report. */
const PATIENCE_MS = 5000;

const inTime = <Facts>(asked: Promise<Facts>) =>
  Promise.race([asked.catch(() => undefined), delay(PATIENCE_MS, undefined, { ref: false })]);

export function reportFileName(host: string, at: Date) {
  const station = host.replace(/[\p{Cc}<>:"/\\|?*]+/gu, '_').trim() || 'poste';
  return `Rapport Ostrel PDF - ${station} - ${localTime(at).slice(0, 16).replace(':', 'h')}.zip`;
}

export async function openJournalFolder() {
  await mkdir(journalFolder(), { recursive: true });
  await showFolder(journalFolder());
}

/** The browser's dump of a crash is only named: it is a piece of a page's memory, where documents and passwords lie. */
export async function buildReport(needs: ReportNeeds, origin: ReportOrigin) {
  const { shell } = needs;
  const now = new Date();
  const journal = journalOf();
  const journalEnd = lastLines(journal.tail(160_000), 400);
  const logs: [name: string, bytes: Uint8Array][] = [];
  for (const path of [...journal.files(), ...formerLogs()]) {
    const text = await readFile(path, 'utf8').catch(() => '');
    if (text) logs.push([`journal/${basename(path)}`, Buffer.from(masked(text))]);
  }
  const [engine, screens = [], dump, uses = []] = await Promise.all([
    inTime(shell.engine()),
    inTime(shell.screens()),
    latestMinidump(shell.dumpFolder),
    inTime(Promise.all(needs.tabPages().map(page => page.processUse()))),
  ]);
  const cause = needs.lastCrash();

  const info: ReportInfo = {
    format: 1,
    createdAt: now.toISOString(),
    createdLocal: localTime(now),
    origin,
    cause: cause ? { ...cause, detail: masked(cause.detail) } : null,
    software: {
      version: VERSION,
      packaged: isPackaged(),
      browser: engine?.product ?? '',
      node: process.versions.node,
      language: LANGUAGE_NAMES[mainLanguage()],
      startedAt: sessionStart.toISOString(),
      uptimeMs: now.getTime() - sessionStart.getTime(),
      safeMode: needs.safeMode,
      program: masked(process.argv[1] ?? ''),
      profile: masked(profileFolder()),
      journal: masked(journal.file),
    },
    machine: {
      host: hostname(),
      windows: windowsText(),
      cpu: cpus()[0]?.model.trim() || '?',
      cores: cpus().length,
      memoryTotal: totalmem(),
      memoryFree: freemem(),
      appMemory: uses.reduce((sum, use) => sum + (use?.memoryBytes ?? 0), process.memoryUsage.rss()),
      appProcesses: uses.length + 1,
      displays: screens.map(({ bounds, scale, primary }) => ({
        width: Math.round(bounds.width * scale),
        height: Math.round(bounds.height * scale),
        scale,
        primary,
      })),
    },
    graphics: {
      acceleration: needs.accelerationSummary(),
      features: engine?.features ?? {},
      devices: engine?.devices ?? [],
      renderer: engine?.renderer ?? '',
    },
    settings: [`Écran de démarrage : ${needs.splashEnabled() ? 'affiché' : 'masqué'}`, needs.printerSummary()],
    files: logs.map(([name, { length }]) => ({ name, size: length })),
    minidump: dump ? { name: dump.name, at: dump.at.toISOString(), size: dump.size } : null,
  };
  const members = {
    'rapport.txt': Buffer.from(reportText(info, journalEnd, SUPPORT_EMAIL)),
    'rapport.json': Buffer.from(JSON.stringify(info, null, 2)),
    ...Object.fromEntries(logs),
  };
  return zipSync(members, { level: 6 });
}

export function createSupportReport(needs: ReportNeeds) {
  /** Gives its path; null when the user cancels. */
  async function saveReport(owner: ShellWindow | null, origin: ReportOrigin) {
    const places = await findPlaces();
    const folder = ['desktop', 'documents', 'home'].flatMap(
      kind => places.find(place => place.kind === kind)?.path ?? [],
    );
    const path = await needs.shell.dialogs.saveFile(owner, {
      title: t('Enregistrer le rapport'),
      proposed: join(folder[0] ?? '', reportFileName(hostname(), new Date())),
      filters: [{ name: t('Archive ZIP'), extensions: ['zip'] }],
    });
    if (path === null) return null;

    const startedAt = performance.now();
    const archive = await buildReport(needs, origin);
    await writeSafely(path, [archive]).catch(cause => {
      note('ERREUR', 'rapport', `rapport non enregistré : ${basename(path)} : ${cause.message}`);
      throw new Error(
        t('Le rapport n’a pas pu être enregistré ici ({x}). Choisissez un autre dossier, par exemple le Bureau.', {
          x: codeOf(cause),
        }),
        { cause },
      );
    });
    const facts = [basename(path), formatSize(archive.length), formatDuration(performance.now() - startedAt)];
    note('INFO', 'rapport', `rapport enregistré (depuis : ${origin}) : ${facts.join(' · ')}`);
    // The page says where it is.
    showInFolder(path).catch(() => {});
    return path;
  }

  const handlers: PageHandlers<typeof journalMembers> = {
    saveReport: ({ view }, origin) =>
      saveReport(view.window, Object.hasOwn(ORIGINS, String(origin)) ? (origin as ReportOrigin) : 'aide'),
    openJournalFolder,
  };
  return { saveReport, handlers };
}
