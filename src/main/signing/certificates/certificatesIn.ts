import { latin1 } from '../../../core/pdf/strings';
import { children, rawOf, readTlv, type Tlv } from '../der/readDer';
import { type Certificate, tryCertificate } from './certificate';

const PEM = /-----BEGIN ([A-Z\d ]+)-----([^-]*)-----END \1-----/g;

/**
 * The certificates in a file of any usual kind (.cer, .crt, .pem, .p7b, .p7c), in its order. What else it holds is
 * passed over.
 */
export function certificatesIn(file: Uint8Array): Certificate[] {
  const blocks = Array.from(latin1(file).matchAll(PEM), ([, , text = '']) => Buffer.from(text, 'base64'));
  return (blocks.length ? blocks : [file]).flatMap(der => tryCertificate(der) ?? certificatesOfBundle(der));
}

/** PKCS#7. A bundle has no signature, and so is not what `parseCms` reads. */
function certificatesOfBundle(der: Uint8Array): Certificate[] {
  try {
    const [, content] = children(der, readTlv(der));
    const [signedData] = children(der, content as Tlv);
    const attached = children(der, signedData as Tlv).find(({ tag }) => tag === 0xa0);
    return children(der, attached as Tlv).flatMap(item => tryCertificate(rawOf(der, item)) ?? []);
  } catch {
    return [];
  }
}
