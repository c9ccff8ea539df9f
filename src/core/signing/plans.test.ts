import { expect, test } from 'vitest';
import { copyName } from '../protection/copyName';
import { planGroups, planSummary } from './describePlan';
import { readLook } from './looks';
import { readPlan, type SignaturePlan } from './plans';

const plan = (fields: Partial<SignaturePlan> = {}) => readPlan({ id: 'p1', name: 'Maire', ...fields }) as SignaturePlan;

test.each<[Partial<SignaturePlan>, look: string | undefined, lines: string[]]>([
  [
    { reason: ' Approbation du document ' },
    undefined,
    [
      'Signature d’approbation',
      'Visible sur la page, 6 × 3,2 cm',
      'Certificat : clé USB, carte à puce ou certificat installé',
      'Motif : Approbation du document',
      'Apparence : Standard',
    ],
  ],
  [
    { certify: 2, visible: false, source: 'file', location: 'Albi', contact: 'mairie@albi.fr', imageId: 'h1' },
    'Cachet',
    [
      'Certification ; ensuite permis : remplir les formulaires et signer',
      'Invisible',
      'Certificat : fichier .pfx ou .p12, choisi au moment de signer',
      'Lieu : Albi',
      'Contact : mairie@albi.fr',
    ],
  ],
])('the plan %j in a few lines', (fields, look, lines) => {
  expect(planSummary(plan(fields), 'cm', look)).toEqual(lines);
});

test.each([
  [['Maire'], 'Maire (copie)'],
  [['Maire', 'MAIRE (Copie)'], 'Maire (copie 2)'],
  [['Maire', 'Maire (copie)', 'Maire (copie 2)'], 'Maire (copie 3)'],
])('beside %j the copy is called %s', (existing, name) => {
  expect(copyName('Maire', existing)).toBe(name);
});

test('approvals and certifications stand apart, by name without accents and capitals', () => {
  const names = ['visa', 'Élu', 'Maire', 'État civil', 'adjoint'];
  const { sign, certify } = planGroups(names.map(name => plan({ name, certify: name === 'Maire' ? 1 : 0 })));
  expect([sign, certify].map(group => group.map(({ name }) => name))).toEqual([
    ['adjoint', 'Élu', 'État civil', 'visa'],
    ['Maire'],
  ]);
});

test('of what is stored, a damaged plan is none, and a damaged setting is the usual one', () => {
  expect([null, 'p1', {}, { id: 'p1' }].map(readPlan)).toEqual([undefined, undefined, undefined, undefined]);
  const read = plan({ certify: 5, width: -3, reason: null, lookId: 7, thumbprint: 'AB' } as object);
  expect(read).toMatchObject({ certify: 0, width: 170, reason: '', thumbprint: 'AB' });
  expect('lookId' in read).toBe(false);
  expect(readLook({ id: 'l1', name: 'Cachet', look: { captions: false, date: 'oui' } })?.look).toMatchObject({
    captions: false,
    date: true,
    distinguishedName: false,
  });
});
