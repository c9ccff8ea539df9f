import { execFileSync } from 'node:child_process';
import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { modernPfx } from '../../../test/fixtures/certificateFiles';
import { handmade, widget } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { temporaryFolder } from '../../../test/temporaryFolder';
import type { SignatureResult } from '../../core/signing/request';
import { joinBytes } from '../../shared/joinBytes';
import { certificateInfo } from './certificates/certificateInfo';
import { pfxIdentity } from './keys/pfxIdentity';
import { createSelfSignedCertificate } from './keys/selfSigned';
import { signPdf } from './signPdf';
import type { CoreServices } from './thread/coreServices';

const missing = () => Promise.reject(new Error('not in this test'));
const core: CoreServices = {
  certificateChain: missing,
  signDigest: missing,
  readFont: async () => null,
  readFontsFor: async () => [],
};
const adele = { name: 'Adèle', organization: '', email: '', years: 1, password: 'secret' };

/** The whole signed document, as the window puts it together. */
const signed = (pdf: Uint8Array, { kept = 0, bytes }: SignatureResult) => joinBytes([pdf.subarray(0, kept), bytes]);

/** What Poppler says of each signature. */
function checked(pdf: Uint8Array) {
  const file = join(temporaryFolder(), 'signé.pdf');
  writeFileSync(file, pdf);
  const text = execFileSync('pdfsig', ['-nocert', file], { encoding: 'utf8' });
  return Array.from(
    text.matchAll(/Common Name: (.*?)\n.*?Signature Type: (.*?)\n.*?Signature Validation: (.*?)\n/gs),
    found => found.slice(1).join(', '),
  );
}

test('one signs after the other, by different keys and in both formats, and other programs accept them all', async () => {
  const pdf = handmade('A');
  const first = await signPdf({ pdf, p12: modernPfx(), password: 'clé', reason: 'J’approuve' }, core);
  expect(first).toMatchObject({ certificate: { name: 'Élodie Martin' }, timestamp: null });
  const p12 = await createSelfSignedCertificate(adele);
  const once = signed(pdf, first);
  const second = await signPdf({ pdf: once, p12, password: 'secret', format: 'cades' }, core);
  expect(checked(signed(once, second))).toEqual([
    'Élodie Martin, adbe.pkcs7.detached, Signature is Valid.',
    'Adèle, ETSI.CAdES.detached, Signature is Valid.',
  ]);
  // Nobody signs with what he has not chosen.
  await expect(signPdf({ pdf }, core)).rejects.toThrow('Choisissez un certificat');
});

test('a field that is on two pages shows its signature on both, and other programs find it there', async () => {
  const place = widget('/Parent @field').replace('[0 0 9 9]', '[20 20 220 120]');
  const pdf = handmade('A B', {
    catalog: '/AcroForm<</Fields[@field]>>',
    field: '<</FT/Sig/T(Maire)/Kids[@first @second]>>',
    first: place,
    A: '/Annots[@first]',
    second: place,
    B: '/Annots[@second]',
  });
  const result = await signPdf({ pdf, p12: modernPfx(), password: 'clé', visible: { field: 'Maire' } }, core);
  const VALID = 'Élodie Martin, adbe.pkcs7.detached, Signature is Valid.';
  expect(checked(signed(pdf, result))).toEqual([VALID, VALID]);
  const name = expect.stringContaining('Élodie Martin');
  expect(pdfReaders(signed(pdf, result)).pages()).toEqual([name, name]);
});

test('a server that gives no time costs the time stamp, not the signature', async () => {
  const tsaUrl = 'http://127.0.0.1:1/';
  const pdf = handmade('A');
  const result = await signPdf({ pdf, p12: modernPfx(), password: 'clé', tsaUrl }, core);
  expect(result).toMatchObject({ timestamp: null, timestampError: expect.stringContaining('injoignable') });
  expect(checked(signed(pdf, result))).toEqual([expect.stringContaining('Signature is Valid.')]);
});

test('a card that answers with the signature of something else signs nothing', async () => {
  const { certificate, sign } = await pfxIdentity(modernPfx(), 'clé');
  const card = {
    ...core,
    certificateChain: async () => [certificate.der],
    signDigest: () => sign(Buffer.from('autre')),
  };
  const windowsCertificate = certificateInfo(certificate).sha1;
  await expect(signPdf({ pdf: handmade('A'), windowsCertificate }, card)).rejects.toThrow('ne correspond pas');
});

test('a certificate signs in its time only', async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2020-03-01T12:00:00Z') });
  onTestFinished(() => void vi.useRealTimers());
  const p12 = await createSelfSignedCertificate(adele);
  vi.setSystemTime('2021-03-02');
  await expect(signPdf({ pdf: handmade('A'), p12, password: 'secret' }, core)).rejects.toThrow(
    'Certificat hors de sa période de validité (2020-03-01 → 2021-03-01).',
  );
});
