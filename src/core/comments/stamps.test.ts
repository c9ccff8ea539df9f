import { expect, test } from 'vitest';
import type { Common } from './annotation';
import type { StampModel } from './stampModels';
import {
  findStamp,
  initialsOf,
  type StampDesign,
  stampAnnotation,
  stampIcon,
  stampLayout,
  stampSublabel,
  standardStampLabel,
  textStampSize,
} from './stamps';
import { measureText } from './text/textFrame';

const NOON = new Date(2026, 0, 2, 12, 30);
const identity = { department: ' Urbanisme ', organization: 'Mairie', initials: 'AL', initials2: '' };

test.each<[StampModel, string]>([
  ['date', '02/01/2026'],
  ['dateTime', '02/01/2026 à 12:30'],
  ['dateAuthor', '02/01/2026 · Ada'],
  ['authorOrg', 'Ada · Urbanisme, Mairie'],
  ['initialsDate', 'AL · 02/01/2026'],
  ['initials2Date', 'AL · 02/01/2026'],
  ['dateTimeAuthor', '02/01/2026 à 12:30 · Ada'],
])('the second line of a stamp with %s', (model, line) => {
  expect(stampSublabel('Ada', NOON, model, identity)).toBe(line);
});

test('one without any name gives the date', () => {
  expect(stampSublabel(' ', NOON, 'authorOrg')).toBe('02/01/2026');
});

test.each([
  ['Ada Lovelace', 'AL'],
  [' jean-marc  petit ', 'JMP'],
  ['a b c d e', 'ABCD'],
  ['', ''],
])('the initials of "%s" are "%s"', (name, initials) => {
  expect(initialsOf(name)).toBe(initials);
});

const base: Common = {
  id: 'opdf-1',
  author: 'Ada Lovelace',
  created: NOON.toISOString(),
  modified: NOON.toISOString(),
  contents: '',
  color: [1, 1, 0],
  opacity: 0.4,
};
const picture = (width: number, height: number): StampDesign => ({
  id: 'own',
  label: 'Logo',
  image: { format: 'png', binary: 'b', width, height },
});

test.each<[width: number, height: number, rotation: number, rect: number[]]>([
  [400, 100, 0, [-100, -25, 100, 25]],
  [100, 60, 0, [-50, -30, 50, 30]],
  [300, 300, 0, [-60, -60, 60, 60]],
  [400, 100, 90, [-25, -100, 25, 100]],
])('a picture of %d × %d is stamped on a page turned by %d', (width, height, rotation, rect) => {
  const stamp = stampAnnotation(picture(width, height), base, { stampModel: 'date' }, [0, 0], rotation);
  expect(stamp).toMatchObject({ rect, rotation, label: 'Logo', color: base.color, opacity: 1 });
  expect(stamp.image).toEqual({ format: 'png', binary: 'b' });
});

test('a dynamic stamp says when and by whom, in its own colour, and fills the frame that is drawn', () => {
  const approved = findStamp('approuve');
  const stamp = stampAnnotation(approved, base, { stampModel: 'initialsDate' }, [0, 0], 0);
  expect(stamp).toMatchObject({ label: 'APPROUVÉ', sublabel: 'AL · 02/01/2026', color: approved.color });
  const { width, height } = textStampSize(stamp.label, stamp.sublabel);
  expect(stamp.rect).toEqual([-width / 2, -height / 2, width / 2, height / 2]);
  expect(stampAnnotation(approved, base, { stampModel: 'date' }, [0, 0], 0, [1, 2, 3, 4]).rect).toEqual([1, 2, 3, 4]);
});

test.each([
  ['APPROUVÉ', undefined, 40, 32],
  ['APPROUVÉ', undefined, 200, 6],
  ['VU', 'le 02/01/2026 à 12:30 · Ada Lovelace', 60, 42],
  ['APPROUVÉ', 'Ada', 30, 12],
])('"%s" with "%s" stays within a frame of %d × %d', (label, sublabel, width, height) => {
  const { label: lines, sublabel: second } = stampLayout(label, sublabel, width, height);
  const [first = { x: 0, y: 0, size: 0 }, ...others] = lines;
  expect(others).toEqual([]);
  expect(first.x).toBeGreaterThan(0);
  expect(first.x + measureText(label, first.size, true)).toBeLessThan(width);
  expect(first.y + 0.72 * first.size).toBeLessThan(height);
  expect(first.y).toBeGreaterThan(second ? second.y + 0.72 * second.size : 0);
  if (second) expect([second.x > 0, second.y > 0]).toEqual([true, true]);
});

test('in its own size a stamp has its usual letters', () => {
  const { width, height } = textStampSize('VU', 'Ada');
  expect(stampLayout('VU', 'Ada', width, height)).toMatchObject({ label: [{ size: 18 }], sublabel: { size: 8, y: 8 } });
});

test('the letters of a stamp grow with it as far as both sides do', () => {
  const { width, height } = textStampSize('VU', 'Ada');
  const twice = { label: [{ size: 36 }], sublabel: { size: 16, y: 16 } };
  expect(stampLayout('VU', 'Ada', width * 2, height * 2)).toMatchObject(twice);
  expect(stampLayout('VU', 'Ada', width * 9, height)).toMatchObject({
    label: [{ size: 18 }],
    sublabel: { size: 8, y: 8 },
  });
});

test('a long text takes several lines in the usual letters, all within the frame; one that was stretched has one', () => {
  const text = 'Certifié exécutoire après transmission au représentant de l’État et publication';
  const { width, height } = textStampSize(text, 'Ada');
  const { label, sublabel } = stampLayout(text, 'Ada', width, height);
  expect([label.map(line => line.text).join(' '), width < 300]).toEqual([text, true]);
  expect(label.length).toBeGreaterThan(2);
  const tops = [...label, sublabel ?? { y: 0, size: 0 }].map(line => [line.y + 0.72 * line.size, line.y] as const);
  for (const [rank, [top]] of tops.entries()) expect(top).toBeLessThan(tops[rank - 1]?.[1] ?? height - 4);
  for (const line of label) {
    expect(line.size).toBeCloseTo(18);
    expect([line.x > 4, line.x + measureText(line.text, line.size, true) < width - 4]).toEqual([true, true]);
  }
  expect(stampLayout(text, undefined, 900, 32).label).toMatchObject([{ text, size: 18 }]);
});

test('a stamp is found among those of the program, then among the own; the first stands for one that is gone', () => {
  const own = [picture(1, 1), { ...picture(1, 1), id: 'vu' }];
  expect(['vu', 'own', 'gone'].map(id => findStamp(id, own).label)).toEqual(['VU', 'Logo', 'APPROUVÉ']);
});

test.each([
  ['Approved', 'APPROUVÉ'],
  ['#DApproved', 'APPROUVÉ'],
  ['SBSold', 'VENDU'],
  ['#Draft', 'BROUILLON'],
  ['dDraft', 'BROUILLON'],
  ['MyLogo', undefined],
])('in a file, %s names the stamp %s', (name, label) => {
  expect(standardStampLabel(name)).toBe(label);
});

test('other programs know a stamp by its name, or by its letters', () => {
  expect(['APPROUVÉ', 'REÇU LE', '!'].map(stampIcon)).toEqual(['Approved', 'RECULE', 'Stamp']);
});
