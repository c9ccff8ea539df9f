import { expect, test } from 'vitest';
import { splitTabTitle } from './tabTitle';

test.each([
  ['Facture mars.pdf', 'Facture avril.pdf', 'Facture mars.pdf||'],
  ['Compte rendu du conseil municipal.pdf', '', 'Compte rendu du conseil mun|icipal|.pdf'],
  ['Liste des membres du bureau', '', 'Liste des membres du |bureau|'],
  ['Rapport annuel complet.backup1', '', 'Rapport annuel complet.b|ackup1|'],
  ['rapport-2024-031-service-technique.pdf', 'rapport-2024-032-service-technique.pdf', 'rapport-2024-|031…hnique|.pdf'],
  [
    'rapport-2024-031-service-technique.pdf',
    'rapport-2024-031-service-technique.pdf',
    'rapport-2024-031-service-tec|hnique|.pdf',
  ],
  ['ABC-projet-annexe-finale.pdf', 'ABD-projet-annexe-finale.pdf', 'ABC-projet-annexe-|finale|.pdf'],
  ['Procès-verbal de mars 2024 v1.pdf', 'Procès-verbal de juin 2024 v1.pdf', 'Procès-verbal de |mars…024 v1|.pdf'],
  ['Photos des vacances 🌞-2024.pdf', '', 'Photos des vacances |🌞-2024|.pdf'],
])('%s beside %s is shown as %s', (title, other, expected) => {
  const { head, tail, extension } = splitTabTitle(title, [title, other]);
  expect([head, tail, extension].join('|')).toBe(expected);
});
