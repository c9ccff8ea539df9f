import { expect, test } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { openPdf } from '../../../core/pdf/openPdf';
import { listFileFigures } from '../../../core/structure/fileFigures';
import { applyAltTexts } from './checker/altTexts';
import { toggleTagging } from './enableTagging';

const picture = (mcid: number, x: number) =>
  `/Figure<</MCID ${mcid}>>BDC q 40 0 0 40 ${x} 40 cm BI /W 1/H 1/BPC 8/CS/G ID ${mcid} EI Q EMC `;
const figure = (mcid: number, x: number, alt: string) =>
  `<</S/Figure/Pg @A/K ${mcid}/A<</O/Layout/BBox[${x} 40 ${x + 40} 80]>>/Alt(${alt})>>`;

test('pictures have their descriptions again when the tags of their file come back', async () => {
  const { app, open } = playDocuments();
  const letter = handmade('A', {
    catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @root',
    // Other than in new tags, the last picture is the first.
    root: `<</Type/StructTreeRoot/K<</S/Document/K[${figure(1, 100, 'Le plan')}${figure(0, 20, 'Le blason')}]>>>>`,
    Atext: `<<>> stream ${picture(0, 20)}${picture(1, 100)}`,
  });
  await open('/a.pdf', letter);
  const described = async () =>
    listFileFigures(await openPdf((await app.doc.build()).bytes)).map(({ bbox, alt }) => `${bbox[0]} ${alt}`);
  async function tag() {
    const tagging = toggleTagging(app);
    await answer('déjà balisé', 'Remplacer');
    await tagging;
  }

  await tag();
  expect(await described()).toEqual(['20 Le blason', '100 Le plan']);
  await toggleTagging(app);
  expect(await described()).toEqual(['100 Le plan', '20 Le blason']);

  await tag();
  await applyAltTexts(app, [
    { page: 0, index: 0, alt: 'Le blason de Vesoul' },
    { page: 0, index: 1, alt: 'Le plan' },
  ]);
  await toggleTagging(app);
  expect(await described()).toEqual(['100 Le plan', '20 Le blason de Vesoul']);
});
