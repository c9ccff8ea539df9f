// What the core and the pages both read of a settings file.
import { isRecord, parseJson } from '../../shared/json';
import { t } from '../i18n';

export const SETTINGS_FORMAT = 'ostrel-pdf/parametres-protection';

/** Workstations take no larger file from a server. */
export const MOST_SETTINGS_BYTES = 5 << 20;

/** An approved identity as settings carry it. */
export interface ReceivedIdentity {
  /** The certificate: DER in base64. */
  der: string;
  /** The certificate vouches for what it has issued, too. */
  root: boolean;
}

/** Who has signed a settings file. */
export interface SettingsSignature {
  name: string;
  email: string;
  /** The settings are as they were signed. */
  valid: boolean;
  /** The signer himself is trusted here, not only the authority above him. */
  approved: boolean;
  /** SHA-256 of his certificate. */
  fingerprint: string;
  /** ISO 8601. */
  signedAt: string | null;
}

export interface SettingsCheck {
  /** The settings themselves. */
  json: string;
  /** Null for a file that nobody has signed. */
  signature: SettingsSignature | null;
}

/** Fails with the end of a sentence for any other file. */
export function settingsIn(json: string): Record<string, unknown> {
  const file = parseJson(json);
  if (file === undefined) throw new Error(t('fichier de paramètres illisible (JSON attendu)'));
  if (!isRecord(file) || file.format !== SETTINGS_FORMAT)
    throw new Error(t('ce fichier n’est pas un fichier de paramètres de protection d’Ostrel PDF'));
  if (file.version !== 1) throw new Error(t('version du fichier de paramètres non prise en charge'));
  return file;
}

const BASE64 = /^[A-Za-z\d+/=]+$/;

export function readIdentity(stored: unknown): ReceivedIdentity | undefined {
  const { der, root } = isRecord(stored) ? stored : {};
  return typeof der === 'string' && BASE64.test(der) ? { der, root: root === true } : undefined;
}

/** The entries of a list that can be used; undefined for what is no list. */
export const entriesOf = <Entry>(list: unknown, read: (stored: unknown) => Entry | undefined) =>
  Array.isArray(list) ? list.flatMap(stored => read(stored) ?? []) : undefined;
