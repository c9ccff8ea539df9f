import { expect, test } from 'vitest';
import { type FileList, movedBefore, sorted, stepped, withFacts, withFiles, without } from './fileList';

const start = withFiles({ files: [] }, [{ name: 'page 10.pdf' }, { name: 'Page 2.pdf' }, { name: 'été.pdf' }]);
const [ten, two, summer] = start.files.map(({ key }) => key) as [string, string, string];
const choose = (selected: string): FileList => ({ ...start, selected });

test.each([
  ['moved before another', movedBefore(start, ten, summer), 'Page 2, page 10, été', 'page 10'],
  ['moved to the end', movedBefore(start, ten), 'Page 2, été, page 10', 'page 10'],
  ['moved before itself', movedBefore(start, ten, ten), 'page 10, Page 2, été', 'page 10'],
  ['moved up from the top', stepped(start, -1), 'page 10, Page 2, été', 'page 10'],
  ['moved down', stepped(choose(two), 1), 'page 10, été, Page 2', 'Page 2'],
  ['sorted', sorted(start, 1), 'été, Page 2, page 10', 'page 10'],
  ['removed', without(choose(two), ({ key }) => key === two), 'page 10, été', 'été'],
  ['removed at the end', without(choose(summer), ({ key }) => key === summer), 'page 10, Page 2', 'Page 2'],
  ['removed elsewhere', without(choose(two), ({ key }) => key === ten), 'Page 2, été', 'Page 2'],
  [
    'replaced by its attached files',
    withFacts(choose(two), two, { parts: [{ name: 'a.pdf', bytes: new Uint8Array(), folder: 'B' }] }),
    'page 10, Page 2/B/a, été',
    'Page 2/B/a',
  ],
  ['read when it has been removed', withFacts(start, 'gone', { parts: [] }), 'page 10, Page 2, été', 'page 10'],
])('a file %s leaves the others and the selection in order', (_, { files, selected }, order, chosen) => {
  const named = files.map(({ key, folder, name }) => ({
    key,
    name: [folder, name.replace('.pdf', '')].filter(Boolean).join('/'),
  }));
  expect(named.map(({ name }) => name).join(', ')).toBe(order);
  expect(named.find(({ key }) => key === selected)?.name).toBe(chosen);
});
