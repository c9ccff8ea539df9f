import { expect, test } from 'vitest';
import { context, dict, form, pageWith, stream } from '../../../test/fixtures/textPages';
import { appendAnnotations } from '../pdf/annotations';
import type { PDFPage } from '../pdf/pdflib';
import { readPageText } from '../text/readPageText';
import { coveredTexts } from './coveredTexts';
import { lettersUnderBoxes } from './lettersUnderBoxes';

const BOX = '100 95 60 20 re f';
const image = (entries: object) => stream('\0', { Subtype: 'Image', Width: 1, Height: 1, ...entries });

const resources = {
  ExtGState: { M: { BM: 'Multiply' }, T: { ca: 0.5 } },
  XObject: {
    Box: form(BOX, { BBox: [0, 0, 600, 800] }),
    Photo: image({}),
    Signature: image({ SMask: image({}) }),
  },
};

// "nom caché" from 100 to 145.
test.each([
  ['a black box', BOX, true],
  ['a white one', `1 g ${BOX}`, true],
  ['a box over one word', '119 95 60 20 re f', true],
  ['a thick stroke', '15 w 90 103 m 160 103 l S', true],
  ['one with narrow gaps', '15 w [20 2] 0 d 90 103 m 160 103 l S', true],
  ['one with wide gaps', '15 w [20] 0 d 90 103 m 160 103 l S', false],
  ['a box whose line has wide gaps', `15 w [20] 0 d ${BOX.replace('re f', 're b')}`, true],
  ['a box in a form', '/Box Do', true],
  ['a picture', 'q 60 0 0 20 100 95 cm /Photo Do Q', true],
  ['a picture in the content', 'q 60 0 0 20 100 95 cm BI /W 1 /H 1 /BPC 8 /CS /G ID x EI Q', true],
  ['one that lets its ground shine through', 'q 60 0 0 20 100 95 cm BI /W 1 /H 1 /IM true ID x EI Q', false],
  ['a box over half a word', '131 95 60 20 re f', false],
  ['a line through it', '100 102 60 1 re f', false],
  ['a marker', `/M gs 1 1 0 rg ${BOX}`, false],
  ['what shines through', `/T gs ${BOX}`, false],
  ['a signature', 'q 60 0 0 20 100 95 cm /Signature Do Q', false],
  ['a box that is cut off before it', `0 0 90 800 re W n ${BOX}`, false],
])('%s hides a word: %s', (_, drawn, isHidden) => {
  const text = 'BT /F 10 Tf 100 100 Td (nom cach\\351) Tj ET';
  const coveredIn = (content: string) => coveredTexts(readPageText(pageWith(content, resources))).length > 0;
  expect(coveredIn(`${text} q ${drawn} Q`)).toBe(isHidden);
  // A fill under the text hides nothing.
  expect(coveredIn(`q ${drawn} Q ${text}`)).toBe(false);
});

const hiddenOn = (page: PDFPage) =>
  Array.from(lettersUnderBoxes(readPageText(page), page), ({ text }) => text).join('');

const [WORD, PHOTO] = ['BT /F 10 Tf 100 100 Td (nom) Tj ET', 'q 60 0 0 20 100 95 cm /Photo Do Q'];
test.each([
  ['half a word under a box', `${WORD} 105 95 60 20 re f`, 'om'],
  ['a word over it', `${BOX} 1 g ${WORD}`, ''],
  ['the text of a scan under its picture', `${WORD} 1 g ${BOX} ${PHOTO}`, ''],
  ['the same under a box on that', `${WORD} ${PHOTO} ${BOX}`, 'nom'],
  ['letters that are cut out of the box', `q 7 Tr ${WORD} ${BOX} Q`, ''],
  ['text in a frame', `${WORD} 100 95 60 20 re 101 96 58 18 re f*`, ''],
  ['text in one whose hole is drawn the other way round', `${WORD} 100 95 60 20 re 101 114 58 -18 re f`, ''],
  ['text under two boxes', `${WORD} 100 95 60 20 re 101 96 58 18 re f`, 'nom'],
  ['unseen text under a box', `${PHOTO} 3 Tr ${WORD} ${BOX}`, 'nom'],
])('a box hides letters: %s', (_, content, letters) => {
  expect(hiddenOn(pageWith(content, resources))).toBe(letters);
});

test.each([
  [{ IC: [0, 0, 0] }, 'nom'],
  [{ IC: [0, 0, 0], CA: 0.5 }, ''],
  [{ IC: [0, 0, 0], F: 2 }, ''],
  [{}, ''],
])('a rectangle that was drawn as a comment hides them if it is filled: %j', (entries, letters) => {
  const page = pageWith(WORD);
  appendAnnotations(page, [context.register(dict({ Subtype: 'Square', Rect: [160, 115, 100, 95], ...entries }))]);
  expect(hiddenOn(page)).toBe(letters);
});
