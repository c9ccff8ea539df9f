import { expect, test } from 'vitest';
import { form, pageWith, stream } from '../../../../test/fixtures/textPages';
import type { AddedObject } from '../../addedObjects/addedObject';
import type { Rect } from '../../geometry/geometry';
import { DEFAULT_TEXT_STYLE } from '../../textStyle/textStyle';
import { proposeZones } from './proposeZones';

const TEXT = 'BT /F 20 Tf 50 700 Td (Titre) Tj /F 10 Tf 0 -40 Td (Un texte assez long pour la page) Tj ET';
const image = () => stream('', { Subtype: 'Image', Width: 1, Height: 1 });

type Found = ReturnType<typeof proposeZones>;
/** In tens of points. */
const placesOf = ({ zones }: Found) =>
  zones.map(({ type, rect }) => `${type} ${rect.map(side => Math.round(side / 10)).join(' ')}`);

test('a picture cut into strips is one figure, and what covers the page is none', () => {
  const strips = [400, 420, 440].map(y => `q 100 0 0 20 50 ${y} cm /I Do Q`).join(' ');
  const page = pageWith(`q 612 0 0 792 0 0 cm /I Do Q ${TEXT} ${strips}`, { XObject: { I: image() } });
  const found = proposeZones(page, { objects: [], words: [] }, false);
  expect(placesOf(found)).toEqual(['H1 5 69 10 72', 'P 5 66 21 67', 'Figure 5 40 15 46']);
});

/** Some drivers draw the whole picture for each of its strips. */
const IN_STRIPS = Array.from(
  { length: 30 },
  (_, at) => `q 50 ${400 + 2 * at} 100 2 re W n 100 0 0 60 50 400 cm /I Do Q`,
);
const CROPPED = 'q 50 400 100 60 re W n 550 0 0 550 20 240 cm /I Do Q';

test.each([
  ['a cropped picture', CROPPED, ['Figure 5 40 15 46']],
  ['one that would be larger than the page', CROPPED.replaceAll('550', '2000'), ['Figure 5 40 15 46']],
  ['one that is cropped in a drawing', '/Fm Do', ['Figure 5 40 15 46']],
  ['a picture that clips cut into low strips', IN_STRIPS.join(' '), ['Figure 5 40 15 46']],
  ['a picture that is cropped away', `0 0 9 9 re W n ${CROPPED}`, []],
])('of %s, only what is seen is a figure', (_, content, figures) => {
  const I = image();
  const XObject = { I, Fm: form(CROPPED, { BBox: [0, 0, 612, 792], Resources: { XObject: { I } } }) };
  const found = proposeZones(pageWith(`${TEXT} ${content}`, { XObject }), { objects: [], words: [] }, false);
  expect(placesOf(found)).toEqual(['H1 5 69 10 72', 'P 5 66 21 67', ...figures]);
});

test('a ground that reaches beyond the page makes no figure of the text on it, and leaves the drawings on it', () => {
  const ground = 'q 0 400 612 392 re W n .9 .95 1 rg 30 -9000 540 9750 re f Q';
  const drawing = '0 0 1 rg 300 500 m 300 560 360 560 360 500 c f 300 560 m 360 600 l 380 560 l f 0 g';
  const found = proposeZones(pageWith(`${ground} ${drawing} ${TEXT}`), { objects: [], words: [] }, false);
  expect(placesOf(found)).toEqual(['H1 5 69 10 72', 'P 5 66 21 67', 'Figure 30 50 38 60']);
});

test('text that stands sideways in its file is read as it is seen', () => {
  const page = pageWith(`q 0 1 -1 0 792 0 cm ${TEXT} Q`);
  const found = proposeZones(page, { objects: [], words: [] }, true);
  expect(placesOf(found)).toEqual(['H1 7 5 10 10', 'P 12 5 14 21']);
});

test('texts and pictures that were added count, and so do the words of a scan that was just recognised', () => {
  const rect: Rect = [50, 300, 250, 315];
  const objects: AddedObject[] = [
    { kind: 'text', id: 'a', rect, rotation: 0, text: 'Reçu le 3 mai', style: { ...DEFAULT_TEXT_STYLE, size: 10 } },
  ];
  const words = ['Acte', 'de', 'vente'].map((text, at) => ({
    text,
    rect: [50 + 40 * at, 500, 80 + 40 * at, 507] as const,
  }));
  expect(placesOf(proposeZones(pageWith(''), { objects, words }, false))).toEqual(['P 5 50 16 51', 'P 5 30 25 32']);
});
