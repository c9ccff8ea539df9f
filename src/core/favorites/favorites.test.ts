import { describe, expect, test } from 'vitest';
import {
  addFavorite,
  moveFavorite,
  removeCollection,
  removeFavorite,
  renameCollection,
  renameFavorite,
  shiftFavorite,
} from './changes';
import {
  completeCollections,
  type Favorites,
  favoriteName,
  readCollection,
  webAddress,
  webFavoriteName,
} from './favorites';

/** "favoris:ab autres:c" is a list of two collections, whose favourites are named by letters. */
const list = (notation: string): Favorites =>
  notation.split(' ').map(collection => {
    const [id = '', letters = ''] = collection.split(':');
    return { id, name: id, items: [...letters].map(name => ({ id: name, name, path: `/${name}.pdf` })) };
  });
const written = (favorites: Favorites) =>
  favorites.map(({ name, items }) => `${name}:${items.map(item => item.name).join('')}`).join(' ');

test.each<[string, string, (before: Favorites) => Favorites]>([
  ['moved to another collection', 'favoris:ac autres:db', before => moveFavorite(before, 'b', 'autres')],
  ['moved to its own, it goes to the end', 'favoris:bca autres:d', before => moveFavorite(before, 'a', 'favoris')],
  ['not lost in a collection that has gone', 'favoris:abc autres:d', before => moveFavorite(before, 'a', 'x')],
  ['up', 'favoris:bac autres:d', before => shiftFavorite(before, 'b', -1)],
  ['down', 'favoris:acb autres:d', before => shiftFavorite(before, 'b', 1)],
  ['not beyond the start', 'favoris:abc autres:d', before => shiftFavorite(before, 'a', -1)],
  ['not beyond the end', 'favoris:abc autres:d', before => shiftFavorite(before, 'c', 1)],
  ['removed', 'favoris:ab autres:d', before => removeFavorite(before, 'c')],
  ['an empty name changes nothing', 'favoris:abc autres:d', before => renameFavorite(before, 'a', '  ')],
  ['renamed', 'favoris:aBc autres:d', before => renameFavorite(before, 'b', ' B ')],
  ['a collection renamed', 'favoris:abc Lois:d', before => renameCollection(before, 'autres', ' Lois ')],
  ['what is in a removed collection stays', 'favoris:abcd', before => removeCollection(before, 'autres')],
  ['the main one stays', 'favoris:abc autres:d', before => removeCollection(before, 'favoris')],
])('%s', (_case, expected, change) => {
  expect(written(change(list('favoris:abc autres:d')))).toBe(expected);
});

describe('a collection holds once', () => {
  const before = list('favoris:a autres:');
  test.each([
    ['the same file in other letters', { path: '/A.PDF' }, 1],
    ['its first page', { path: '/a.pdf', page: 1 }, 1],
    ['another page', { path: '/a.pdf', page: 2 }, 2],
    ['an address', { path: '', url: 'https://exemple.fr' }, 2],
  ])('%s', (_case, favorite, count) => {
    const added = addFavorite(before, 'favoris', { name: 'n', ...favorite });
    expect(added[0]?.items).toHaveLength(count);
    expect(addFavorite(added, 'favoris', { name: 'n', ...favorite })).toBe(added);
    expect(addFavorite(before, 'autres', { name: 'n', ...favorite })[1]?.items).toHaveLength(1);
  });
});

test('a damaged list loses only what can’t be read', () => {
  const item = { id: 'f', name: 'n', path: '/n.pdf' };
  const stored = [
    null,
    { id: 'sans nom', items: [] },
    {
      id: 'lois',
      name: 'Lois',
      items: [
        { ...item, page: 3.9, description: ' ' },
        { ...item, page: 1 },
        { ...item, url: 'javascript:alert(1)' },
        { ...item, url: 'https://exemple.fr', page: 4 },
        { ...item, path: '', url: 'file:///etc/passwd' },
        { ...item, id: 7 },
      ],
    },
    { id: 'lois', name: 'Encore', items: [item] },
  ];
  const read = (values: unknown[]) => completeCollections(values.flatMap(value => readCollection(value) ?? []));
  expect(read(stored)).toEqual([
    { id: 'favoris', name: 'Favoris', items: [] },
    {
      id: 'lois',
      name: 'Lois',
      items: [{ ...item, page: 3 }, item, item, { ...item, path: '', url: 'https://exemple.fr' }],
    },
  ]);
  expect(read([stored[2], { id: 'favoris', name: 'À moi', items: [] }]).map(({ name }) => name)).toEqual([
    'Lois',
    'À moi',
  ]);
});

test.each([
  ['www.exemple.fr/a/', 'https://www.exemple.fr/a/', 'www.exemple.fr/a'],
  [' HTTP://exemple.fr ', 'HTTP://exemple.fr', 'exemple.fr'],
  ['exemple', null],
  ['ftp://exemple.fr', null],
  ['anne@exemple.fr', null],
  ['exemple.fr/a b', null],
])('the address "%s"', (typed, address, name?: string) => {
  expect(webAddress(typed)).toBe(address);
  if (address) expect(webFavoriteName(address)).toBe(name);
});

test.each([
  ['C:\\Actes\\Budget.PDF', undefined, 'Budget'],
  ['/actes/budget.pdf', 12, 'budget (page 12)'],
  ['/actes/.pdf', 1, 'Document'],
])('%s, page %s is proposed as "%s"', (path, page, name) => expect(favoriteName(path, page)).toBe(name));
