import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { encryptPdf } from '../../../core/protection/encryptDocument';
import { keptEncryption } from '../../../core/protection/keptEncryption';
import { BUILTIN_PROTECTION_PLANS } from '../../../core/protection/plans/plan';
import { type DocumentSecurity, keptInForce } from '../../../core/protection/security';
import { checkedSecurity, losesOwnerPassword, type ProtectionForm, startingForm } from './protectionForm';

const ask = (change: Partial<ProtectionForm>, planId = '') => {
  const plan = BUILTIN_PROTECTION_PLANS.find(({ id }) => id === planId);
  return checkedSecurity({ ...startingForm(null, plan), ...change }, plan, null);
};
const open = { open: 'lire', openAgain: 'lire' };
const owner = { restrict: true, owner: 'droits', ownerAgain: 'droits' };

test.each<[why: string, change: Partial<ProtectionForm>, sentence: string, planId?: string]>([
  ['nothing', {}, 'Saisissez un mot de passe d’ouverture ou restreignez'],
  [
    'no right to deny',
    { ...owner, permissions: ALL_PERMISSIONS },
    'Saisissez un mot de passe d’ouverture ou restreignez',
  ],
  ['two passwords', { ...open, openAgain: 'Lire' }, 'd’ouverture ne correspondent pas'],
  ['two owner passwords', { ...owner, ownerAgain: '' }, 'propriétaire ne correspondent pas'],
  ['no owner password', { ...open, restrict: true }, 'propriétaire est nécessaire'],
  ['one for both', { ...open, ...owner, owner: 'lire', ownerAgain: 'lire' }, 'doit être différent'],
  ['less than its plan', {}, 'Le plan « Confidentialité » exige', 'confidentialite'],
  ['attachments that all can open', { ...owner, scope: 'attachments' }, 'n’importe qui ouvrirait les pièces jointes'],
  [
    'letters that the cipher lacks',
    { open: 'Łódź', openAgain: 'Łódź', algorithm: 'AES-128' },
    'seul le chiffrement AES 256',
  ],
])('a protection with %s is refused', (_why, change, sentence, planId) => {
  expect(() => ask(change, planId)).toThrow(sentence);
});

test('a file that opens freely is not enough for a plan with a password', async () => {
  const open = { userPassword: '', ownerPassword: 'droits', permissions: ALL_PERMISSIONS };
  const value = await keptEncryption(await encryptPdf(handmade('Acte'), open));
  const [plan] = BUILTIN_PROTECTION_PLANS;
  expect(() => checkedSecurity(startingForm(value, plan), plan, value)).toThrow('exige un mot de passe d’ouverture');
});

test('what is hidden or impossible has no say', () => {
  const hidden = { owner: 'x', permissions: { ...ALL_PERMISSIONS, printing: false } };
  expect(ask({ ...open, ...hidden })).toMatchObject({ ownerPassword: '', permissions: ALL_PERMISSIONS });
  // RC4 would lack these letters, but can't leave out the metadata.
  const partly = { open: 'Łódź', openAgain: 'Łódź', algorithm: 'RC4-40', scope: 'allButMetadata' } as const;
  expect(ask(partly)).toMatchObject({ algorithm: 'AES-256', scope: 'allButMetadata' });
});

test.each<[typed: string, userPassword: string, sentence: string | undefined, isLost: boolean]>([
  ['lire', 'lire', undefined, true],
  ['droits', 'lire', 'n’est pas connu ici', false],
  ['droits', '', undefined, false],
  ['seul', 'seul', undefined, false],
])('a file opened with %j keeps %j until its protection changes', async (typed, userPassword, sentence, isLost) => {
  const ownerPassword = userPassword === 'seul' ? '' : 'droits';
  const permissions = { ...ALL_PERMISSIONS, copying: typed !== 'droits' };
  const bytes = await encryptPdf(handmade('Acte'), { userPassword, ownerPassword, permissions });
  const value = (await keptEncryption(bytes, typed)) as DocumentSecurity;
  const form = startingForm(value, undefined);
  expect(keptInForce(checkedSecurity(form, undefined, value))).toBe(value.kept);

  const changed = { ...form, algorithm: 'AES-128' } as const;
  const change = () => checkedSecurity(changed, undefined, value);
  if (sentence) expect(change).toThrow(sentence);
  else expect(change()).toMatchObject({ userPassword, algorithm: 'AES-128' });
  expect([losesOwnerPassword(form, value), losesOwnerPassword(changed, value)]).toEqual([false, isLost]);
});
