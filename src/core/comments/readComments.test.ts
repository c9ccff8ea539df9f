import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { createBinaries } from '../document/binaries';
import { openPdf } from '../pdf/openPdf';
import { hexText } from '../pdf/textString';
import type { Annotation } from './annotation';
import { readPageComments } from './readComments';

const LOOK = {
  look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
  empty: '<</Subtype/Form/BBox[0 0 9 9]>> stream q Q',
};

/** The comments of a page with these annotations, each given by its entries. */
async function read(annotations: Record<string, string>, others: Record<string, string> = {}) {
  const dicts = Object.entries(annotations).map(([name, entries]) => [
    name,
    `<</Type/Annot/Rect[10 20 110 60]${entries}>>`,
  ]);
  const objects = { ...LOOK, ...Object.fromEntries(dicts), ...others };
  const file = handmade('page', { ...objects, page: `/Annots[@${Object.keys(annotations).join(' @')}]` });
  const [page] = (await openPdf(file)).getPages();
  const binaries = createBinaries();
  return { ...readPageComments(page as never, binaries), binaries };
}
const readOne = async (entries: string, others?: Record<string, string>) =>
  (await read({ one: entries }, others)).comments[0];

test.each<[string, object]>([
  [
    '/Subtype/Highlight/T(Anne)/Contents(a\\r\\nb\\rc)/C[1 0 0]/CA .4/QuadPoints[10 60 50 60 10 50 50 50 1 2 3]/F 132',
    {
      kind: 'highlight',
      author: 'Anne',
      contents: 'a\nb\nc',
      color: [1, 0, 0],
      opacity: 0.4,
      quads: [[10, 50, 50, 60]],
      locked: true,
    },
  ],
  [
    '/Subtype/Squiggly/C[.5]',
    { kind: 'underline', squiggly: true, color: [0.5, 0.5, 0.5], quads: [[10, 20, 110, 60]] },
  ],
  [
    '/Subtype/StrikeOut/C[0 1 1 .5]/QuadPoints[0 0 0 40 10 0 10 40]',
    { kind: 'strikeout', color: [0.5, 0, 0], rotation: 90 },
  ],
  ['/Subtype/Text/Name/Help/C[]', { kind: 'note', at: [10, 60], icon: 'Help', color: [1, 0.85, 0.1] }],
  [
    '/Subtype/Square/RD[1 2 3 4]/BS<</W 3/S/D>>/IC[1 1 0]',
    { kind: 'rectangle', rect: [11, 22, 107, 56], width: 3, dash: 'dash', fill: [1, 1, 0] },
  ],
  ['/Subtype/Circle/Border[0 0 2]/BE<</S/C/I 2>>', { kind: 'ellipse', rect: [10, 20, 110, 60], width: 2, cloudy: 2 }],
  ['/Subtype/Line/L[1 2 3 4]/LE[/None/OpenArrow]/BS<</W 0>>', { kind: 'arrow', from: [1, 2], to: [3, 4], width: 1 }],
  ['/Subtype/Line/L[1 2 3 4]/LE[/circle/None]', { kind: 'line', ends: ['circle', 'none'] }],
  [
    '/Subtype/Ink/InkList[[1 2 3 4 5][][/x 1 7 8]]',
    {
      kind: 'ink',
      strokes: [
        [
          [1, 2],
          [3, 4],
        ],
        [[7, 8]],
      ],
    },
  ],
  [
    '/Subtype/Polygon/Vertices[0 0 9 0 9 9]/BE<</S/C/I 2>>',
    {
      kind: 'cloud',
      points: [
        [0, 0],
        [9, 0],
        [9, 9],
      ],
      intensity: 2,
    },
  ],
  ['/Subtype/PolyLine/Vertices[0 0 9 0]', { kind: 'polyline' }],
  [
    '/Subtype/Stamp/Name/SBNotApproved/Rotate 91',
    { kind: 'stamp', label: 'REJETÉ', rotation: 90, rect: [10, 20, 110, 60] },
  ],
  ['/Subtype/Stamp/Name/#Draft', { label: 'BROUILLON' }],
  ['/Subtype/Stamp/Name/#23Draft', { label: 'BROUILLON' }],
  [
    '/Subtype/Stamp/Name/#DApproved/T(Anne)/M(D:20240501)',
    { label: 'APPROUVÉ', sublabel: expect.stringMatching(/2024.* · Anne$/) },
  ],
])('another program’s %s', async (entries, comment) => {
  expect(await readOne(entries)).toMatchObject(comment);
});
