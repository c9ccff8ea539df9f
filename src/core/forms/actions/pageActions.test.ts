import { expect, test } from 'vitest';
import { opened } from '../../../../test/built';
import { handmade } from '../../../../test/fixtures/handmade';
import type { PageActions } from '../../document/pageRef';
import { readPageActions } from './pageActions';

const NONE = { kind: 'none' } as const;
const file = handmade('A', {
  A: '/AA<</O<</S/URI/URI(https://a.fr)/Next<</S/Named/N/Print>>>>/C<</S/JavaScript/JS(x)>>>>',
});

test.each<[string, PageActions | undefined, string[]]>([
  [
    'stay when something else is saved',
    undefined,
    ['/AA </C </JS u:x /S /JavaScript> /O </Next </N /Print /S /Named> /S /URI /URI u:https://a.fr>>'],
  ],
  [
    'change alone, and what follows one stays',
    { open: { kind: 'url', url: 'https://b.fr/é' } },
    ['/AA </C </JS u:x /S /JavaScript> /O </Next </N /Print /S /Named> /S /URI /URI u:https://b.fr/%C3%A9>>'],
  ],
  ['are removed one by one', { open: NONE }, ['/AA </C </JS u:x /S /JavaScript>>']],
  ['are all removed', { open: NONE, close: NONE }, []],
])("a page's actions %s", async (_case, pageActions, written) => {
  const { page, save } = await opened(file);
  const { has } = await save([page(0, pageActions && { pageActions })]);
  expect(has.scripts).toEqual(written);
});

test('one that is none of our kinds is known to be there', async () => {
  const { doc } = await opened(file);
  expect(doc.getPages().map(({ node }) => readPageActions(node))).toEqual([
    { open: { action: { kind: 'url', url: 'https://a.fr' }, isChained: true }, close: { isChained: false } },
  ]);
});
