import { expect, test } from 'vitest';
import { opened } from '../../../test/built';
import { handmade } from '../../../test/fixtures/handmade';
import { dictAt, setEntry } from '../pdf/objects';
import { isolateResources } from './resources';

const form = (content: string, entries = '') => `<</Subtype/Form/BBox[0 0 9 9]${entries}>> stream ${content}`;

test.each<[string, string, Record<string, string>?]>([
  ['by a name with an escape', '/W#61nted Do'],
  ['beside something else that has the name of a picture there', '/Wanted Do /Other gs'],
  ['by a form that has no resources', '/Outer Do', { outer: form('/Wanted Do') }],
  ['by a form that shares those of the page', '/Outer Do', { outer: form('/Wanted Do', '/Resources @resources') }],
  ['by a form whose own lack it', '/Outer Do', { outer: form('/Wanted Do', '/Resources<<>>') }],
  [
    'by a form whose own bear the name of another page’s',
    '/Outer Do',
    { outer: form('/Other Do', '/Resources<</XObject<</Other @wanted>>>>') },
  ],
  ['by a soft mask', '/Mask gs', { outer: form('/Wanted Do', '/Resources @resources') }],
  [
    'by the appearance of a comment',
    '',
    { A1: '/Annots[<</Rect[0 0 9 9]/AP<</N<</On @outer>>>>>>]', outer: form('/Wanted Do') },
  ],
])('an extracted page keeps what is drawn %s, and nothing of the other page', async (_, content, objects) => {
  const file = handmade('A1 A2', {
    resources: '<</XObject<</Outer @outer/Wanted @wanted/Other @other>>/ExtGState<</Mask<</SMask<</G @outer>>>>>>>>',
    A1text: `<<>> stream ${content}`,
    A2text: '<<>> stream /Other Do',
    outer: form(''),
    wanted: form('%wanted'),
    other: form('%secret'),
    ...objects,
  });
  const all = (await (await opened(file)).save([0])).everything();
  expect([all.includes('%wanted'), all.includes('%secret')]).toEqual([true, false]);
});

test('an extracted page keeps the colour spaces that it uses, also those that only a picture or nobody names', async () => {
  const spaces = ['DefaultRGB', 'Named', 'Pictured', 'Other'];
  const file = handmade('A1 A2', {
    resources: `<</XObject<</Picture @picture>>/ColorSpace<<${spaces.map(name => `/${name}[/ICCBased @${name}]`).join('')}>>>>`,
    A1text: '<<>> stream /Named cs /Picture Do',
    A2text: '<<>> stream /Other cs',
    picture: '<</Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/Pictured>> stream abc',
    ...Object.fromEntries(spaces.map(name => [name, `<</N 3>> stream %${name}`])),
  });
  const all = (await (await opened(file)).save([0])).everything();
  expect(spaces.filter(name => all.includes(`%${name}`))).toEqual(['DefaultRGB', 'Named', 'Pictured']);
});

test('a page whose content cannot be read keeps all its resources', async () => {
  const file = handmade('A1 A2', { A1text: '<</Filter/Unknown>> stream ?' });
  const { build, page } = await opened(file);
  const { doc } = await opened((await build([page(0)])).bytes);
  expect(dictAt(dictAt(doc.getPage(0).node, 'Resources'), 'Font')?.keys()).toHaveLength(1);
});

test('what is added to isolated resources does not reach the other pages', async () => {
  const { doc } = await opened(handmade('A1 A2'));
  const fontsOf = (index: number) => dictAt(doc.getPage(index).node.Resources(), 'Font');
  isolateResources(doc.getPage(0));
  setEntry(fontsOf(0) as never, 'Added', {});
  expect([0, 1].map(index => fontsOf(index)?.keys().length)).toEqual([2, 1]);
});
