import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { replacement } from '../../../../test/fixtures/comments';
import { handmade } from '../../../../test/fixtures/handmade';
import { createBinaries } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';
import { latin1Bytes } from '../../pdf/strings';
import { listComments } from '../commentList';
import { withPartners, withProposals } from '../proposals';
import { exportCommentsFdf } from './exportCommentsFdf';
import { exportCommentsXfdf } from './exportCommentsXfdf';
import { importCommentsFdf } from './importCommentsFdf';
import { importCommentsXfdf } from './importCommentsXfdf';

const common = 'page="0" title="Max" date="D:20240506070809Z"';
const others = {
  xfdf: `<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots>
    <strikeout ${common} rect="20,20,92,32" coords="20,32,92,32,20,20,92,20" name="b" inreplyto="a" replyType="group"/>
    <caret ${common} rect="90,20,98,32" name="a"><contents>neuf</contents></caret>
    <text ${common} rect="90,20,98,32" name="c" inreplyto="a"><contents>oui</contents></text></annots></xfdf>`,
  fdf: `%FDF-1.2
1 0 obj <</FDF<</Annots[2 0 R 3 0 R 4 0 R]>>>> endobj
2 0 obj <</Subtype/StrikeOut/Page 0/NM(b)/IRT(a)/RT/Group/Rect[20 20 92 32]/QuadPoints[20 32 92 32 20 20 92 20]>> endobj
3 0 obj <</Subtype/Caret/Page 0/NM(a)/Rect[90 20 98 32]/Contents(neuf)>> endobj
4 0 obj <</Subtype/Text/Page 0/NM(c)/IRT(a)/Rect[90 20 98 32]/Contents(oui)>> endobj
trailer <</Root 1 0 R>>`,
};

test.each([
  ['XFDF', exportCommentsXfdf, importCommentsXfdf, others.xfdf],
  ['FDF', exportCommentsFdf, importCommentsFdf, others.fdf],
] as const)(
  'a word that is to replace another one stays one comment through %s, and in the file it comes into',
  async (_, write, read, other) => {
    const binaries = createBinaries();
    const { page } = await opened(replacement);
    const own = await write([{ annotations: withProposals(page(0)) }], 'a.pdf', binaries);
    for (const bytes of [own, latin1Bytes(other)]) {
      const annotations = (await read(bytes, 1, binaries)).byPage.get(0) ?? [];
      const blank = await opened(handmade('A', {}));
      const { bytes: saved } = await blank.save([blank.page(0, { annotations })]);
      for (const place of [blank.page(0, { annotations }), (await opened(saved)).page(0)] satisfies PageRef[]) {
        expect(place.annotations).toHaveLength(2);
        expect(listComments([place]).map(({ annotation }) => annotation)).toMatchObject([
          { subject: 'Remplacement de texte', contents: 'neuf', replies: [{ contents: 'oui' }] },
        ]);
        expect(withPartners(place, place.annotations.slice(0, 1))).toHaveLength(2);
      }
    }
  },
);
