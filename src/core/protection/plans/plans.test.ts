import { expect, test } from 'vitest';
import { ALL_PERMISSIONS, deniedRights, type Permissions } from '../../pdf/encryption/permissions';
import type { Algorithm } from '../security';
import { protectionSummary } from './labels';
import { BUILTIN_PROTECTION_PLANS, copyPlan, readProtectionPlan } from './plan';

const PLAN = { id: 'ppa', name: 'Marchés', permissions: { printing: true }, algorithm: 'AES-128' };
const ANNA = { name: 'Anna', der: 'MIIB' };
const people = (...recipients: unknown[]) => ({ ...PLAN, certificates: { recipients, permissions: ALL_PERMISSIONS } });

test.each([
  ['no record', 'Marchés'],
  ['no name', { ...PLAN, name: 3 }],
  ['the id of one of the program', { ...PLAN, id: 'confidentialite' }],
  ['no rights', { ...PLAN, permissions: null }],
  ['a cipher of its own', { ...PLAN, algorithm: 'toString' }],
  ['people who are none', { ...PLAN, certificates: 'Anna' }],
  ['nobody who could open the document', people()],
  ['one person without certificate', people(ANNA, { name: 'Bruno' })],
  ['a certificate that is no text', people({ ...ANNA, der: [1, 2] })],
])('a stored plan with %s is none', (_fault, stored) => {
  expect(readProtectionPlan(stored)).toBeUndefined();
});

test('of a stored plan only what it grants is granted, and it never passes for one of the program', () => {
  const stored = {
    ...PLAN,
    name: `\u202e${PLAN.name}\n${' '.repeat(500)}`,
    builtin: true,
    restrict: 'yes',
    permissions: { printing: 1, copying: true, assembly: 'x' },
  };
  const permissions = { printing: false, copying: true, modifying: false, annotating: false, fillingForms: false };
  expect(readProtectionPlan(stored)).toEqual({
    ...PLAN,
    description: '',
    openPassword: false,
    restrict: false,
    permissions,
  });
  expect(readProtectionPlan(people(ANNA))?.certificates?.recipients).toMatchObject([{ ...ANNA, email: '' }]);
});

test('a copy has a free name and belongs to the user', () => {
  const [first] = BUILTIN_PROTECTION_PLANS;
  if (!first) throw new Error();
  const copy = copyPlan(first, 'ppb', [first, { ...first, name: 'CONFIDENTIALITÉ (copie)' }]);
  expect(copy).toMatchObject({ id: 'ppb', name: 'Confidentialité (copie 2)', openPassword: true });
  expect(copy.builtin).toBeUndefined();
});

test('a protection says in a few lines what it denies', () => {
  const permissions = { ...ALL_PERMISSIONS, modifying: false };
  expect(deniedRights(permissions)).toEqual(['modification', 'assemblage des pages']);
  expect(deniedRights({ ...permissions, assembly: true, accessibility: false })).toEqual([
    'modification',
    'accès des lecteurs d’écran',
  ]);
  const summary = (permissions: Permissions, algorithm: Algorithm) =>
    protectionSummary({ openPassword: false, restrict: true, permissions, algorithm }).slice(1);
  const low = { ...ALL_PERMISSIONS, highResolution: false };
  expect(summary(low, 'RC4-128')).toEqual([
    'Droits : tout est permis.',
    'Impression en basse résolution seulement (150 ppp).',
    'Chiffrement : RC4 128 bits — faible, à réserver aux lecteurs très anciens.',
  ]);
  // The first encryption can neither limit the resolution nor allow forms without comments.
  expect(summary({ ...low, annotating: false }, 'RC4-40')).toEqual([
    'Interdit sans le mot de passe propriétaire : commentaires, remplissage des formulaires.',
    'Chiffrement : RC4 40 bits — faible, à réserver aux lecteurs très anciens.',
  ]);
});
