// biome-ignore lint/style/noRestrictedImports: what is tested is the source
import { readdirSync, readFileSync } from 'node:fs';
// biome-ignore lint/style/noRestrictedImports: likewise
import { join } from 'node:path';
import { expect, test } from 'vitest';

/** Each may import those before it, and a feature all of them. */
const BELOW_FEATURES = ['kit', 'files', 'actions'];
const levelOf = (folder: string) => BELOW_FEATURES.indexOf(folder) + 1 || Infinity;

interface Import {
  from: string;
  to: string;
  /** For who has to mend it. */
  line: string;
}

/** Those that lead from one folder to another, types included: without them, a feature that is deleted leaves errors. */
function importsBetweenFolders(): Import[] {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  const sources = files.filter(file => /\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file));
  return sources.flatMap(file => {
    const text = readFileSync(join(import.meta.dirname, file), 'utf8');
    const targets = Array.from(text.matchAll(/\b(?:from |import |import\()'(\.[^']+)'/g), ([, path = '']) =>
      join(file, '..', path),
    );
    const folder = (path: string) => path.split(/[\\/]/)[0] ?? '';
    return targets
      .filter(target => folder(target) !== '..' && folder(target) !== folder(file))
      .map(target => ({ from: folder(file), to: folder(target), line: `${file} imports ${target}` }));
  });
}

/** Takes away the folders that import no other, and those that no other imports, until only circles are left. */
function circles(imports: readonly Import[]): readonly Import[] {
  const left = imports.filter(
    ({ from, to }) => imports.some(other => other.from === to) && imports.some(other => other.to === from),
  );
  return left.length === imports.length ? left : circles(left);
}

test('a feature can be deleted with its folder: none lies in a circle, nor below the kit, files and actions', () => {
  const imports = importsBetweenFolders();
  const upwards = imports.filter(({ from, to }) => levelOf(from) < levelOf(to));
  const betweenFeatures = imports.filter(({ from, to }) => levelOf(from) === levelOf(to));
  expect(betweenFeatures).not.toEqual([]);
  expect([...upwards, ...circles(betweenFeatures)].map(({ line }) => line)).toEqual([]);
});
