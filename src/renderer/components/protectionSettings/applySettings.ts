import { mergeWatermarks } from '../../../core/decorations/watermarksFile';
import type { ProtectionSettings } from '../../../core/protectionSettings/protectionSettings';
import type { Platform } from '../../platform/platform';
import { watermarkTemplates } from '../../state/decorations/watermarks';
import { ownEnvelopes } from '../../state/envelopes/envelopeTemplates';
import { changeProtectionPlans, loadProtectionPlans } from '../../state/protection/protectionPlans';
import { changeDirectory, loadDirectory } from '../../state/signing/directory';
import { changeLooks, loadLooks } from '../../state/signing/signatureLooks';
import {
  changeTimestampSettings,
  loadDefaultContact,
  loadReasons,
  loadTimestampSettings,
  newServerId,
  saveDefaultContact,
  saveReasonsText,
  type TimestampServer,
} from '../../state/signing/signatureOptions';
import { changePlans, loadPlans } from '../../state/signing/signaturePlans';
import { soundWatermarks } from '../decorations/watermark/soundWatermarks';

/** What this workstation would hand on to others. */
export async function currentProtectionSettings({ signing }: Platform): Promise<ProtectionSettings> {
  const directory = loadDirectory();
  const [envelopes, watermarks] = [await ownEnvelopes.load(), watermarkTemplates.load()];
  const identities = await signing.trust.list();
  return {
    ...(directory.server && { ldap: directory }),
    protectionPlans: loadProtectionPlans(),
    signaturePlans: loadPlans(),
    signatureLooks: loadLooks(),
    reasons: loadReasons(),
    contact: loadDefaultContact(),
    approved: identities.map(({ der, root }) => ({ der, root })),
    ...(envelopes.length && { envelopes }),
    timestampServers: loadTimestampSettings().servers.map(({ secret, ...server }) => server),
    ...(watermarks.length && { watermarks }),
  };
}

/** Received entries take the place of those with the same key. */
function mergeByKey<Entry>(
  current: readonly Entry[],
  received: readonly Entry[],
  keyOf: (entry: Entry) => unknown,
): Entry[] {
  const incoming = new Map(received.map(entry => [keyOf(entry), entry]));
  return [...current.filter(entry => !incoming.has(keyOf(entry))), ...incoming.values()];
}

const nameOf = ({ name }: { name: string }) => name;
const idOf = ({ id }: { id: string }) => id;

/**
 * Adds the settings to those of this workstation. `file` is the one that they came in: the core itself reads from it whom
 * to approve. Gives the number of new identities.
 */
export async function applyProtectionSettings(
  { signing }: Platform,
  settings: ProtectionSettings,
  file: Uint8Array,
): Promise<number> {
  const { ldap, protectionPlans, signaturePlans, signatureLooks, reasons, contact, envelopes, timestampServers } =
    settings;
  if (ldap) changeDirectory(() => ldap);
  // A plan that has got another name since is still the same.
  if (protectionPlans?.length)
    changeProtectionPlans(plans => mergeByKey(mergeByKey(plans, protectionPlans, nameOf), protectionPlans, idOf));
  if (signaturePlans?.length) changePlans(plans => mergeByKey(plans, signaturePlans, idOf));
  if (signatureLooks?.length) changeLooks(looks => mergeByKey(looks, signatureLooks, idOf));
  if (reasons?.length) saveReasonsText([...new Set([...loadReasons(), ...reasons])].join('\n'));
  if (contact) saveDefaultContact(contact);
  if (envelopes?.length)
    await ownEnvelopes.change(own => mergeByKey(mergeByKey(own, envelopes, nameOf), envelopes, idOf));
  if (timestampServers?.length)
    changeTimestampSettings(current => ({ ...current, servers: withServers(current.servers, timestampServers) }));
  const watermarks = await soundWatermarks(settings.watermarks ?? []);
  if (watermarks.length) watermarkTemplates.change(current => mergeWatermarks(current, watermarks));
  return settings.approved?.length ? signing.settings.trust(file) : 0;
}

/** Adds the servers whose addresses are new. They bring no passwords, and keep none that an own server has. */
function withServers(own: readonly TimestampServer[], received: readonly TimestampServer[]) {
  const servers = [...own];
  for (const server of received) {
    if (servers.some(({ url }) => url === server.url)) continue;
    const isTaken = servers.some(({ id }) => id === server.id);
    servers.push(isTaken ? { ...server, id: newServerId() } : server);
  }
  return servers;
}
