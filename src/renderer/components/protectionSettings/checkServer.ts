/*
 * Fetches the settings file from the configured address, judges its signature, and applies it
 * unless its text is the one applied last. Once a check has begun, success, refusal and failure
 * all end in a saved status, which is also the result. The saved hash links one check to the next.
 */
import { parseProtectionSettings, settingsSummary } from '../../../core/protectionSettings/protectionSettings';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import type { Platform } from '../../platform/platform';
import {
  loadServerSettings,
  loadServerStatus,
  noteServerCheck,
  type ServerCheckStatus,
  saveStatus,
  serverCheckDue,
} from '../../state/protection/settingsServer';
import { applyProtectionSettings } from './applySettings';
import { signatureText } from './signatureText';

/**
 * Takes over the settings of the server if they have changed, or in any case when the user wants it. Gives what came of
 * it; nothing when there was nothing to do.
 */
export async function checkProtectionServer(
  platform: Platform,
  isWanted = false,
): Promise<ServerCheckStatus | undefined> {
  const { address, signedOnly } = loadServerSettings();
  if (!address.trim() || !(isWanted || serverCheckDue())) return undefined;
  // Noted before the fetch, so a failed attempt counts too and the next one waits for its
  // interval.
  noteServerCheck();
  const at = new Date().toISOString();
  const refuse = (message: string) => saveStatus({ at, ok: false, message });
  try {
    const file = await platform.signing.settings.fetch(address);
    const check = await platform.signing.settings.read(file);
    const { json, signature } = check;
    const x = signatureText(check);
    // An invalid signature is refused even when unsigned files are accepted.
    if (signature && !signature.valid) return refuse(t('Refusé : {x}.', { x }));
    if (signedOnly && !signature?.approved)
      return refuse(t('Refusé : {x} ; seuls les fichiers signés par une identité approuvée sont acceptés.', { x }));

    const hash = hashOf(json);
    // The hash counts only after a good status. A refusal or failure stores none, so the same text
    // is applied in full next time.
    const last = loadServerStatus();
    if (!isWanted && last?.ok && last.hash === hash)
      return saveStatus({ at, ok: true, message: t('À jour ({x}).', { x }), hash, unchanged: true });
    const settings = parseProtectionSettings(json);
    // If this fails halfway, what was already applied stays, and the status becomes a failure.
    const added = await applyProtectionSettings(platform, settings, file);
    const message = t('Appliqué : {join}{x} ; {sig}.', {
      join: settingsSummary(settings).join(', ') || t('aucun réglage'),
      x: added ? newIdentities(added) : '',
      sig: x,
    });
    return saveStatus({ at, ok: true, message, hash });
  } catch (error) {
    // Some of the reasons are whole sentences.
    return refuse(t('Échec : {x}.', { x: describeLoadError(error).replace(/\.$/, '') }));
  }
}

/**
 * Brings its own leading blank, so it can follow a summary directly.
 */
export const newIdentities = (added: number) => t(' ({added} identité(s) nouvelle(s))', { added });

/** FNV-1a. It only tells whether the text is another. */
export function hashOf(text: string): string {
  // Math.imul keeps the product within 32 bits, and >>> 0 makes it unsigned for the hex digits:
  // "a" gives "1-e40c292c".
  let hash = 2166136261;
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), 16777619);
  return `${text.length}-${(hash >>> 0).toString(16)}`;
}
