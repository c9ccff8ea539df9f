import { expect, test } from 'vitest';
import { circles, importsBetweenFolders } from '../../test/folderImports';

test('the folders lie on floors: none calls one that calls it in turn, through however many others', () => {
  const imports = importsBetweenFolders(import.meta.dirname, { types: false });
  expect(imports).not.toEqual([]);
  expect(circles(imports).map(({ line }) => line)).toEqual([]);
});
