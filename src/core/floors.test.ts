// biome-ignore lint/style/noRestrictedImports: what is tested is the source
import { readdirSync, readFileSync } from 'node:fs';
// biome-ignore lint/style/noRestrictedImports: likewise
import { join } from 'node:path';
import { expect, test } from 'vitest';

interface Import {
  from: string;
  to: string;
  /** For who has to mend it. */
  line: string;
}

const folderOf = (path: string) => path.split(/[\\/]/)[0] ?? '';
const isOnlyTypes = (names: string) => /^\{(?:\s*type\s[^,}]+,?)+\s*\}$/.test(names);

/** Those that lead from one folder to another, and bring more than types. */
function importsBetweenFolders(): Import[] {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' });
  const sources = files.filter(file => /[\\/].*\.ts$/.test(file) && !/\.test\.ts$/.test(file));
  return sources.flatMap(file => {
    const text = readFileSync(join(import.meta.dirname, file), 'utf8');
    const named = [...text.matchAll(/^(?:import|export) (?!type )([^;']*?) from '(\.[^']+)'/gm)];
    const late = [...text.matchAll(/\bimport\('(\.[^']+)'\)/g)];
    const paths = [
      ...named.flatMap(([, names = '', path]) => (isOnlyTypes(names) ? [] : path)),
      ...late.map(([, path]) => path),
    ];
    return paths.flatMap((path = '') => {
      const target = join(file, '..', path);
      const [from, to] = [folderOf(file), folderOf(target)];
      return to === '..' || to === from || !/[\\/]/.test(target) ? [] : { from, to, line: `${file} imports ${target}` };
    });
  });
}

/** Takes away the folders that import no other, and those that no other imports, until only circles are left. */
function circles(imports: readonly Import[]): readonly Import[] {
  const left = imports.filter(
    ({ from, to }) => imports.some(other => other.from === to) && imports.some(other => other.to === from),
  );
  return left.length === imports.length ? left : circles(left);
}

test('the folders lie on floors: none calls one that calls it in turn, through however many others', () => {
  const imports = importsBetweenFolders();
  expect(imports).not.toEqual([]);
  expect(circles(imports).map(({ line }) => line)).toEqual([]);
});
