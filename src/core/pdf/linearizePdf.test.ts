import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { richPdf } from '../../../test/fixtures/richPdf';
import { openDocument } from '../../../test/openDocument';
import { pdfReaders, protectedByQpdf } from '../../../test/pdfReaders';
import type { DocumentSecurity } from '../protection/security';
import { ALL_PERMISSIONS } from './encryption/permissions';
import { linearizePdf } from './linearizePdf';
import { latin1 } from './strings';

const LINEAR = 'no linearization errors';
const noPrint = { ...ALL_PERMISSIONS, printing: false };

test.each<[string, Partial<DocumentSecurity>]>([
  ['both passwords', { userPassword: 'été', ownerPassword: 'owner' }],
  ['an open password alone', { userPassword: 'user' }],
  ['a permissions password alone', { ownerPassword: 'owner', permissions: noPrint }],
  ['an older cipher', { userPassword: 'user', ownerPassword: 'owner', algorithm: 'RC4-128' }],
  ['readable metadata', { userPassword: 'user', algorithm: 'AES-128', scope: 'allButMetadata' }],
])('a document with %s is protected as before', async (_, chosen) => {
  const security = { userPassword: '', ownerPassword: '', permissions: ALL_PERMISSIONS, ...chosen };
  const { build } = await openDocument([richPdf()]);
  const [usual, forWeb] = [
    await build(undefined, { security }),
    await build(undefined, { security }, { isForWeb: true }),
  ];
  expect(forWeb.notForWeb).toBeUndefined();
  const [before, after] = [usual, forWeb].map(({ bytes }) => pdfReaders(bytes, security.userPassword));
  expect(after?.qpdf('--check-linearization')).toContain(LINEAR);
  expect(after?.qpdf('--show-encryption')).toBe(before?.qpdf('--show-encryption'));
  expect(after?.pages()).toEqual(before?.pages());
});

test.each(['user', 'owner'])(
  'a protection that came with the file stays whole where only its %s password is known',
  async password => {
    const file = protectedByQpdf(richPdf(), 'user', ['256', '--print=none']);
    const { build } = await openDocument([file], password);
    const { bytes } = await build(undefined, {}, { isForWeb: true });
    for (const known of ['user', 'owner']) {
      const { qpdf } = pdfReaders(bytes, known);
      expect(qpdf('--show-encryption')).toBe(pdfReaders(file, known).qpdf('--show-encryption'));
      expect(qpdf('--check-linearization')).toContain(LINEAR);
    }
  },
);

test('where only the attachments are protected, the copy stays as it is, and says so', async () => {
  const security = {
    userPassword: 'user',
    ownerPassword: '',
    permissions: ALL_PERMISSIONS,
    scope: 'attachments',
  } as const;
  const { build } = await openDocument([richPdf()]);
  const { bytes, notForWeb } = await build(undefined, { security }, { isForWeb: true });
  expect(notForWeb).toMatch('seules les pièces jointes');
  expect(pdfReaders(bytes, 'user').qpdf('--show-encryption')).toContain('stream encryption method: none');
});

test.each(['1.4', '1.7'])('a file of version %s stays one', async version => {
  const bytes = await linearizePdf(handmade('a b c', {}, version));
  expect(pdfReaders(bytes).qpdf('--check-linearization')).toContain(LINEAR);
  expect(latin1(bytes).slice(0, 8)).toBe(`%PDF-${version}`);
  expect(latin1(bytes).includes('/ObjStm')).toBe(version === '1.7');
});

test('a damaged file fails with what is wrong with it', async () => {
  await expect(linearizePdf(handmade('a').subarray(0, 300))).rejects.toThrow(
    /^Optimisation pour le Web impossible : .+/,
  );
  expect(process.exitCode).toBeUndefined();
});
