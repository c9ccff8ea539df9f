import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { FakeDialogs } from '../../../test/fakeShell';
import { handmade } from '../../../test/fixtures/handmade';
import { pdfReaders } from '../../../test/pdfReaders';
import { ALL_PERMISSIONS } from '../../core/pdf/encryption/permissions';
import { protectPdf } from '../../core/protection/protectPdf';
import type { DocumentSecurity } from '../../core/protection/security';
import type { Caller } from '../shell/serve';
import { createProtectedStorage, keyProtection } from '../system/protectedStorage';
import { profileSecurity } from './profileSecurity';
import type { CallOperation } from './thread/startSigningThread';
import { timestampPasswords } from './timestampPasswords';

const key = randomBytes(32);
const storage = createProtectedStorage(keyProtection(async () => key));
const inThread = ((_name: string, ...request: Parameters<typeof protectPdf>) =>
  protectPdf(...request)) as CallOperation;
const caller = {} as Caller;
const security: DocumentSecurity = {
  userPassword: 'été',
  ownerPassword: 'clé',
  algorithm: 'AES-256',
  permissions: { ...ALL_PERMISSIONS, copying: false },
};

const { protectProfileSecurity, checkProfileSecurity, protectCreatedPdf } = profileSecurity(storage, inThread);
const formOf = async (security: DocumentSecurity) => String(await protectProfileSecurity?.(caller, security));
const protect = async (form: string, isForWeb = false, by = protectCreatedPdf) =>
  by?.(caller, handmade('A1 A2'), form, isForWeb);

test.each(['AES-256', 'AES-128', 'RC4-128'] as const)(
  'a created PDF gets the stored protection, %s',
  async algorithm => {
    const plain = { ...security, userPassword: 'ete', ownerPassword: 'cle', algorithm };
    const protectedPdf = await protect(await formOf(plain), true);
    const { qpdf, pages } = pdfReaders(protectedPdf?.bytes as Uint8Array, 'ete');
    expect(pages()).toEqual(['A1', 'A2']);
    expect(qpdf('--show-encryption')).toMatch(
      /Supplied password is user password[\s\S]*extract for any purpose: not allowed/,
    );
    expect(qpdf('--check-linearization')).toContain('no linearization errors');
  },
);

test('only what was stored for a profile protects, and no server gets it', async () => {
  const refused = 'saisissez-le de nouveau';
  const dialogs = new FakeDialogs();
  const { handlers, read } = timestampPasswords(storage, dialogs);
  const ofServer = String(await handlers.protectSecret?.(caller, 'sésame', 'http://tsa.fr'));
  for (const form of [
    ofServer,
    String(await storage.protect('sésame')),
    `${await formOf(security)}`.slice(4),
    'abîmé',
  ]) {
    await expect(checkProfileSecurity?.(caller, form)).rejects.toThrow(refused);
    await expect(protect(form)).rejects.toThrow(refused);
  }
  await checkProfileSecurity?.(caller, await formOf(security));
  await expect(protect('')).rejects.toThrow('aucun mot de passe enregistré');

  expect(await read(await formOf(security), 'http://tsa.fr', null)).toBe(undefined);
  expect(dialogs.boxes).toEqual([]);

  const locked = createProtectedStorage(keyProtection(() => Promise.reject(new Error('locked'))));
  const { protectCreatedPdf: byLocked } = profileSecurity(locked, inThread);
  await expect(protect(await formOf(security), false, byLocked)).rejects.toThrow('Windows n’est pas disponible');
});
