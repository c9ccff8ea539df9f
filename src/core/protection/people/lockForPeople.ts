import { groupBy } from '../../../shared/groupBy';
import { joinBytes } from '../../../shared/joinBytes';
import { t } from '../../i18n';
import { base64Bytes } from '../../pdf/decodeBase64';
import type { CertificateProtection } from '../../pdf/encryption/certificateProtection';
import { envelopesId, fileKey } from '../../pdf/encryption/deriveKey';
import { keyAsPassword } from '../../pdf/encryption/keyAsPassword';
import { littleEndian, randomBytes } from '../../pdf/encryption/keys';
import { ALL_PERMISSIONS, permissionBits } from '../../pdf/encryption/permissions';
import { toHex } from '../../pdf/strings';
import { type DocumentSecurity, settingsOf } from '../security';

/** What a group of people with the same rights is told, and nobody else can read. */
export interface Envelope {
  /** The certificates of the group: DER or PEM. */
  certificates: Uint8Array[];
  content: Uint8Array;
}

/** Gives each as a message that only its group opens, in DER. Certificates and keys are the core's. */
export type SealEnvelopes = (envelopes: Envelope[]) => Promise<Uint8Array[]>;

/**
 * The encryption of a document for people, in the form in which `encryptDocument` takes any: its `kept` has the dictionary
 * and the key. Only the build enciphers, as for a password. Its `userPassword` is what opens the written file, and nobody
 * can type (`keyAsPassword`).
 */
export async function lockForPeople(protection: CertificateProtection, seal: SealEnvelopes): Promise<DocumentSecurity> {
  const { recipients, permissions, algorithm = 'AES-256', scope = 'all', reopened } = protection;
  if (!recipients.length && reopened) return reopened;
  if (!recipients.length) throw new Error(t('Choisissez au moins un destinataire.'));

  const seed = randomBytes(20);
  const groups = groupBy(recipients, recipient => permissionBits(recipient.permissions ?? permissions));
  const envelopes = await seal(
    Array.from(groups, ([bits, group]) => ({
      certificates: group.map(({ der }) => base64Bytes(der)),
      // The highest byte first.
      content: joinBytes([seed, littleEndian(bits).reverse()]),
    })),
  );
  const bits = algorithm === 'AES-128' ? 128 : 256;
  const key = fileKey(seed, envelopes, scope !== 'allButMetadata', bits);
  const security: DocumentSecurity = {
    // What they may not do, their author may.
    userPassword: keyAsPassword({ key, permissions: permissionBits(ALL_PERMISSIONS), file: envelopesId(envelopes) }),
    ownerPassword: '',
    permissions,
    algorithm,
    scope,
  };
  const dictionary = dictionaryFor(security, envelopes, bits);
  return { ...security, kept: { dictionary, id: randomBytes(16), key, isNew: true, settings: settingsOf(security) } };
}

/** In PDF syntax. */
function dictionaryFor({ permissions, scope }: DocumentSecurity, envelopes: Uint8Array[], bits: 128 | 256): string {
  const onlyAttachments = scope === 'attachments';
  const metadata = scope === 'allButMetadata' ? '/EncryptMetadata false' : '';
  const [V, method] = bits === 128 ? [4, 'AESV2'] : [5, 'AESV3'];
  const filter = [
    `/Type/CryptFilter/CFM/${method}/AuthEvent/${onlyAttachments ? 'EFOpen' : 'DocOpen'}`,
    // In bits, unlike that of a filter for passwords.
    `/Length ${bits}${metadata}/Recipients[${envelopes.map(envelope => `<${toHex(envelope)}>`).join('')}]`,
  ].join('');
  const names = onlyAttachments
    ? '/StmF/Identity/StrF/Identity/EFF/DefaultCryptFilter'
    : '/StmF/DefaultCryptFilter/StrF/DefaultCryptFilter';
  return [
    `<</Filter/Adobe.PubSec/SubFilter/adbe.pkcs7.s5/V ${V}/Length ${bits}/P ${permissionBits(permissions)}`,
    `/CF<</DefaultCryptFilter<<${filter}>>>>${names}${metadata}>>`,
  ].join('');
}
