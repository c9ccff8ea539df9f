export const OID = {
  data: '1.2.840.113549.1.7.1',
  signedData: '1.2.840.113549.1.7.2',
  envelopedData: '1.2.840.113549.1.7.3',
  contentType: '1.2.840.113549.1.9.3',
  messageDigest: '1.2.840.113549.1.9.4',
  signingTime: '1.2.840.113549.1.9.5',
  tstInfo: '1.2.840.113549.1.9.16.1.4',
  timeStampToken: '1.2.840.113549.1.9.16.2.14',
  signingCertificate: '1.2.840.113549.1.9.16.2.12',
  signingCertificateV2: '1.2.840.113549.1.9.16.2.47',

  rsaEncryption: '1.2.840.113549.1.1.1',
  rsaOaep: '1.2.840.113549.1.1.7',
  rsaPss: '1.2.840.113549.1.1.10',
  sha256WithRsa: '1.2.840.113549.1.1.11',
  ecPublicKey: '1.2.840.10045.2.1',
  ecdsaWithSha256: '1.2.840.10045.4.3.2',
  ed25519: '1.3.101.112',
  sha1: '1.3.14.3.2.26',
  sha256: '2.16.840.1.101.3.4.2.1',
  aes256: '2.16.840.1.101.3.4.1.42',
  rc2: '1.2.840.113549.3.2',

  commonName: '2.5.4.3',
  country: '2.5.4.6',
  organization: '2.5.4.10',
  emailAddress: '1.2.840.113549.1.9.1',

  subjectKeyIdentifier: '2.5.29.14',
  keyUsage: '2.5.29.15',
  subjectAltName: '2.5.29.17',
  basicConstraints: '2.5.29.19',
  nameConstraints: '2.5.29.30',
  certificatePolicies: '2.5.29.32',
  policyMappings: '2.5.29.33',
  policyConstraints: '2.5.29.36',
  inhibitAnyPolicy: '2.5.29.54',
  reasonCode: '2.5.29.21',
  issuingDistributionPoint: '2.5.29.28',
  certificateIssuer: '2.5.29.29',
  expiredCertsOnCrl: '2.5.29.60',
  crlDistributionPoints: '2.5.29.31',
  extendedKeyUsage: '2.5.29.37',
  qualifiedStatements: '1.3.6.1.5.5.7.1.3',
  authorityInfoAccess: '1.3.6.1.5.5.7.1.1',
  ocsp: '1.3.6.1.5.5.7.48.1',
  caIssuers: '1.3.6.1.5.5.7.48.2',
  archiveCutoff: '1.3.6.1.5.5.7.48.1.6',

  serverAuth: '1.3.6.1.5.5.7.3.1',
  clientAuth: '1.3.6.1.5.5.7.3.2',
  emailProtection: '1.3.6.1.5.5.7.3.4',
  timeStamping: '1.3.6.1.5.5.7.3.8',
  ocspSigning: '1.3.6.1.5.5.7.3.9',
} as const;

/** How Node calls a digest, and how people do. */
export interface Hash {
  name: 'sha1' | 'sha224' | 'sha256' | 'sha384' | 'sha512';
  label: string;
}

const hash = (name: Hash['name']): Hash => ({ name, label: name.toUpperCase().replace('SHA', 'SHA-') });

/** By the identifier of the digest. */
export const HASHES: ReadonlyMap<string, Hash> = new Map([
  [OID.sha1, hash('sha1')],
  ['2.16.840.1.101.3.4.2.4', hash('sha224')],
  [OID.sha256, hash('sha256')],
  ['2.16.840.1.101.3.4.2.2', hash('sha384')],
  ['2.16.840.1.101.3.4.2.3', hash('sha512')],
]);

/** Algorithms of signatures that name their digest themselves. */
export const SIGNATURE_HASHES: ReadonlyMap<string, Hash> = new Map([
  ['1.2.840.113549.1.1.5', hash('sha1')],
  ['1.2.840.113549.1.1.14', hash('sha224')],
  [OID.sha256WithRsa, hash('sha256')],
  ['1.2.840.113549.1.1.12', hash('sha384')],
  ['1.2.840.113549.1.1.13', hash('sha512')],
  ['1.2.840.10045.4.1', hash('sha1')],
  ['1.2.840.10045.4.3.1', hash('sha224')],
  [OID.ecdsaWithSha256, hash('sha256')],
  ['1.2.840.10045.4.3.3', hash('sha384')],
  ['1.2.840.10045.4.3.4', hash('sha512')],
]);
