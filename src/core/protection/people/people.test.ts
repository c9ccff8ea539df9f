import { describe, expect, test } from 'vitest';
import { richPdf } from '../../../../test/fixtures/richPdf';
import { openDocument } from '../../../../test/openDocument';
import { joinBytes } from '../../../shared/joinBytes';
import { readAttachments } from '../../attachments/readAttachments';
import { rewritePdf } from '../../forms/rewritePdf';
import type { CertificateProtection } from '../../pdf/encryption/certificateProtection';
import { fileKey } from '../../pdf/encryption/deriveKey';
import { NO_BYTES } from '../../pdf/encryption/keys';
import { ALL_PERMISSIONS, permissionBits } from '../../pdf/encryption/permissions';
import { openedEncryption, openPdf } from '../../pdf/openPdf';
import { savePdf } from '../../pdf/savePdf';
import { latin1, latin1Bytes, toHex } from '../../pdf/strings';
import { encryptDocument } from '../encryptDocument';
import { type DocumentSecurity, type KeptEncryption, settingsOf } from '../security';
import { type Envelope, lockForPeople, type SealEnvelopes } from './lockForPeople';
import { unlockForPeople } from './unlockForPeople';

/** Nothing is packed, so that it can be seen. */
const PLAINLY = { version: '1.4' };
const encrypted = async (pdf: Uint8Array, security: DocumentSecurity) =>
  encryptDocument(await openPdf(pdf), security, PLAINLY);

/** Envelopes of glass: what is in them is all there is. */
const seal: SealEnvelopes = async envelopes => envelopes.map(({ content }) => content);
const unlock = (pdf: Uint8Array, rank = 0) => unlockForPeople(pdf, async envelopes => envelopes[rank] as Uint8Array);

const person = { name: 'Marie', email: '', issuer: '', validTo: '', der: btoa('certificate') };
const reader = { ...person, permissions: { ...ALL_PERMISSIONS, modifying: false, printing: false } };
const lock = (choices?: Partial<CertificateProtection>) =>
  lockForPeople({ recipients: [person, reader, person], permissions: ALL_PERMISSIONS, ...choices }, seal);

const WORDS = ['(Writer)', 'factur-x', '(A1)', '<facture>'];
const wordsIn = (pdf: Uint8Array) => WORDS.filter(word => latin1(pdf).includes(word)).join(' ');
const rightsWith = async (pdf: Uint8Array, password: string) => openedEncryption(await openPdf(pdf, password))?.rights;

describe('a document for people', () => {
  test.each([
    // What stays readable in the file: the title, the metadata, a page, an attachment.
    [undefined, undefined, 'AES 256 bits', ''],
    ['AES-128', undefined, 'AES 128 bits', ''],
    [undefined, 'allButMetadata', 'AES 256 bits', 'factur-x'],
    ['AES-128', 'allButMetadata', 'AES 128 bits', 'factur-x'],
    [undefined, 'attachments', 'AES 256 bits', '(Writer) factur-x (A1)'],
    ['AES-128', 'attachments', 'AES 128 bits', '(Writer) factur-x (A1)'],
  ] as const)('with %s of %s gives each his rights, and hides the rest', async (algorithm, scope, told, readable) => {
    const file = richPdf('A', { invoice: '<</Type/EmbeddedFile>> stream <facture>' });
    const pdf = await encrypted(file, await lock({ ...(algorithm && { algorithm }), ...(scope && { scope }) }));
    expect(wordsIn(pdf)).toBe(readable);

    const [all, some] = [await unlock(pdf), await unlock(pdf, 1)];
    const doc = await openPdf(pdf, some);
    expect(openedEncryption(doc)).toMatchObject({ algorithm: told, scope: scope ?? 'all' });
    expect(openedEncryption(doc)?.rights).toMatchObject({ modifying: false, printing: 'none', copying: true });
    expect(await rightsWith(pdf, all)).toMatchObject({ modifying: true, printing: 'high' });
    expect(readAttachments(doc).map(({ bytes }) => latin1(bytes))).toEqual(['<facture>']);
    expect(wordsIn(await savePdf(doc, PLAINLY))).toBe(wordsIn(file));
  });

  test('stays as it is encrypted when it is saved, and opens with its own key only', async () => {
    const pdf = await encrypted(richPdf(), await lock());
    const password = await unlock(pdf, 1);
    const saved = (await (await openDocument([pdf], password)).build()).bytes;
    const { bytes } = await rewritePdf(saved, password, async () => undefined);
    expect([await unlock(bytes), await unlock(bytes, 1)]).toEqual([await unlock(pdf), password]);
    expect(await rightsWith(bytes, password)).toMatchObject({ modifying: false });

    const other = await encrypted(richPdf(), await lock());
    for (const tried of ['', 'typed', '\0:no key', password])
      await expect(openPdf(other, tried)).rejects.toMatchObject({ name: 'CertificateError' });
  });
});

