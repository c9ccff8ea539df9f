import { createHash, generateKeyPair, type KeyObject, randomBytes, sign } from 'node:crypto';
import { promisify } from 'node:util';
import { latin1Bytes } from '../../../core/pdf/strings';
import type { SelfSignedRequest } from '../../../core/signing/request';
import { clamp } from '../../../shared/clamp';
import { t } from '../../i18n';
import { parseCertificate } from '../certificates/certificate';
import { OID } from '../der/oids';
import { children, contentOf, readTlv, type Tlv } from '../der/readDer';
import {
  bitString,
  der,
  integer,
  nothing,
  octetString,
  oid,
  sequence,
  setOf,
  tagged,
  time,
  utf8String,
} from '../der/writeDer';
import { writePfx } from './writePfx';

export const MIN_PASSWORD = 6;
const DEFAULT_YEARS = 5;
/** Clocks of other workstations may be slow. */
const BEFORE_MS = 5 * 60_000;

/** Makes a key with its certificate, and gives both as a file that the password protects. */
export async function createSelfSignedCertificate(request: SelfSignedRequest): Promise<Uint8Array> {
  const owner = ownerIn(request);
  if (request.password.length < MIN_PASSWORD)
    throw new Error(t('Choisissez un mot de passe d’au moins 6 caractères pour protéger le certificat.'));
  const { publicKey, privateKey } = await promisify(generateKeyPair)('rsa', { modulusLength: 2048 });
  const certificate = parseCertificate(selfSigned(owner, request.years, publicKey, privateKey));
  return writePfx({ keys: [privateKey], certificates: [certificate] }, request.password, owner.name);
}

function ownerIn(request: SelfSignedRequest) {
  const [name, organization, email] = [request.name.trim(), request.organization.trim(), request.email.trim()];
  const country = (request.country?.trim() || 'FR').toUpperCase();
  if (!name) throw new Error(t('Indiquez le nom du signataire.'));
  if (!/^[A-Z]{2}$/.test(country)) throw new Error(t('Pays : code à deux lettres (FR, BE, CH…).'));
  return { name, organization, email, country };
}

type Owner = ReturnType<typeof ownerIn>;

function selfSigned(owner: Owner, years: number, publicKey: KeyObject, privateKey: KeyObject) {
  const now = new Date();
  const end = new Date(now);
  end.setUTCFullYear(now.getUTCFullYear() + clamp(Math.round(years) || DEFAULT_YEARS, 1, 20));
  const serial = randomBytes(16);
  serial[0] = (serial[0] as number) & 0x7f;
  const algorithm = sequence(oid(OID.sha256WithRsa), nothing());
  const name = nameOf(owner);
  const keyInfo = publicKey.export({ format: 'der', type: 'spki' });
  const body = sequence(
    tagged(0, integer(Uint8Array.of(2))),
    integer(serial),
    algorithm,
    name,
    sequence(time(new Date(now.getTime() - BEFORE_MS)), time(end)),
    name,
    keyInfo,
    tagged(3, sequence(...extensionsOf(owner, keyInfo))),
  );
  return sequence(body, algorithm, bitString(sign('sha256', body, privateKey)));
}

const isAscii = (text: string) => /^[ -~]*$/.test(text);

function nameOf({ name, organization, email, country }: Owner) {
  const attribute = (type: string, value: Uint8Array) => setOf(sequence(oid(type), value));
  return sequence(
    attribute(OID.commonName, utf8String(name)),
    ...(organization ? [attribute(OID.organization, utf8String(organization))] : []),
    ...(email ? [attribute(OID.emailAddress, isAscii(email) ? der(0x16, latin1Bytes(email)) : utf8String(email))] : []),
    attribute(OID.country, der(0x13, latin1Bytes(country))),
  );
}

/** Digital signature, non-repudiation, encryption of keys and of data. */
const KEY_USAGE = der(0x03, Uint8Array.of(4, 0xf0));

function extensionsOf({ email }: Owner, keyInfo: Uint8Array) {
  const extension = (type: string, value: Uint8Array) => sequence(oid(type), octetString(value));
  const [, key] = children(keyInfo, readTlv(keyInfo)) as [Tlv, Tlv];
  const keyId = createHash('sha1').update(contentOf(keyInfo, key).subarray(1)).digest();
  return [
    // Empty: the certificate is no authority.
    extension(OID.basicConstraints, sequence()),
    extension(OID.keyUsage, KEY_USAGE),
    extension(OID.extendedKeyUsage, sequence(oid(OID.emailProtection))),
    extension(OID.subjectKeyIdentifier, octetString(keyId)),
    ...(email && isAscii(email) ? [extension(OID.subjectAltName, sequence(der(0x81, latin1Bytes(email))))] : []),
  ];
}
