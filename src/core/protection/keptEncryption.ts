import { readFile } from '../pdf/file/readFile';
import { serialise } from '../pdf/file/serialise';
import type { PDFContext, PDFObject, PDFRef } from '../pdf/pdflib';
import { type EncryptionInfo, encryptionDictOf, encryptionInfoOf } from './encryptionInfo';
import { isUserPassword, unlockWith } from './passwords';
import { asOpened, keyMissing } from './people/openedForPeople';
import { permissionsOf } from './permissions';
import { type Algorithm, type DocumentSecurity, settingsOf } from './security';

/**
 * The protection of a file as the `security` of its document, or null when it has none. Until one of its settings is
 * changed it is written again as it is, with both passwords, whichever of them are given here.
 */
export async function keptEncryption(
  bytes: Uint8Array,
  password = '',
  ownerPassword = password,
): Promise<DocumentSecurity | null> {
  const { context } = await readFile(bytes);
  const [info, dict] = [asOpened(encryptionInfoOf(context), password), encryptionDictOf(context)];
  if (!info || !dict) return null;
  const unlocked = unlockWith(info, ownerPassword) ?? unlockWith(info, password);
  if (!unlocked && (password || info.scope !== 'attachments')) throw keyMissing(info, password);

  const opensFreely = await isUserPassword(info, '');
  // One password may be both.
  const hasOwner = !!unlocked?.isOwner && !(await isUserPassword(info, ownerPassword));
  const security: DocumentSecurity = {
    // An open password that isn't known must not become none, should the user change another setting.
    userPassword: opensFreely ? '' : password,
    ownerPassword: hasOwner ? ownerPassword : '',
    permissions: permissionsOf(info.rights),
    algorithm: algorithmOf(info),
    scope: info.scope,
  };
  const isOpenKnown = opensFreely || (await isUserPassword(info, password));
  const unknown = !isOpenKnown ? 'open' : !unlocked?.isOwner ? 'owner' : undefined;
  const dictionary = withoutReferences(dict, context);
  const kept = { dictionary, id: info.id0, key: unlocked?.key, unknown, settings: settingsOf(security) } as const;
  return { ...security, kept };
}

function algorithmOf({ algorithm, keyBytes }: EncryptionInfo): Algorithm {
  if (algorithm.startsWith('AES')) return algorithm === 'AES 128 bits' ? 'AES-128' : 'AES-256';
  return keyBytes === 5 ? 'RC4-40' : 'RC4-128';
}

function withoutReferences(object: PDFObject, context: PDFContext, above: readonly PDFRef[] = []): string {
  return serialise(object, ref => {
    const inner = above.includes(ref) ? undefined : context.lookup(ref);
    return inner && withoutReferences(inner, context, [...above, ref]);
  });
}
