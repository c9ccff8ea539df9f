// A marker lies beside the journal while the core runs. One that is found at the start tells how the last run ended.
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { isRecord } from '../../shared/json';
import { formatDuration } from '../../shared/quantities';
import { VERSION } from '../../shared/version';
import { jsonFile } from '../jsonFile';
import { logOnTime } from '../system/logOnTime';
import { flushJournal, journalFolder, note } from './journal';
import { type JournalLevel, localTime } from './journalLine';
import type { Minidump } from './minidumps';

export interface SessionMarker {
  pid: number;
  /** ISO 8601, as is `finWindows`. */
  debut: string;
  version: string;
  /** None while the program runs in the background. */
  fenetres: number;
  /** When the system told it to end. */
  finWindows?: string;
}

export const sessionStart = new Date();

export function parseMarker(value: unknown): SessionMarker | undefined {
  if (!isRecord(value)) return undefined;
  const { pid, debut, version, fenetres, finWindows } = value;
  if (typeof debut !== 'string' || Number.isNaN(Date.parse(debut))) return undefined;
  return {
    pid: typeof pid === 'number' ? pid : 0,
    debut,
    version: typeof version === 'string' ? version : '',
    fenetres: typeof fenetres === 'number' && fenetres >= 0 ? fenetres : 1,
    ...(typeof finWindows === 'string' && { finWindows }),
  };
}

const ENDS = {
  windows: ['INFO', 'terminée par la fin de la session du système'],
  redemarrage: [
    'INFO',
    'interrompue par une fermeture de session, un arrêt ou un redémarrage du système (ou une coupure)',
  ],
  'mise-a-jour': ['INFO', 'fermée pendant la mise à jour'],
  'arriere-plan': ['AVERT', 'arrêtée sans fin normale alors qu’elle tournait en arrière-plan, sans fenêtre'],
  brutale: ['ERREUR', 'arrêt brutal du logiciel (pas de fin normale)'],
} as const satisfies Record<string, readonly [JournalLevel, string]>;

export function previousEnd(marker: SessionMarker, logOnMs: number): keyof typeof ENDS {
  if (marker.finWindows) return 'windows';
  if (Date.parse(marker.debut) < logOnMs) return 'redemarrage';
  if (marker.version && marker.version !== VERSION) return 'mise-a-jour';
  return marker.fenetres > 0 ? 'brutale' : 'arriere-plan';
}

export type Session = Awaited<ReturnType<typeof beginSession>>;

/** Called only by the core that holds the profile. `abrupt` is the marker of a run that stopped for no known reason. */
export async function beginSession(inBackground = false) {
  const file = jsonFile(join(journalFolder(), 'session-en-cours.json'));
  const previous = parseMarker(file.read());
  const end = previous && previousEnd(previous, await logOnTime());
  if (previous && end) {
    const [level, words] = ENDS[end];
    const { version, debut, pid } = previous;
    const which = `${version || '?'}, ouverte le ${localTime(debut)}, processus ${pid || '?'}`;
    note(level, 'session', `session précédente (${which}) : ${words}`);
  }

  const own = { pid: process.pid, debut: sessionStart.toISOString(), version: VERSION, fenetres: inBackground ? 0 : 1 };
  function attempt(change: () => void) {
    try {
      change();
    } catch {
      // The next start then knows less of this one.
    }
  }
  attempt(() => file.write(own));
  /** Nothing more is written into the marker. */
  let hasEnded = false;

  return {
    /** Of any kind. */
    windowsAre(count: number) {
      if (count === own.fenetres || hasEnded) return;
      own.fenetres = count;
      attempt(() => file.write(own));
    },
    abrupt: end === 'brutale' ? previous : undefined,
    /** The system may not wait for the orderly end. */
    systemEnds() {
      hasEnded = true;
      attempt(() => file.write({ ...own, finWindows: new Date().toISOString() }));
      note('INFO', 'session', 'fin de la session du système (arrêt, redémarrage ou fermeture de session)');
      flushJournal();
    },
    /** With what the user has been told, if it could not even begin: the next start has nothing to add. */
    endSession(failure?: string) {
      hasEnded = true;
      if (failure) note('ERREUR', 'session', `démarrage impossible : ${failure}`);
      else note('INFO', 'session', `fin normale (session de ${formatDuration(Date.now() - sessionStart.getTime())})`);
      attempt(() => rmSync(file.path, { force: true }));
      flushJournal();
    },
  };
}

/** What the crash window says of such a run. */
export function abruptEndDetail({ debut, version, pid }: SessionMarker, dump: Minidump | undefined) {
  return [
    `Session ouverte le ${localTime(debut)} (version ${version || '?'}, processus ${pid || '?'}), sans fin normale.`,
    dump && dump.at >= new Date(debut)
      ? `Dernier rapport de plantage de Chromium pendant cette session : ${dump.name} du ${localTime(dump.at)}.`
      : 'Aucun rapport de plantage de Chromium pendant cette session (arrêt par le Gestionnaire des tâches ou un antivirus, ou logiciel bloqué).',
  ].join('\n');
}
