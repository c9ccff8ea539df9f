import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** French, English, German, Spanish. */
export type Row = readonly [string, string, string, string];
export const COLUMNS = { fr: 0, en: 1, de: 2, es: 3 } as const;

export interface TextsFile {
  path: string;
  rows: Row[];
}

export const SOURCES = join(import.meta.dirname, '../../src');

export const readTexts = (): TextsFile[] =>
  readdirSync(join(SOURCES, 'shared/texts'))
    .filter(name => name.endsWith('.json'))
    .sort()
    .map(name => {
      const path = join(SOURCES, 'shared/texts', name);
      try {
        return { path, rows: JSON.parse(readFileSync(path, 'utf8')) };
      } catch (cause) {
        throw new Error(`${path}: ${(cause as Error).message}`, { cause });
      }
    });

/** Without the rows that an earlier one repeats word for word. */
export function withoutDoubles(files: readonly TextsFile[]): TextsFile[] {
  const seen = new Set<string>();
  const isFirst = (row: Row) => seen.size < seen.add(formatRow(row)).size;
  return files.map(({ path, rows }) => ({ path, rows: rows.filter(isFirst) }));
}

export const formatRow = (row: readonly string[]) => `[${row.map(text => JSON.stringify(text)).join(', ')}]`;
export const formatRows = (rows: readonly Row[]) => `[\n${rows.map(row => `  ${formatRow(row)}`).join(',\n')}\n]\n`;
