import { SignedXml } from 'xml-crypto';
import type { Certificate } from '../certificates/certificate';
import { verifySignature } from '../cms/verifySignature';
import { childrenOf, isList, parseXml, type XmlNode } from './xml';

const SIGNATURE = 'http://www.w3.org/2000/09/xmldsig#';

/** XML writes ECDSA as German authorities do: both numbers one after the other. */
const ALGORITHMS = {
  'http://www.w3.org/2001/04/xmldsig-more#rsa-sha256': '1.2.840.113549.1.1.11',
  'http://www.w3.org/2001/04/xmldsig-more#rsa-sha384': '1.2.840.113549.1.1.12',
  'http://www.w3.org/2001/04/xmldsig-more#rsa-sha512': '1.2.840.113549.1.1.13',
  'http://www.w3.org/2007/05/xmldsig-more#sha256-rsa-MGF1': '1.2.840.113549.1.1.10',
  'http://www.w3.org/2001/04/xmldsig-more#ecdsa-sha256': '0.4.0.127.0.7.1.1.4.1.3',
  'http://www.w3.org/2001/04/xmldsig-more#ecdsa-sha384': '0.4.0.127.0.7.1.1.4.1.4',
  'http://www.w3.org/2001/04/xmldsig-more#ecdsa-sha512': '0.4.0.127.0.7.1.1.4.1.5',
};

/**
 * The trusted list in a file as one of these has signed it. Fails for any other file. What isn't signed is never read:
 * anybody on the way can add it.
 */
export function readSignedList(file: Uint8Array, signers: readonly Certificate[]): XmlNode {
  const text = new TextDecoder().decode(file);
  const signature = childrenOf(parseXml(text)).find(
    ({ localName, namespaceURI }) => localName === 'Signature' && namespaceURI === SIGNATURE,
  );
  if (!signature) throw new Error('the list is not signed');
  // The certificate that a file brings along proves nothing: only the given ones are tried.
  const check = new SignedXml({ publicCert: 'unused' });
  check.SignatureAlgorithms = Object.fromEntries(
    Object.entries(ALGORITHMS).map(([name, oid]) => [name, algorithm(oid, signers)]),
  );
  check.loadSignature(signature as never);
  if (!check.checkSignature(text)) throw new Error('the list is not what was signed');
  const list = check.getSignedReferences().map(parseXml).find(isList);
  if (!list) throw new Error('what was signed is no list');
  return list;
}

const algorithm = (oid: string, signers: readonly Certificate[]) =>
  class {
    getAlgorithmName = () => oid;
    getSignature(): never {
      throw new Error('nothing is signed here');
    }
    verifySignature(signed: string, _key: unknown, value: string) {
      const [data, signature] = [Buffer.from(signed), Buffer.from(value, 'base64')];
      return signers.some(({ x509 }) => verifySignature(oid, 'sha256', data, x509.publicKey, signature));
    }
  };
