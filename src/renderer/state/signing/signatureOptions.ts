import type { SignatureFormat, TimestampFields } from '../../../core/signing/request';
import { compact } from '../../../shared/compact';
import { isRecord } from '../../../shared/json';
import { t } from '../../i18n';
import { storedValue } from '../storage/shelf';
import { readStoredJson, storedWord } from '../storage/storage';
import { storedText } from '../storage/storedText';

export interface TimestampServer {
  id: string;
  name: string;
  url: string;
  username?: string;
  /** The protected form of the password, which only the core can read. */
  secret?: string;
}

export interface TimestampSettings {
  /** At least one. */
  servers: TimestampServer[];
  /** The one that the signature dialog proposes. */
  defaultId: string;
  /** Whether signatures ask a server for the time. */
  enabled: boolean;
}

/** Of earlier versions, which knew one address. It is only read. */
const FORMER_SERVER_KEY = 'quorvin-pdf.horodatage';

/** Free, and without an account. Their answers are signed, so that nobody on the way can change them. */
const BUILT_IN_SERVERS: readonly [TimestampServer, ...TimestampServer[]] = [
  { id: 'digicert', name: 'DigiCert', url: 'http://timestamp.digicert.com' },
  { id: 'sectigo', name: 'Sectigo', url: 'http://timestamp.sectigo.com' },
  { id: 'globalsign', name: 'GlobalSign', url: 'http://timestamp.globalsign.com/tsa/r6advanced1' },
  { id: 'certum', name: 'Certum', url: 'http://time.certum.pl' },
];

const textOf = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

function readServer(stored: unknown): TimestampServer[] {
  const record = isRecord(stored) ? stored : {};
  const [id, url] = [textOf(record.id), textOf(record.url)];
  if (!id || !url) return [];
  const username = textOf(record.username) || undefined;
  const secret = (username && textOf(record.secret)) || undefined;
  return [compact({ id, name: textOf(record.name) || url, url, username, secret })];
}

function formerSettings(): TimestampSettings {
  const servers = [...BUILT_IN_SERVERS];
  const former = readStoredJson(FORMER_SERVER_KEY);
  if (!isRecord(former)) return { servers, defaultId: BUILT_IN_SERVERS[0].id, enabled: true };
  const url = textOf(former.url);
  const known = url ? servers.find(server => server.url === url) : BUILT_IN_SERVERS[0];
  const chosen = known ?? { id: 'ancien', name: t('Autorité enregistrée'), url };
  if (!known) servers.push(chosen);
  return { servers, defaultId: chosen.id, enabled: former.enabled !== false };
}

function readSettings(stored: unknown): TimestampSettings {
  if (!isRecord(stored) || !Array.isArray(stored.servers)) return formerSettings();
  const usable = stored.servers.flatMap(readServer);
  const servers = usable.length ? usable : [...BUILT_IN_SERVERS];
  const chosen = servers.find(({ id }) => id === stored.defaultId) ?? (servers[0] as TimestampServer);
  return { servers, defaultId: chosen.id, enabled: stored.enabled !== false };
}

export const {
  load: loadTimestampSettings,
  useValue: useTimestampSettings,
  change: changeTimestampSettings,
} = storedValue('ostrel.horodatage.serveurs', readSettings);

/** What the next signature begins with. It is no reason to fail for this one. */
export function keepTimestampChoice(enabled: boolean, serverId: string) {
  try {
    changeTimestampSettings(settings => {
      const isListed = settings.servers.some(({ id }) => id === serverId);
      return { ...settings, enabled, defaultId: isListed ? serverId : settings.defaultId };
    });
  } catch {
    // The next one begins as this one did.
  }
}

export const defaultServer = ({ servers, defaultId }: TimestampSettings) =>
  servers.find(({ id }) => id === defaultId) ?? servers[0];

export const newServerId = () => `tsa-${Date.now().toString(36)}-${Math.random().toString(36).slice(2, 6)}`;

/** For a request whose signature is to carry the time of this server. */
export function timestampRequest(server?: TimestampServer): TimestampFields {
  const tsaUrl = server?.url.trim();
  if (!tsaUrl) return {};
  const { username: tsaUser, secret } = server as TimestampServer;
  return compact({ tsaUrl, tsaUser, tsaSecret: tsaUser && secret });
}

export const SIGNATURE_FORMAT_LABELS: Readonly<Record<SignatureFormat, string>> = {
  pkcs7: t('PKCS#7 détaché (adbe.pkcs7.detached), lu par tous les lecteurs PDF'),
  cades: t('CAdES détaché (ETSI.CAdES.detached), signature PAdES de la norme européenne'),
};

export const SIGNATURE_FORMAT_SHORT: Readonly<Record<SignatureFormat, string>> = {
  pkcs7: t('PKCS#7 détaché (lu par tous les lecteurs PDF)'),
  cades: t('CAdES détaché (PAdES, norme européenne)'),
};

export const { load: loadSignatureFormat, save: saveSignatureFormat } = storedWord<SignatureFormat>(
  'ostrel.signature.format',
  ['pkcs7', 'cades'],
);

/** For how long the page remembers the password of a certificate file: in minutes, until it closes, or not at all. */
export type PasswordKeep = 'never' | '15' | '60' | 'session';

/** In this order. */
export const PASSWORD_KEEP_LABELS: readonly (readonly [PasswordKeep, string])[] = [
  ['never', t('jamais (à chaque signature)')],
  ['15', t('15 minutes')],
  ['60', t('1 heure')],
  ['session', t('jusqu’à la fermeture d’Ostrel PDF')],
];

export const { load: loadPasswordKeep, save: savePasswordKeep } = storedWord<PasswordKeep>('ostrel.identites.duree', [
  'never',
  '15',
  '60',
  'session',
]);

/** At which date certificates must be valid. */
export const { load: loadValidityAt, save: saveValidityAt } = storedWord('ostrel.signature.dateControle', [
  'signing',
  'now',
]);

const verifying = storedWord('quorvin-pdf.verify-on-open', ['on', 'off']);
export const loadVerifyOnOpen = () => verifying.load() === 'on';
export const saveVerifyOnOpen = (on: boolean) => verifying.save(on ? 'on' : 'off');

const DEFAULT_REASONS = [
  t('Approbation du document'),
  t('Je suis l’auteur de ce document'),
  t('J’ai relu ce document'),
  t('Certification du document'),
  t('Visa du service'),
];

/** The proposed reasons as the user has typed them, one a line. */
export const {
  load: loadReasonsText,
  useValue: useReasonsText,
  save: saveReasonsText,
} = storedText('ostrel.signature.motifs', DEFAULT_REASONS.join('\n'));

/** The reasons that the user keeps: none once he has removed them all. */
export const loadReasons = () =>
  loadReasonsText()
    .split('\n')
    .map(line => line.trim())
    .filter(Boolean);

/** How to reach the signer, as his signatures say it. */
export const {
  load: loadDefaultContact,
  useValue: useDefaultContact,
  save: saveDefaultContact,
} = storedText('ostrel.signature.contact', '');
