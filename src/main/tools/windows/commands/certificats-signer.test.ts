import koffi from 'koffi';
import { expect, test, vi } from 'vitest';
import { issue } from '../../../../../test/fixtures/authority';
import { fingerprints } from '../../../signing/certificates/certificateInfo';
import run from './certificats-signer';

/** A card with one key of CNG, which answers as Windows' documentation says. */
const card = vi.hoisted(() => ({
  certificate: null as Buffer | null,
  /** Grows whenever the card is put in; 0 while it is out. */
  inserted: 1,
  /** What its next signature fails with. */
  error: 0,
  owner: 0n,
  /** For each key that was opened, when the card had been put in. */
  opened: [] as number[],
  closed: 0,
}));

vi.mock('../calls/library', () => {
  const windows: Record<string, (...given: never[]) => unknown> = {
    CertFindCertificateInStore: () => card.certificate,
    CryptAcquireCertificatePrivateKey(
      _of,
      how: number,
      window: Buffer,
      key: number[],
      kind: number[],
      isOurs: number[],
    ) {
      if (!card.inserted) return false;
      card.owner = how & 0x80 ? window.readBigUInt64LE() : 0n;
      [key[0], kind[0], isOurs[0]] = [card.opened.push(card.inserted), 0xffffffff, 1];
      return true;
    },
    NCryptSignHash(key: number, padding: unknown, digest: Buffer, _length, signature: Buffer, _room, size: number[]) {
      if (card.opened[key - 1] !== card.inserted) return 0x80100069 | 0;
      if (card.error) return card.error | 0;
      expect(padding).toBeNull();
      size[0] = digest.copy(signature) + digest.copy(signature, digest.length);
      return 0;
    },
    NCryptFreeObject: () => ++card.closed,
    GetLastError: () => 0x8010000c,
    FormatMessageW: () => 0,
  };
  const func = (...given: string[]) => windows[given[1] ?? /(\w+)\(/.exec(String(given))?.[1] ?? ''] ?? (() => ({}));
  return { library: () => ({ func }) };
});

test('a card signs without a question for each document, also after it was pulled out', async () => {
  const { certificate } = issue('Adèle');
  card.certificate = Buffer.alloc(40);
  card.certificate.writeBigUInt64LE(BigInt(koffi.address(certificate.der)), 8);
  card.certificate.writeUInt32LE(certificate.der.length, 16);
  const digest = Buffer.alloc(32, 7);
  const signed = `EC ${Buffer.alloc(64, 7).toString('base64')}`;

  const steps: [change: Partial<typeof card>, answer: string, opened: number][] = [
    [{}, signed, 1],
    [{}, signed, 1],
    [{ inserted: 0 }, 'ERR introuvable', 1],
    [{ inserted: 2 }, signed, 2],
    [{ inserted: 3 }, signed, 3],
    [{ error: 0x8010006e }, 'ERR annulé', 3],
    [{ error: 0x8010006c }, 'ERR le code PIN est bloqué après trop d’erreurs', 4],
    [{ error: 0x80090010 }, 'ERR Windows : 0x80090010', 5],
    [{ error: 0 }, signed, 6],
    [{ certificate: null, inserted: 0 }, 'ERR introuvable', 6],
  ];
  const answers: [answer: string, opened: number][] = [];
  await run({
    option: () => '',
    input: async () => '',
    async *requests() {
      for (const [change] of steps) {
        Object.assign(card, change);
        yield `${fingerprints(certificate).sha1} ${digest.toString('base64')} 4711`;
      }
    },
    write: async answer => void answers.push([answer, card.opened.length]),
  });
  expect(answers).toEqual(steps.map(([, ...expected]) => expected));
  expect(card).toMatchObject({ owner: 4711n, closed: card.opened.length });
});
