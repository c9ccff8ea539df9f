import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export interface FolderImport {
  from: string;
  to: string;
  /** For who has to mend it. */
  line: string;
}

const folderOf = (path: string) => path.split(/[\\/]/)[0] ?? '';
const isOnlyTypes = (statement: string) =>
  /^(?:import|export) (?:type |\{(?:\s*type\s[^,}]+,?)+\s*\} from )/.test(statement);

/** Those that lead from one folder of `root` to another. Without `types`, those count that bring more than types. */
export function importsBetweenFolders(root: string, { types }: { types: boolean }): FolderImport[] {
  const files = readdirSync(root, { recursive: true, encoding: 'utf8' });
  const sources = files.filter(file => /[\\/].*\.tsx?$/.test(file) && !/\.test\.tsx?$/.test(file));
  return sources.flatMap(file => {
    const text = readFileSync(join(root, file), 'utf8');
    const found = text.matchAll(/^(?:import|export) (?:[^;']*? from )?'(\.[^']+)'|\bimport\('(\.[^']+)'\)/gm);
    return Array.from(found).flatMap(([statement, path, late]) => {
      const target = join(file, '..', path ?? late ?? '');
      const [from, to] = [folderOf(file), folderOf(target)];
      const isBetween = to !== '..' && to !== from && /[\\/]/.test(target);
      return isBetween && (types || !isOnlyTypes(statement)) ? { from, to, line: `${file} imports ${target}` } : [];
    });
  });
}

/** Takes away the folders that import no other, and those that no other imports, until only circles are left. */
export function circles(imports: readonly FolderImport[]): readonly FolderImport[] {
  const left = imports.filter(
    ({ from, to }) => imports.some(other => other.from === to) && imports.some(other => other.to === from),
  );
  return left.length === imports.length ? left : circles(left);
}
