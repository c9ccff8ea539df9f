/*
 * Turns a map of registry keys into the text of one .reg file, writes that to the temporary folder
 * and has `reg import` apply it.
 */
import { execFileSync } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

type Values = Record<string, string | number | null>;

/** Values by their names, by keys; null takes one away. One process for all: each takes a while in Wine. */
export function changeRegistry(keys: Record<string, Values | null>) {
  // JSON escapes backslashes and quotes as .reg files do: `C:\a` becomes `"C:\\a"`.
  const quoted = (text: string) => JSON.stringify(text);
  // Numbers are written in hexadecimal: 26 becomes `dword:1a`.
  const written = (value: Values[string]) =>
    value === null ? '-' : typeof value === 'string' ? quoted(value) : `dword:${value.toString(16)}`;
  // A null key becomes `[-key]`, which deletes it whole; an empty name becomes `@`, the key's
  // default value.
  const lines = Object.entries(keys).flatMap(([key, values]) => [
    `[${values ? '' : '-'}${key}]`,
    ...Object.entries(values ?? {}).map(([name, value]) => `${name ? quoted(name) : '@'}=${written(value)}`),
  ]);
  const file = join(tmpdir(), `ostrel-test-${randomUUID()}.reg`);
  writeFileSync(file, `\ufeff${['Windows Registry Editor Version 5.00', ...lines, ''].join('\r\n')}`, 'utf16le');
  execFileSync('reg', ['import', file], { stdio: 'pipe' });
  rmSync(file);
}
