import { expect, test } from 'vitest';
import { captionLines } from './captionLines';
import { assignKeyTips, keyLetters, matchKeyTip, tabKeyTips } from './keyTipCodes';
import { COLLAPSED_WIDTH, fitRibbon, TIGHT_SLACK } from './ribbonFold';
import { nextRibbonTabLevel, type TabLevel } from './ribbonTabsFit';

/** Their widths unfolded, then after "/" folded; "!" is kept, "+" folds last and "?" is not yet measured. They are named A, B… */
const groups = (widths: string) =>
  widths.split(' ').map((text, index) => {
    const [open, folded] = text.split('/').map(part => Number.parseInt(part, 10) || undefined);
    return { label: 'ABCD'.charAt(index), open, folded, keep: text.endsWith('!'), late: text.endsWith('+') };
  });

test.each([
  ['300 200 150 100', 750, ''],
  ['300 200 150 100', 600, 'B D'],
  ['300 200 150', 640, 'tight'],
  ['200 300 150 100', 600, 'B'],
  ['200 300 150 100', 746, 'tight'],
  ['200 300 150 100', 655, 'C tight'],
  ['200 300 150 100', 100, 'B C D'],
  ['200 300 150! 100', 100, 'B D'],
  ['200 ? 70 100/110', 100, ''],
  ['200 300+ 300+ 100', 800, 'A'],
  ['200 300+ 300+ 100', 600, 'C A'],
])('groups of %s in %i pixels: %s', (widths, room, expected) => {
  const { fold, tight } = fitRibbon(groups(widths), room, COLLAPSED_WIDTH, TIGHT_SLACK);
  expect([...fold, ...(tight ? ['tight'] : [])].join(' ')).toBe(expected);
});

test.each<[TabLevel, overflow: number, slack: number, TabLevel]>([
  [0, 1, 0, 0],
  [0, 2, 0, 1],
  [2, 50, 0, 2],
  [1, 0, 81, 1],
  [1, 0, 82, 0],
  [2, 0, 61, 2],
  [2, 0, 500, 1],
])('ten tabs at level %i, %i pixels too wide and with %i free, go to level %i', (level, overflow, slack, next) => {
  expect(nextRibbonTabLevel(level, { overflow, slack, count: 10 })).toBe(next);
});

test.each([
  ['MS Word', 'MS Word'],
  ['Reconnaissance du texte (OCR)', 'Reconnaissance|du texte (OCR)'],
  ['Porte-documents', 'Porte-|documents'],
  ['Per E-Mail senden', 'Per E-Mail|senden'],
  ['Stapelverarbeitung', 'Stapelverarbeitung'],
])('the caption %s is %s', (caption, lines) => expect(captionLines(caption).join('|')).toBe(lines));

test.each([
  [['Ouvrir', 'Enregistrer', 'Enregistrer sous', 'Imprimer'], 'O EN ES I'],
  [['Rotation', 'Couper', 'Conversion'], 'R CO CN'],
  [['…', 'Zoom', 'Étendue', 'Œil'], 'A Z E O'],
])('the key tips of %j are %s', (labels, codes) => expect(assignKeyTips(labels).join(' ')).toBe(codes));

test('the French tabs have their letters, and contextual ones those that are left', () => {
  const names =
    'Fichier,Accueil,Pages,Commentaire,Édition,Formulaires,Protection,Conversion,Traitement avancé,Affichage,Aide';
  const tips = tabKeyTips([...names.split(','), 'Format du texte', 'Format du commentaire']);
  expect(tips.join('')).toBe('FAPCEORVTHIBD');
});

test('however many labels are alike, typing its code reaches each of them and no other', () => {
  const codes = assignKeyTips([...Array(40).fill('Zoom'), 'Aide', 'à'], new Set(['B']));
  expect(codes.map(code => matchKeyTip(codes, code).candidates)).toEqual(codes.map((_, index) => [index]));
  expect([matchKeyTip(codes, 'Z').exact, keyLetters('L’œil à jour…')]).toEqual([null, 'L OEIL A JOUR']);
});
