import { expect, onTestFinished, test } from 'vitest';
import { dejaVuSans } from '../../../test/fixtures/fonts';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import { ALL_PERMISSIONS } from '../pdf/encryption/permissions';
import { latin1Bytes } from '../pdf/strings';
import { setFontSource } from '../systemFonts/systemFonts';
import { buildEnvelope } from './buildEnvelope';
import type { EnvelopeRequest } from './envelope';
import { envelopeMailBody } from './envelopeMailBody';

const request = (more: Partial<EnvelopeRequest> = {}): EnvelopeRequest => ({
  title: ' Marché 2026 ',
  sender: 'Zoé',
  message: '',
  files: [{ name: 'plan.txt', bytes: latin1Bytes('un') }],
  date: new Date(2026, 10, 9),
  ...more,
});
const twins = ['un', 'deux'].map(text => ({ name: 'Annexe.txt', bytes: latin1Bytes(text) }));
const security = { userPassword: 'clé', ownerPassword: '', permissions: ALL_PERMISSIONS };

test('files of one name are all in the envelope, which speaks of a password only when it asks for one', async () => {
  const locked = await buildEnvelope(request({ files: twins }), security);
  expect(() => pdfReaders(locked)).toThrow();
  const { qpdf, pages } = pdfReaders(locked, 'clé');
  expect(['Annexe.txt', 'Annexe (2).txt'].map(key => qpdf(`--show-attachment=${key}`))).toEqual(['un', 'deux']);
  expect(pages()[0]).toContain('Documents protégés par mot de passe — 09/11/2026');

  const restricted = { ...security, userPassword: '', ownerPassword: 'x' };
  const permissions = { ...ALL_PERMISSIONS, copying: false };
  const free = pdfReaders(await buildEnvelope(request({ files: twins }), { ...restricted, permissions }));
  expect(free.pages()[0]).toContain('2 fichiers réunis — 09/11/2026');
  expect(free.pages()[0]).not.toContain('mot de passe');
});

test('a long message goes on over further pages, in letters of all scripts, and every file is listed', async () => {
  setFontSource(null, async () => [{ bytes: dejaVuSans(), subset: true }]);
  onTestFinished(() => setFontSource(null));
  const message = Array.from({ length: 100 }, (_, line) => `Ligne ${line}`).join('\r\n');
  const fields = [
    { label: 'Destinataire', value: ' Υπουργείο ' },
    { label: 'Service', value: ' ' },
  ];
  const { pages } = pdfReaders(await buildEnvelope(request({ message, fields }), null));
  expect(pages()).toHaveLength(3);
  expect(pages()[0]).toContain('Destinataire : Υπουργείο');
  expect(pages()[0]).not.toContain('Service');
  expect(pages().join()).toMatch(/Ligne 99\s+Pièces jointes \(1\)\s+•\s+plan.txt — 2 o/);
});

test('a portfolio shows the first page of its first PDF, but not that of a protected one', async () => {
  const pdf = handmade('A B');
  const options = { kind: 'portfolio', cover: 'firstFile' } as const;
  const coverOf = async (bytes: Uint8Array) => {
    const files = [...twins, { name: 'Plan.PDF', bytes, folder: 'Plans' }];
    const { pages, everything } = pdfReaders(await buildEnvelope(request({ files }), null, options));
    expect(everything()).toContain('/Collection');
    return pages();
  };
  expect(await coverOf(pdf)).toEqual(['A']);
  const [generated] = await coverOf(protectedByQpdf(pdf, '', ['256']));
  expect(generated).toMatch(/^Porte-documents\s/);
});

test.each([
  ['password', '2. Saisissez le mot de passe', '3. Affichez'],
  ['certificate', '2. Le document est chiffré pour votre certificat', '3. Affichez'],
  ['none', '1. Enregistrez', '2. Affichez'],
] as const)(
  'the letter tells how to open an envelope, and only of an open one what is in it: %s',
  (opening, ...steps) => {
    const files = [{ name: 'a.zip', bytes: new Uint8Array(1_572_864), ownPassword: true }];
    const letter = envelopeMailBody(request({ files, message: 'Bien reçu' }), opening, true);
    for (const step of steps) expect(letter).toContain(step);
    const told = [
      '« Marché 2026 »',
      '\nBien reçu\n',
      '  - a.zip (1,5 Mo) — protégée par son propre mot de passe\n',
      'signés',
    ];
    expect(told.filter(text => letter.includes(text))).toEqual(opening === 'none' ? told : []);
    expect(letter).toMatch(/\nCordialement,\nZoé$/);
  },
);
