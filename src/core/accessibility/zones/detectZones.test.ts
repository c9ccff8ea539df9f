import { expect, test } from 'vitest';
import { drawnRuns } from '../../../../test/fixtures/drawnRuns';
import { detectLayout } from './detectLayout';
import { detectZones } from './detectZones';
import { zoneAt } from './readingZones';
import { validateZones } from './validateZones';

/** The type of each zone and how its text begins. */
function zonesIn(page: string) {
  const runs = drawnRuns(page);
  const zones = detectZones(runs, [], detectLayout(runs).zones);
  expect(validateZones(zones)).toEqual([]);
  return zones
    .map(({ type }, index) => {
      const first = runs.find(({ x1, y }) => zoneAt(zones, x1 + 2, y + 3) === index);
      return `${type} ${first?.text.split(' ')[0]}`;
    })
    .join(', ');
}

test.each<[string, string, string]>([
  [
    'headings are told by their size, and bold ones stay apart',
    `
# Rapport

Le conseil a voté les crédits qui sont
nécessaires aux travaux de l’école.
* Délais
Les travaux dureront un an et seront
terminés pour la rentrée.`,
    'H1 Rapport, P Le, P Délais, P Les',
  ],
  [
    'a paragraph ends where its last line does, or before an indented one',
    `
Le conseil a voté les crédits qui sont
nécessaires.
Les travaux dureront un an et seront
terminés pour la rentrée des classes.
   La voirie sera refaite la nuit pour
ne gêner personne.`,
    'P Le, P Les, P La',
  ],
  [
    'tables and lists stay as they are among the text',
    `
Voici les pièces à fournir pour la demande :
• une copie de la pièce d’identité
• un plan
Les dépenses ont été les suivantes :

Poste            Budget
Personnel      1 250,00
Bâtiments        310,00`,
    'P Voici, L •, P Les, Table Poste',
  ],
])('%s', (_case, page, zones) => {
  expect(zonesIn(page)).toBe(zones);
});

test('images are figures, and a page without text has no other zones', () => {
  expect(detectZones([])).toEqual([]);
  expect(detectZones([], [[0, 0, 50, 50]])).toMatchObject([{ type: 'Figure', rect: [0, 0, 50, 50] }]);
});
