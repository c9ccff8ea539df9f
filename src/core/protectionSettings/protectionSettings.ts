// The settings that an administrator carries from one workstation to the others. They hold neither passwords nor keys.
import { compact } from '../../shared/compact';
import { isRecord, textOrNone } from '../../shared/json';
import { validWatermarkTemplates, type WatermarkTemplate } from '../decorations/watermarksFile';
import { type EnvelopeTemplate, readEnvelopeTemplate } from '../envelopes/template';
import { t } from '../i18n';
import { type ProtectionPlan, readProtectionPlan } from '../protection/plans/plan';
import type { LdapSettings } from '../signing/directory';
import { readLook, type SignatureLook } from '../signing/looks';
import { readPlan, type SignaturePlan } from '../signing/plans';
import { entriesOf, type ReceivedIdentity, readIdentity, SETTINGS_FORMAT, settingsIn } from './format';

export interface ReceivedServer {
  id: string;
  name: string;
  url: string;
  username?: string;
}

/** What is absent stays as it is where the settings arrive. */
export interface ProtectionSettings {
  ldap?: LdapSettings;
  protectionPlans?: readonly ProtectionPlan[];
  signaturePlans?: readonly SignaturePlan[];
  signatureLooks?: readonly SignatureLook[];
  /** Proposed for signatures. */
  reasons?: readonly string[];
  /** Of the signer. */
  contact?: string;
  approved?: readonly ReceivedIdentity[];
  envelopes?: readonly EnvelopeTemplate[];
  timestampServers?: readonly ReceivedServer[];
  watermarks?: readonly WatermarkTemplate[];
}

export const settingsFile = (settings: ProtectionSettings) =>
  JSON.stringify({ format: SETTINGS_FORMAT, version: 1, exportedAt: new Date(), ...settings }, null, 1);

/** Each entry passes the checks of a stored one. Fails with the end of a sentence for any other file. */
export function parseProtectionSettings(json: string): ProtectionSettings {
  const file = settingsIn(json);
  const { ldap, contact } = file;
  return compact({
    ldap: isRecord(ldap) && typeof ldap.server === 'string' ? directoryOf(ldap.server, ldap.base) : undefined,
    protectionPlans: entriesOf(file.protectionPlans, readProtectionPlan),
    signaturePlans: entriesOf(file.signaturePlans, readPlan),
    signatureLooks: entriesOf(file.signatureLooks, readLook),
    reasons: entriesOf(file.reasons, reason => (typeof reason === 'string' && reason.trim() ? reason : undefined)),
    contact: typeof contact === 'string' ? contact : undefined,
    approved: entriesOf(file.approved, readIdentity),
    envelopes: entriesOf(file.envelopes, readEnvelopeTemplate),
    timestampServers: entriesOf(file.timestampServers, readServer),
    watermarks: file.watermarks === undefined ? undefined : validWatermarkTemplates(file.watermarks),
  });
}

const directoryOf = (server: string, base: unknown): LdapSettings => ({
  server,
  base: typeof base === 'string' ? base : '',
});

function readServer(stored: unknown): ReceivedServer | undefined {
  const { id, name, url, username } = isRecord(stored) ? stored : {};
  if (typeof id !== 'string' || typeof name !== 'string' || typeof url !== 'string') return undefined;
  return /^https?:\/\//i.test(url) ? compact({ id, name, url, username: textOrNone(username) }) : undefined;
}

const counted = (list: readonly unknown[] | undefined, one: string, several: string) =>
  list?.length && `${list.length} ${list.length === 1 ? one : several}`;

/** What the settings hold, as pieces of a sentence. */
export function settingsSummary(settings: ProtectionSettings): string[] {
  const { ldap, contact } = settings;
  return [
    ldap?.server && t('annuaire LDAP {server}', { server: ldap.server }),
    counted(settings.protectionPlans, t('plan de protection'), t('plans de protection')),
    counted(settings.signaturePlans, t('plan de signature'), t('plans de signature')),
    counted(settings.signatureLooks, t('apparence de signature'), t('apparences de signature')),
    counted(settings.reasons, t('motif de signature'), t('motifs de signature')),
    contact && t('contact des signatures'),
    counted(settings.approved, t('identité approuvée'), t('identités approuvées')),
    counted(settings.envelopes, t('modèle d’enveloppe'), t('modèles d’enveloppes')),
    counted(settings.timestampServers, t('serveur d’horodatage'), t('serveurs d’horodatage')),
    counted(settings.watermarks, t('filigrane enregistré'), t('filigranes enregistrés')),
  ].filter(line => !!line) as string[];
}
