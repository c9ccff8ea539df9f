// Where this workstation gets its protection settings from, and how that went last.
import { between, isRecord, readFields, textOrNone } from '../../../shared/json';
import { sessionChoice, setSessionChoice } from '../storage/sessionChoices';
import { storedValue } from '../storage/shelf';

export interface ProtectionServerSettings {
  /** On the web, or a path. Without one there is no server. */
  address: string;
  /** From one check to the next; 0 for one after each start of the program. */
  hours: number;
  /** Only what an approved identity has signed is taken. */
  signedOnly: boolean;
}

export interface ServerCheckStatus {
  /** ISO 8601. */
  at: string;
  ok: boolean;
  message: string;
  /** Tells whether the settings are others by now. */
  hash?: string;
  unchanged?: boolean;
}

const USUAL: ProtectionServerSettings = { address: '', hours: 24, signedOnly: true };

export const {
  load: loadServerSettings,
  useValue: useServerSettings,
  change: changeServerSettings,
} = storedValue('ostrel.protection.serveur', stored =>
  readFields(stored, USUAL, { hours: between(0, Number.POSITIVE_INFINITY) }),
);

const lastCheck = storedValue('ostrel.protection.serveur.etat', (stored): ServerCheckStatus | null => {
  if (!isRecord(stored) || typeof stored.at !== 'string') return null;
  const hash = textOrNone(stored.hash);
  return { at: stored.at, ...readFields(stored, { ok: false, message: '' }), ...(hash && { hash }) };
});
export const { load: loadServerStatus, useValue: useServerStatus } = lastCheck;

export function saveStatus(status: ServerCheckStatus) {
  try {
    lastCheck.change(() => status);
  } catch {
    // What came of it is shown all the same.
  }
  return status;
}

const HOUR = 3_600_000;
const CHECKED = 'paramètres du serveur';

/** Whether settings are to be looked for by themselves. */
export function serverCheckDue() {
  const { address, hours } = loadServerSettings();
  if (!address.trim()) return false;
  if (hours === 0) return !sessionChoice(CHECKED);
  const since = Date.now() - Date.parse(loadServerStatus()?.at ?? '');
  // A clock that was set back must not keep them away for years.
  return !(since >= 0 && since < hours * HOUR);
}

export const noteServerCheck = () => setSessionChoice(CHECKED);
