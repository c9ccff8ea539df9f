import { expect, test } from 'vitest';
import { silencedTitle } from './silenceTitles';

test.each([
  ['Dossier Martin', 'dossiermartin', [7, 8, 9, 10, 11, 12], 'Dossier █████'],
  // Each of these letters has two units.
  ['𠮷野 𠮟る', '𠮷野𠮟る', [0, 1], '█████野 𠮟る'],
  ['Dossier : Martin', 'martindossier12', [0, 1, 2, 3, 4, 5], 'Dossier : █████'],
  ['Dossier Martin', 'martindossier12martin', [0, 1, 2, 3, 4, 5], 'Dossier Martin'],
  ['6 Contrat', 'contratfr7630006', [7, 8, 9, 10, 11, 12, 13, 14, 15], '6 Contrat'],
  ['Contrat 06 12', 'contrattél.0612', [11, 12, 13, 14], 'Contrat █████'],
  ['Avis Martin', 'martindossier12', [0, 1, 2, 3, 4, 5], 'Avis Martin'],
  ['Martin', 'martinetmartin', [0, 1, 2, 3, 4, 5], 'Martin'],
])('the title « %s » of a page that says « %s » without %j', (title, letters, gone, left) => {
  expect(silencedTitle(title, { letters, gone: new Set(gone) })).toBe(left);
});
