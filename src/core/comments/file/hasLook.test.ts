import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { createBinaries } from '../../document/binaries';
import { openPdf } from '../../pdf/openPdf';
import type { PDFPage } from '../../pdf/pdflib';
import { readPageComments } from './readComments';

const LOOK = '/AP<</N @look>>';

test.each([
  [`/Subtype/Square${LOOK}`, true],
  ['/Subtype/Square', false],
  ['/Subtype/Square/AP<</N @empty>>', false],
  // The engine draws none of these.
  [`/Subtype/Square/F 1${LOOK}`, false],
  [`/Subtype/Highlight${LOOK}`, false],
  [`/Subtype/Highlight/QuadPoints[1 2 3]${LOOK}`, false],
  [`/Subtype/Highlight/QuadPoints[0 9 9 9 0 0 9 0]${LOOK}`, true],
])(
  'whether the page’s picture shows %s: %s; it leaves out the answers that it would show',
  async (entries, expected) => {
    const file = handmade('A', {
      A: '/Annots[@one @answer @hidden]',
      one: `<</Rect[0 0 9 9]${entries}>>`,
      answer: `<</Subtype/Text/Rect[0 0 9 9]/IRT @one${LOOK}>>`,
      hidden: `<</Subtype/Text/Rect[0 0 9 9]/IRT @one/F 30${LOOK}>>`,
      look: '<</Subtype/Form/BBox[0 0 9 9]>> stream 0 0 9 9 re f',
      empty: '<</Subtype/Form/BBox[0 0 9 9]>> stream q Q',
    });
    const [page] = (await openPdf(file)).getPages() as [PDFPage];
    const [taken] = readPageComments(page, createBinaries()).taken;
    expect([taken?.hasLook, taken?.shownNotes?.length]).toEqual([expected, 1]);
  },
);
