import { readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { createJournal } from './journalFiles';

let folder: string;
beforeEach(() => {
  folder = temporaryFolder();
});
afterEach(() => void vi.useRealTimers());

const read = (name = 'ostrel-pdf.log') => readFileSync(join(folder, name), 'utf8');
/** Bytes of a line with a message of one letter. */
const LINE = 37;

/** The messages of a text of journal lines. */
const messages = (text: string) => Array.from(text.matchAll(/\[x\] (.*)\n/g), ([, message]) => message);

test('ordinary lines wait a second for each other; an error takes them along at once', () => {
  vi.useFakeTimers();
  const journal = createJournal(folder);
  journal.write('INFO', 'x', 'un');
  vi.advanceTimersByTime(600);
  journal.write('AVERT', 'x', 'deux');
  vi.advanceTimersByTime(399);
  expect(readdirSync(folder)).toEqual([]);
  vi.advanceTimersByTime(1);
  expect(messages(read())).toEqual(['un', 'deux']);

  journal.write('INFO', 'x', 'trois');
  journal.write('ERREUR', 'x', 'quatre');
  expect(messages(read())).toEqual(['un', 'deux', 'trois', 'quatre']);
  expect(vi.getTimerCount()).toBe(0);
});

test('a full file moves on, and the oldest one goes', () => {
  const journal = createJournal(folder, { rotateAt: 100, filesHeld: 3, flushDelayMs: 0 });
  journal.write('INFO', 'x', 'a'.repeat(300));
  for (const message of ['b', 'c', 'd', 'e', 'f', 'g']) journal.write('INFO', 'x', message);

  expect(journal.files()).toEqual(['.2', '.1', ''].map(number => join(folder, `ostrel-pdf${number}.log`)));
  expect(journal.files().map(path => messages(readFileSync(path, 'utf8')))).toEqual([
    ['b', 'c'],
    ['d', 'e'],
    ['f', 'g'],
  ]);
  expect(journal.size()).toBe(6 * LINE);
  expect(messages(journal.tail())).toEqual(['b', 'c', 'd', 'e', 'f', 'g']);
  expect(messages(journal.tail(3 * LINE + 1))).toEqual(['e', 'f', 'g']);
});

test('two cores share the folder', () => {
  const settings = { rotateAt: 100, filesHeld: 5, flushDelayMs: 0 };
  const closing = createJournal(folder, settings);
  const starting = createJournal(folder, settings);
  for (let round = 0; round < 5; round++) {
    closing.write('INFO', 'x', `fin ${round}`);
    starting.write('INFO', 'x', `début ${round}`);
  }
  expect(messages(starting.tail())).toEqual([0, 1, 2, 3, 4].flatMap(round => [`fin ${round}`, `début ${round}`]));
});

test('a folder that cannot be written costs its lines only', () => {
  const blocked = join(folder, 'journal');
  writeFileSync(blocked, 'a file stands here');
  const journal = createJournal(blocked, { flushDelayMs: 0 });
  journal.write('ERREUR', 'x', 'perdue');
  expect([journal.tail(), journal.size(), journal.files()]).toEqual(['', 0, []]);

  rmSync(blocked);
  journal.write('ERREUR', 'x', 'gardée');
  expect(messages(journal.tail())).toEqual(['gardée']);
});
