import { SEED_BYTES } from '../../../core/pdf/encryption/permissionsInEnvelope';
import { t } from '../../i18n';
import { readId } from '../cms/parseCms';
import { certificateNamed } from '../cms/signerCertificate';
import { children, octets, readTlv, type Tlv, taggedOctets } from '../der/readDer';
import { type PfxContent, readPfx } from '../keys/readPfx';
import { contentCipher } from './contentCipher';
import { unwrapKey } from './unwrapKey';

/** Of what a document has in its envelopes: a seed, mostly with rights behind it. */
const LENGTHS: readonly number[] = [SEED_BYTES, SEED_BYTES + 4];

/** What the first envelope holds that opens with this certificate file. A damaged one is passed over. */
export async function openEnvelope(envelopes: readonly Uint8Array[], p12: Uint8Array, password: string) {
  const owner = await readPfx(p12, password);
  if (!owner.keys.length)
    throw new Error(t('Ce fichier ne contient pas de clé privée : impossible d’ouvrir le document.'));
  for (const envelope of envelopes) {
    const content = await openWith(envelope, owner).catch(() => undefined);
    // One wrong key in 256 gives some content, too.
    if (content && LENGTHS.includes(content.length)) return content;
  }
  throw new Error(t('Ce certificat ne fait pas partie des destinataires du document.'));
}

async function openWith(der: Uint8Array, { keys, certificates }: PfxContent): Promise<Uint8Array | undefined> {
  const [, tagged] = children(der, readTlv(der)) as [Tlv, Tlv];
  const parts = children(der, children(der, tagged)[0] as Tlv);
  // What comes before them is of no use here.
  const at = parts.findIndex(({ tag }) => tag === 0x31);
  const [recipients, sealed] = parts.slice(at) as [Tlv, Tlv];
  const [, algorithm, encrypted] = children(der, sealed) as [Tlv, Tlv, Tlv];
  const cipher = contentCipher(der, algorithm);
  for (const recipient of children(der, recipients)) {
    // Recipients of other kinds share their keys in another way.
    if (recipient.tag !== 0x30) continue;
    const [, id, method, encryptedKey] = children(der, recipient) as [Tlv, Tlv, Tlv, Tlv];
    const certificate = certificateNamed(certificates, readId(der, id));
    const own = certificate && keys.find(key => certificate.x509.checkPrivateKey(key));
    if (!own) continue;
    const key = unwrapKey(der, method, octets(der, encryptedKey), own, cipher.keyLength);
    return cipher.open(key, taggedOctets(der, encrypted));
  }
  return undefined;
}
