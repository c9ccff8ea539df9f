import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { joinBytes } from '../../shared/joinBytes';
import { OID } from './der/oids';
import { integer, oid, sequence, setOf, tagged } from './der/writeDer';
import { pfxIdentity } from './keys/pfxIdentity';
import { createSelfSignedCertificate } from './keys/selfSigned';
import { trustStore } from './trustStore';

async function certificateOf(name: string, organization = '') {
  const request = { name, organization, email: `${name}@mairie.fr`, years: 1, password: 'secret' };
  const { certificate } = await pfxIdentity(await createSelfSignedCertificate(request), 'secret');
  return certificate.der;
}

const pem = (der: Uint8Array, label = 'CERTIFICATE') =>
  Buffer.from(
    `Sujet : quelqu’un\n-----BEGIN ${label}-----\n${Buffer.from(der).toString('base64')}\n-----END ${label}-----\n`,
  );

/** What .p7b files are: certificates without a signature. */
const bundle = (...certificates: Uint8Array[]) =>
  sequence(
    oid(OID.signedData),
    tagged(
      0,
      sequence(integer(Uint8Array.of(1)), setOf(), sequence(oid(OID.data)), tagged(0, ...certificates), setOf()),
    ),
  );

test('certificates of every kind of file are approved once, and what is damaged hides none of them', async () => {
  const path = join(temporaryFolder(), 'profil', 'identites-approuvees.json');
  const store = trustStore(path);
  const [anne, zoe] = [await certificateOf('Anne', 'Mairie'), await certificateOf('Zoé')];
  expect(() => store.add([anne, Buffer.from('un texte')], false)).toThrow('Aucun certificat reconnu dans ce fichier');
  expect([
    store.add([anne], false),
    store.add([joinBytes([pem(anne), pem(zoe)]), pem(zoe)], true),
    store.add([bundle(anne, zoe)], true),
    store.add([pem(bundle(zoe), 'PKCS7')], true),
  ]).toEqual([1, 1, 0, 0]);

  const damaged = { der: 'AAAA', root: true, addedAt: '2020-01-01T00:00:00.000Z' };
  writeFileSync(path, JSON.stringify([damaged, ...JSON.parse(readFileSync(path, 'utf8'))]));
  const [first, second] = store.list();
  expect([first, second]).toMatchObject([
    { name: 'Anne', organization: 'Mairie', email: 'Anne@mairie.fr', issuer: 'Anne', root: false },
    { name: 'Zoé', root: true, fingerprint: expect.stringMatching(/^([\dA-F]{2}:){31}[\dA-F]{2}$/) },
  ]);
  store.setRoot(first?.fingerprint ?? '', true);
  store.remove(second?.fingerprint ?? '');
  expect(store.certificates()).toEqual([{ der: expect.any(Uint8Array), root: true }]);
  expect(JSON.parse(readFileSync(path, 'utf8'))).toEqual([damaged, expect.objectContaining({ root: true })]);
});

test('a list that can’t be read is set aside, and not replaced by less', async () => {
  const path = join(temporaryFolder(), 'identites-approuvees.json');
  const store = trustStore(path);
  store.add([await certificateOf('Anne')], false);
  const cutOff = readFileSync(path, 'utf8').slice(0, -3);
  writeFileSync(path, cutOff);
  expect(store.add([await certificateOf('Zoé')], false)).toBe(1);
  expect(store.list()).toMatchObject([{ name: 'Zoé' }]);
  expect(readFileSync(`${path}.illisible`, 'utf8')).toBe(cutOff);
});
