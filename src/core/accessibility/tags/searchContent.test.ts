import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { openPdf } from '../../pdf/openPdf';
import { contentStyles } from './contentStyles';
import { readTagTree } from './readTagTree';
import { searchContent } from './searchContent';
import { type ContentStyle, type Likeness, nodeStyle, type StyleFilter, similarTags } from './similarTags';
import type { TagNode } from './tagTree';

/** At different places: what is drawn twice at one reads as bold. */
const text = (font: string, words: string, y = 99) => `BT /${font} Tf 9 ${y} Td(${words})Tj ET `;
const mark = (mcid: number, inner: string) => `/P<</MCID ${mcid}>>BDC ${inner}EMC `;

test('text is found that is not read, and text that no element holds, in forms and scans too', async () => {
  const doc = await openPdf(
    handmade('A1 A2', {
      catalog: '/StructTreeRoot<</K<</S/P/Pg @A1/K 0>>>>',
      A1: '/Resources<</Font<</F @font>>/XObject<</Fm @form>>>>',
      A1text: `<<>> stream ${mark(0, `/Artifact BMC ${mark(1, text('F 9', 'page 1'))}EMC /Fm Do `)}EMC 1 0 0 1 9 30 cm /Fm Do ${text('F 9', 'libre', 9)}${mark(2, text('F 9', 'sans balise', 60))}`,
      form: `<</Subtype/Form/BBox[0 0 300 200]>> stream ${text('F 9', 'tampon')}`,
      A2text: `<<>> stream 3 Tr ${text('F 9', 'reconnu')}`,
    }),
  );
  const found = (kind: 'untagged' | 'artifacts') =>
    searchContent(doc, kind).found.map(each => `${each.page} ${each.text}`);
  expect(found('artifacts')).toEqual(['0 page 1']);
  expect(found('untagged')).toEqual(['0 tampon', '0 libre', '0 sans balise', '1 reconnu']);
});

test('elements are found that look like another one', async () => {
  const kids = [
    '<</S/H2/K 0>>',
    '<</S/Sect/K[<</S/H2/K 1>><</S/H3/K 2>>]>>',
    '<</S/H2/K 3>>',
    '<</S/H2/K 4>>',
    '<</S/H2>>',
  ];
  const doc = await openPdf(
    handmade('A1', {
      catalog: `/StructTreeRoot<</K<</S/Document/Pg @A1/K[${kids.join('')}]>>>>`,
      resources: '<</Font<</F @font/B @bold>>>>',
      bold: '<</Type/Font/Subtype/Type1/BaseFont/ABCDEF+Helvetica-Bold>>',
      A1text: `<<>> stream ${[
        text('F 11.76', 'Titre') + text('B 9', 'un'),
        text('F 12.2', 'Titre', 80),
        text('F 12', 'Titre', 60),
        text('F 14', 'Titre', 40),
        text('B 12', 'Titre', 20),
      ]
        .map((shown, mcid) => mark(mcid, shown))
        .join('')}`,
    }),
  );
  // As they reach the panel.
  const styles = new Map<string, ContentStyle>(JSON.parse(JSON.stringify([...contentStyles(doc)])));
  expect(styles.get('0:4')).toEqual({ font: 'Helvetica-Bold', size: 12, bold: true, italic: false });
  const [document] = readTagTree(doc).kids ?? [];
  const backwards = { ...(document as TagNode), kids: document?.kids.toReversed() ?? [] };
  expect(nodeStyle(backwards, styles)).toEqual({ font: 'Helvetica', size: 12, bold: false, italic: false });
  const similar = (likeness: Likeness, filter: Partial<StyleFilter> = {}, path = [0, 0]) =>
    similarTags(readTagTree(doc).kids ?? [], path, likeness, { styles, ...filter }).map(path => path.join('/'));
  expect(similar('strict')).toEqual(['0/0', '0/2', '0/3', '0/4']);
  expect(similar('intermediate')).toEqual(['0/0', '0/1/0', '0/2', '0/3', '0/4']);
  expect(similar('broad', { attributes: true })).toEqual(['0/0', '0/1/0', '0/1/1']);
  expect(similar('intermediate', { font: true })).toEqual(['0/0', '0/1/0', '0/2']);
  expect(similar('broad', { font: true }, [0, 4])).toEqual(['0/4']);
});
