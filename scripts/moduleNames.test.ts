/*
 * Fails when two module paths under `src`, `test` or `scripts` differ only in case, since some
 * file systems take them for one.
 */
import { readdirSync } from 'node:fs';
import { join, parse, sep } from 'node:path';
import { expect, test } from 'vitest';

const project = join(import.meta.dirname, '..');

test('no module is mistaken for another where upper and lower case are one', () => {
  const modules = ['src', 'test', 'scripts'].flatMap(top =>
    readdirSync(join(project, top), { recursive: true, encoding: 'utf8' }).map(path => {
      const { dir, name } = parse(path);
      return [top, dir, name].join(sep);
    }),
  );
  // Beside `Page.tsx` there may be a `Page.css`.
  const names = [...new Set(modules)];
  // A later path replaces an earlier one with the same key, so the earlier no longer finds itself
  // and is reported.
  const taken = new Map(names.map(name => [name.toLowerCase(), name]));
  expect(names.filter(name => taken.get(name.toLowerCase()) !== name)).toEqual([]);
});
