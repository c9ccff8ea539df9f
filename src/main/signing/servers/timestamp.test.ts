import { expect, test } from 'vitest';
import { type Identity, issue, stampImprint } from '../../../../test/fixtures/authority';
import { startServer } from '../../../../test/localServer';
import { OID } from '../der/oids';
import { children, contentOf, readTlv, type Tlv } from '../der/readDer';
import { integer, sequence } from '../der/writeDer';
import { askTimestamp } from './timestamp';

const authority = issue('Time', { uses: [OID.timeStamping] });
const signer = issue('Signer', { uses: [OID.emailProtection] });
const date = new Date('2026-03-01T10:00:00Z');
const signature = Buffer.from('a signature');

interface Mood {
  status?: number;
  /** As the answer says it: 0 is granted, 2 refused. */
  granted?: number;
  by?: Identity;
  /** Changes what was asked. */
  imprint?: Uint8Array;
  nonce?: Uint8Array;
  /** Changes the answer. */
  forge?(answer: Uint8Array): Uint8Array;
}

function startAuthority({ status = 200, granted = 0, by = authority, forge = answer => answer, ...mood }: Mood = {}) {
  return startServer((_, response, body) => {
    const [, imprint, nonce] = children(body, readTlv(body)) as [Tlv, Tlv, Tlv];
    const asked = {
      imprint: contentOf(body, children(body, imprint)[1] as Tlv),
      nonce: contentOf(body, nonce),
    };
    const answer = sequence(sequence(integer(Uint8Array.of(granted))), stampImprint(by, { ...asked, ...mood, date }));
    response.writeHead(status).end(forge(answer));
  });
}

test('a server certifies the time of a signature', async () => {
  const { address, asked } = await startAuthority({ granted: 1 });
  expect(await askTimestamp(signature, { url: address })).toMatchObject({ time: date.getTime() });
  expect(asked[0]).toContain('POST / application/timestamp-query');
});

test.each<[string, Mood, string?]>([
  ['Le jeton d’horodatage ne porte pas sur cette signature.', { imprint: new Uint8Array(32) }],
  ['Réponse d’horodatage rejouée ou erronée (nombre aléatoire différent).', { nonce: Uint8Array.of(1) }],
  [
    'Le jeton d’horodatage n’est pas signé par son autorité.',
    { by: { certificate: authority.certificate, key: signer.key } },
  ],
  ['Le certificat de l’autorité d’horodatage n’est pas fait pour horodater, ou n’est plus valable.', { by: signer }],
  ['L’autorité d’horodatage a refusé la demande.', { granted: 2 }],
  ['Réponse illisible de l’autorité d’horodatage.', { forge: answer => answer.subarray(0, 100) }],
  ['L’autorité d’horodatage demande un identifiant et un mot de passe (403).', { status: 403 }],
  ['L’autorité d’horodatage a refusé l’identifiant ou le mot de passe (401).', { status: 401 }, 'mairie'],
  ['L’autorité d’horodatage a répondu par une erreur (500).', { status: 500 }],
])('%s', async (sentence, mood, username) => {
  const { address } = await startAuthority(mood);
  await expect(askTimestamp(signature, { url: address, username })).rejects.toThrow(sentence);
});

test('a server that can’t be reached is named', async () => {
  const url = 'http://127.0.0.1:1/';
  await expect(askTimestamp(signature, { url })).rejects.toThrow(`Autorité d’horodatage injoignable (${url})`);
});
