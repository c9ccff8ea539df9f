import { execFileSync } from 'node:child_process';
import { rmSync } from 'node:fs';
import { join } from 'node:path';
import { onTestFinished } from 'vitest';

/** Connects a scanner with a TWAIN driver to Wine. `OSTREL_TEST_SHEETS` says what it gives, as `twainSource.cpp` tells. */
export function haveTwainSource() {
  const driver = join(process.env.SystemRoot ?? '', 'twain_64/sane.ds');
  const source = join(import.meta.dirname, 'twainSource.cpp');
  execFileSync('x86_64-w64-mingw32-g++', ['-std=c++20', source, '-static', '-shared', '-s', '-o', driver]);
  onTestFinished(() => rmSync(driver));
}
