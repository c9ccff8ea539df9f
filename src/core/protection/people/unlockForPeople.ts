import { t } from '../../i18n';
import { envelopesId, fileKey } from '../../pdf/encryption/deriveKey';
import { readEncryption } from '../../pdf/encryption/encryptionInfo';
import { isForPeople } from '../../pdf/encryption/isForPeople';
import { keyAsPassword } from '../../pdf/encryption/keyAsPassword';
import { permissionsInEnvelope, SEED_BYTES } from '../../pdf/encryption/permissionsInEnvelope';

/** Opens the first of a file's envelopes that is for the user's certificate, and gives what is in it. */
export type OpenEnvelope = (envelopes: Uint8Array[]) => Promise<Uint8Array>;

/** What opens the file from now on in place of a password: see `keyAsPassword`. */
export async function unlockForPeople(bytes: Uint8Array, open: OpenEnvelope): Promise<string> {
  const info = await readEncryption(bytes);
  if (!info || !isForPeople(info)) throw new Error(t('Ce document n’est pas chiffré par certificat.'));
  if (!info.isKnown) throw new Error(t('Ce document est chiffré d’une façon inconnue.'));
  const { envelopes, encryptMetadata, keyBytes } = info;
  const content = await open(envelopes);
  return keyAsPassword({
    key: fileKey(content.subarray(0, SEED_BYTES), envelopes, encryptMetadata, 8 * keyBytes),
    permissions: permissionsInEnvelope(content),
    file: envelopesId(envelopes),
  });
}
