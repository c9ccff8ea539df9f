import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { paragraphStyles } from './paragraphStyles';
import { styledParagraphs } from './styledParagraphs';
import { sameStyle, styleLabel } from './styleNames';

const zip = (parts: Record<string, string>) =>
  zipSync(Object.fromEntries(Object.entries(parts).map(([name, text]) => [name, strToU8(text)])));

test.each([
  ['heading 1', 'Heading1', true],
  ['Titre 1', 'heading_20_1', true],
  ['Titre 1', 'heading 2', false],
  ['Article', 'article', true],
])('%s and %s', (one, other, same) => {
  expect([sameStyle(one, other), sameStyle(other, one)]).toEqual([same, same]);
});

test('a label for the usual styles', () => {
  expect(['heading 3', 'Heading 10', 'Title', 'Corps_20_de texte'].map(styleLabel)).toEqual([
    'Titre 3',
    'Heading 10',
    'Titre du document',
    'Corps de texte',
  ]);
});

const style = (id: string, name: string, type = 'paragraph') =>
  `<w:style w:type="${type}" w:styleId="${id}"><w:name w:val="${name}"/></w:style>`;
const paragraph = (id: string, runs: string) => `<w:p><w:pPr><w:pStyle w:val="${id}"/></w:pPr>${runs}</w:p>`;
const word = (text: string) => `<w:r><w:t>${text}</w:t></w:r>`;

test('a Word document', async () => {
  const file = zip({
    'word/styles.xml': `<w:styles>${style('T1', 'heading 1')}${style('N', 'Normal')}${style('n', 'normal')}${style('C', 'Code', 'character')}</w:styles>`,
    'word/document.xml': `<w:document>${paragraph('T1', `${word('1.')}<w:r><w:tab/></w:r>${word('Intro')}${word('duction &amp; but')}`)}
      ${paragraph('N', word('Texte'))}
      ${paragraph(
        'T1',
        `${word('Avant ')}<mc:AlternateContent><mc:Choice>${paragraph('T1', word('cadre'))}</mc:Choice>
        <mc:Fallback>${paragraph('T1', word('cadre'))}</mc:Fallback></mc:AlternateContent>${word('après')}`,
      )}
      ${paragraph('Article', word('x'.repeat(250)))}</w:document>`,
  });
  expect(await paragraphStyles(file)).toEqual([
    { name: 'heading 1', label: 'Titre 1' },
    { name: 'Normal', label: 'Normal' },
  ]);
  const chosen = [
    { style: 'Titre 1', level: 2.6 },
    { style: 'article', level: 12 },
  ];
  expect(await styledParagraphs(file, chosen)).toEqual([
    { text: '1. Introduction & but', level: 3 },
    { text: 'Avant après', level: 3 },
    { text: 'cadre', level: 3 },
    { text: 'x'.repeat(200), level: 9 },
  ]);
});

test('an OpenDocument text: the style that a paragraph changes counts, and notes are not its text', async () => {
  const named = '<style:style style:family="paragraph" style:name="Heading_20_2" style:display-name="Heading 2"/>';
  const own = '<style:style style:family="paragraph" style:name="P3" style:parent-style-name="Heading_20_2"/>';
  const file = zip({
    'styles.xml': `<office:styles>${named}</office:styles>`,
    'content.xml': `<office:document-content>${own}<text:tracked-changes><text:h text:style-name="P3">ancien</text:h></text:tracked-changes>
      <text:h text:style-name="P3">Le<text:s/>but<text:note><text:p text:style-name="P3">voir</text:p></text:note></text:h>
      <text:p>rien</text:p></office:document-content>`,
  });
  expect(await paragraphStyles(file)).toEqual([{ name: 'Heading 2', label: 'Titre 2' }]);
  expect(await styledParagraphs(file, [{ style: 'heading 2', level: 1 }])).toEqual([{ text: 'Le but', level: 1 }]);
});

test('what is cut off counts up to there, and what is endless ends', async () => {
  const deep = `<w:document>${paragraph('T', word('début'))}${'<a>'.repeat(100_000)}${paragraph('T', word('fin'))}`;
  const file = zip({ 'word/document.xml': deep });
  expect(await styledParagraphs(file, [{ style: 'T', level: 1 }])).toEqual([{ text: 'début', level: 1 }]);
  expect(await paragraphStyles(file.subarray(0, 100))).toEqual([]);
});
