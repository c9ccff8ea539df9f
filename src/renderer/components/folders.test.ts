import { expect, test } from 'vitest';
import { circles, importsBetweenFolders } from '../../../test/folderImports';

/** Each may import those before it, and a feature all of them. */
const BELOW_FEATURES = ['kit', 'files', 'actions'];
const levelOf = (folder: string) => BELOW_FEATURES.indexOf(folder) + 1 || Infinity;

test('a feature can be deleted with its folder: none lies in a circle, nor below the kit, files and actions', () => {
  // Types too: without them, a feature that is deleted leaves errors.
  const imports = importsBetweenFolders(import.meta.dirname, { types: true });
  const upwards = imports.filter(({ from, to }) => levelOf(from) < levelOf(to));
  const betweenFeatures = imports.filter(({ from, to }) => levelOf(from) === levelOf(to));
  expect(betweenFeatures).not.toEqual([]);
  expect([...upwards, ...circles(betweenFeatures)].map(({ line }) => line)).toEqual([]);
});
