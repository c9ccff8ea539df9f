import { expect, test } from 'vitest';
import { handmade } from '../../../test/fixtures/handmade';
import { joinBytes } from '../../shared/joinBytes';
import { appendRevision } from './appendRevision';
import { laterChanges } from './laterChanges';

const BOX = '/MediaBox[0 0 300 200]';
/** Each page has its size itself, as many programs write it: the tree above them is another one. */
function withOwnBoxes(objects: Record<string, string>) {
  const text = Buffer.from(handmade('A B', { A: BOX, B: BOX, ...objects })).toString('latin1');
  expect(text).toContain(`/Pages${BOX}`);
  return Buffer.from(text.replace(`/Pages${BOX}`, `/Pages${' '.repeat(BOX.length)}`), 'latin1');
}

test.each<[string, Record<string, string>, string[]]>([
  ['nothing else', {}, ['other']],
  [
    'a comment',
    { A: `${BOX}/Annots[@note]`, note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(Lu)>>' },
    ['comments'],
  ],
  ['a page turned', { A: `${BOX}/Rotate 90` }, ['pages']],
  ['another text', { Btext: '<<>> stream BT /F 20 Tf 20 150 Td (C) Tj ET' }, ['pages']],
  [
    'other colours for all that is drawn',
    {
      resources: '<</Font<</F @font>>/ColorSpace<</DefaultGray @paper>>>>',
      paper: '[/Separation/None/DeviceGray<</FunctionType 2/Domain[0 1]/C0[1]/C1[1]/N 1>>]',
    },
    ['pages'],
  ],
])('pages that hang in another tree have changed only if they show something else: %s', async (_, objects, changes) => {
  const signed = handmade('A B');
  const appended = await appendRevision(signed, withOwnBoxes(objects));
  if ('refusal' in appended) throw new Error(appended.refusal);
  const file = joinBytes([signed, appended.update]);
  expect((await laterChanges(file, signed.length)).changes).toEqual(changes);
});
