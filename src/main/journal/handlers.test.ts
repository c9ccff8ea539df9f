import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell, type FakeView } from '../../../test/fakeShell';
import { temporaryProfile } from '../../../test/temporaryFolder';
import { type JournalText, journalMembers } from '../../bridge/journal';
import { serve } from '../shell/serve';
import { activityText } from './activity';
import { createJournalHandlers } from './handlers';
import { journalOf } from './journal';

const profile = temporaryProfile();

let shell: FakeShell;
let page: FakeView;
beforeEach(() => {
  rmSync(join(profile, 'journal'), { recursive: true, force: true });
  shell = new FakeShell();
  serve(shell, journalMembers, createJournalHandlers());
  page = shell.createView();
});

/** The journal without its times. */
const written = () =>
  journalOf()
    .tail()
    .replace(/^\S+ \S+ /gm, '');

test.each<[member: 'logError' | 'logEvent', value: unknown, line: string]>([
  ['logError', { source: 's'.repeat(90), message: 'm', detail: 'd' }, `ERREUR [${'s'.repeat(80)}] m\n    d\n`],
  ['logError', { level: 'INFO', source: 5, message: 'm', detail: {} }, 'ERREUR [interface] m\n'],
  ['logError', { source: 'x', message: 5 }, ''],
  ['logError', null, ''],
  [
    'logEvent',
    { level: 'AVERT', category: 'c'.repeat(50), message: 'm'.repeat(700) },
    `AVERT  [${'c'.repeat(40)}] ${'m'.repeat(600)}\n`,
  ],
  ['logEvent', { level: 'ERREUR', message: 'm' }, 'INFO   [interface] m\n'],
  ['logEvent', 'm', ''],
])('%s with %j', async (member, value, line) => {
  await shell.ask(page, member, value);
  expect(written()).toBe(line);
});

test('a page that does not stop is heard no further, the others are', async () => {
  vi.useFakeTimers();
  const send = async (view: FakeView, count: number) => {
    for (let sent = 0; sent < count; sent++) {
      await shell.ask(view, 'logError', { source: 'x', message: 'error' });
      await shell.ask(view, 'logEvent', { category: 'x', message: 'event' });
    }
    return ['error', 'event'].map(message => written().split(message).length - 1);
  };
  expect(await send(page, 61)).toEqual([30, 60]);
  expect(await send(shell.createView(), 1)).toEqual([31, 61]);
  vi.advanceTimersByTime(59_999);
  expect(await send(page, 1)).toEqual([31, 61]);
  vi.advanceTimersByTime(1);
  expect(await send(page, 1)).toEqual([32, 62]);
  vi.useRealTimers();
});

test('activities are kept for the page that notes them', async () => {
  await shell.ask(page, 'noteActivity', 'start', 'Enregistrer\nsous');
  await shell.ask(page, 'noteActivity', 'pause', 'x');
  expect(activityText(page.id)).toMatch(/^Enregistrer sous \(depuis \d+ ms\)$/);
  expect(activityText(shell.createView().id)).toBeUndefined();
});

test('the journal is read with the logs of former versions before it', async () => {
  writeFileSync(join(profile, 'journal-erreurs.1.log'), 'première\n');
  writeFileSync(join(profile, 'journal-erreurs.log'), 'seconde\n');
  await shell.ask(page, 'logEvent', { category: 'x', message: 'm' });
  const { path, folder, text, size } = (await shell.ask(page, 'errorLogRead')) as JournalText;
  expect([path, folder]).toEqual([join(profile, 'journal', 'ostrel-pdf.log'), join(profile, 'journal')]);
  expect(text).toMatch(/^première\nseconde\n.{23} INFO {3}\[x\] m\n$/);
  expect(size).toBe(37);

  writeFileSync(join(profile, 'journal-erreurs.log'), 'ligne\n'.repeat(40_000));
  const { text: cut } = (await shell.ask(page, 'errorLogRead')) as JournalText;
  expect(cut.length).toBeGreaterThan(199_990);
  expect(cut).toMatch(/^ligne\n/);
  expect(cut.length).toBeLessThanOrEqual(200_000);
});