const SEED = latin1Bytes('twenty bytes of seed');
const written = (bits: number) => Uint8Array.of(bits >> 24, bits >> 16, bits >> 8, bits);
const reading = permissionBits({ ...ALL_PERMISSIONS, modifying: false });

describe('a document that another program has locked for people', () => {
  test.each([
    ['/V 1/SubFilter/adbe.pkcs7.s3', 40],
    ['/V 2/SubFilter/adbe.pkcs7.s4/Length 128', 128],
    ['/V 4/SubFilter/adbe.pkcs7.s5/CF<</C<</CFM/V2/Length 128/Recipients[]>>>>/StmF/C/StrF/C', 128],
    ['/V 4/SubFilter/adbe.pkcs7.s5/CF<</C<</CFM/AESV2/Length 16/Recipients[]>>>>/StmF/C/StrF/C', 128],
  ])('opens with %s', async (entries, bits) => {
    const envelope = new Uint8Array([...SEED, ...written(reading)]);
    const recipients = `/Recipients[<${toHex(envelope)}>]`;
    const inFilter = entries.replace('/Recipients[]', recipients);
    const dictionary = `<</Filter/Adobe.PubSec${inFilter}${inFilter === entries ? recipients : ''}>>`;
    const settings: DocumentSecurity = { userPassword: '', ownerPassword: '', permissions: ALL_PERMISSIONS };
    const kept = { dictionary, id: SEED, key: fileKey(SEED, [envelope], true, bits), settings: settingsOf(settings) };
    const pdf = await encrypted(richPdf(), { ...settings, kept });
    expect(wordsIn(pdf)).toBe('');
    expect(wordsIn(await savePdf(await openPdf(pdf, await unlock(pdf)), PLAINLY))).toBe(wordsIn(richPdf()));
  });

  test('is refused when its cipher is not known', async () => {
    const dictionary = `<</Filter/Adobe.PubSec/V 6/CF<</C<</CFM/AESV4/Recipients[<00>]>>>>/StmF/C/StrF/C>>`;
    const { kept, ...settings } = await lock();
    const pdf = await encrypted(richPdf(), { ...settings, kept: { ...(kept as KeptEncryption), dictionary } });
    await expect(openPdf(pdf)).rejects.toThrow('façon inconnue');
    await expect(unlock(pdf)).rejects.toThrow('façon inconnue');
  });

  test.each([
    ['the highest byte first', written(reading), false],
    ['the lowest byte first', written(reading).reverse(), false],
    ['clear bits where they mean nothing', written(reading & 0xfff), false],
    ['the right to everything', written(2), true],
    ['no word of them', NO_BYTES, true],
  ])('gives its rights, written with %s', async (_how, rights, modifying) => {
    const sealed: SealEnvelopes = async ([envelope]) => [
      joinBytes([(envelope as Envelope).content.slice(0, 20), rights]),
    ];
    const pdf = await encrypted(
      richPdf(),
      await lockForPeople({ recipients: [person], permissions: ALL_PERMISSIONS }, sealed),
    );
    expect(await rightsWith(pdf, await unlock(pdf))).toMatchObject({ modifying, copying: true });
  });
});
