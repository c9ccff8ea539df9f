import { t } from '../i18n';
import { type EncryptionInfo, encryptionDictOf, encryptionInfoOf, methodNamed } from '../pdf/encryption/encryptionInfo';
import { isForPeople } from '../pdf/encryption/isForPeople';
import { keyInPassword } from '../pdf/encryption/keyAsPassword';
import { asOpened, keyMissing } from '../pdf/encryption/openedForPeople';
import { isUserPassword, unlockWith } from '../pdf/encryption/passwords';
import { permissionsOf } from '../pdf/encryption/permissions';
import { readFile } from '../pdf/file/readFile';
import { serialise } from '../pdf/file/serialise';
import { nameAt, setEntries } from '../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../pdf/pdflib';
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
  // A key opens the file as both passwords do, and tells neither.
  const isByKey = !isForPeople(info) && !!keyInPassword(password);
  const unknown =
    !isOpenKnown || (isByKey && !opensFreely) ? 'open' : !unlocked?.isOwner || isByKey ? 'owner' : undefined;
  const dictionary = withoutReferences(withoutGaps(dict, info), context);
  const kept = { dictionary, id: info.id0, key: unlocked?.key, unknown, settings: settingsOf(security) } as const;
  return { ...security, kept };
}

function algorithmOf({ algorithm, keyBytes }: EncryptionInfo): Algorithm {
  if (algorithm.startsWith('AES')) return algorithm === 'AES 128 bits' ? 'AES-128' : 'AES-256';
  return keyBytes === 5 ? 'RC4-40' : 'RC4-128';
}

/**
 * A file may ask for a password and still leave its texts or its pages readable. What the user adds to it must not lie open
 * as they do: it is written with one cipher for all.
 */
function withoutGaps(dict: PDFDict, { methods, scope, keyBytes }: EncryptionInfo): PDFDict {
  const { filters, strings, streams, attachments } = methods;
  if (!filters || scope === 'attachments' || ![strings, streams, attachments].includes('None')) return dict;
  const closed = dict.clone();
  const used = ['StmF', 'StrF', 'EFF'].map(key => nameAt(dict, key));
  const name = used.find(name => methodNamed(filters, name) !== 'None') ?? 'StdCF';
  if (!Object.hasOwn(filters, name))
    setEntries(closed, { CF: { [name]: { CFM: keyBytes === 32 ? 'AESV3' : 'AESV2', Length: keyBytes } } });
  setEntries(closed, { StmF: name, StrF: name, EFF: undefined });
  return closed;
}

/** Each recipient may stand for himself. A damaged file could refer to more of them than any memory holds. */
const MOST_REFERENCES = 100_000;

function withoutReferences(dict: PDFDict, context: PDFContext): string {
  let followed = 0;
  const write = (object: PDFObject, above: readonly PDFRef[]): string =>
    serialise(object, ref => {
      if (++followed > MOST_REFERENCES)
        throw new Error(t('Le document est endommagé : son chiffrement est illisible.'));
      const inner = above.includes(ref) ? undefined : context.lookup(ref);
      return inner && write(inner, [...above, ref]);
    });
  return write(dict, []);
}
