import { mkdirSync, readFileSync, rmdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { FakeShell } from '../../../test/fakeShell';
import { temporaryFolder } from '../../../test/temporaryFolder';
import { recentFileMembers } from '../../bridge/recentFiles';
import type { RecentEntry } from '../../shared/recentList';
import { note } from '../journal/journal';
import { serve } from '../shell/serve';
import { createRecentFiles } from './recentFiles';

vi.mock(import('../journal/journal'), async original => ({ ...(await original()), note: vi.fn() }));

let profile: string;
beforeEach(() => {
  vi.mocked(note).mockClear();
  profile = temporaryFolder();
});

function start() {
  const shell = new FakeShell();
  const announced = vi.fn();
  serve(shell, recentFileMembers, createRecentFiles(profile, announced));
  const page = shell.createView();
  const ask = (name: keyof typeof recentFileMembers, ...values: unknown[]) => shell.ask(page, name, ...values);
  return {
    announced,
    ask,
    remember: (name: string) => ask('recentsChange', { kind: 'remember', ...entry(name) }, 15),
    names: async () => ((await ask('recentsGet')) as { list: RecentEntry[] }).list.map(({ name }) => name),
  };
}
const entry = (name: string): RecentEntry => ({ name, location: `/${name}`, date: '2026-01-05T10:00:00.000Z' });
const written = () => readFileSync(join(profile, 'recents.json'), 'utf8');

test('what two pages remember at once is stored, told to all and there at the next start', async () => {
  const { announced, remember } = start();
  await Promise.all([remember('a.pdf'), remember('b.pdf')]);
  const list = [entry('b.pdf'), entry('a.pdf')];
  expect(announced).toHaveBeenLastCalledWith('onRecentsChange', list);
  expect(written()).toBe(JSON.stringify(list, null, 2));
  expect(await start().ask('recentsGet')).toEqual({ list, stored: true });
});

test('the first copy of a page is taken over, cleaned but whole', async () => {
  const { ask } = start();
  const copy = Array.from({ length: 20 }, (_, index) => entry(`${index}.pdf`));
  expect(await ask('recentsGet')).toEqual({ list: [], stored: false });
  expect(await ask('recentsSeed', [{ name: 'x' }, ...copy])).toEqual(copy);
  expect(await ask('recentsSeed', [entry('late.pdf')])).toEqual(copy);
  expect(JSON.parse(written())).toEqual(copy);
});

test.each([
  { kind: 'clear' },
  { kind: 'remember', name: 'a.pdf', location: ['/a.pdf'] },
  { kind: 'remember', name: {}, location: '/a.pdf' },
  { kind: 'pin' },
  null,
])('%o changes nothing', async change => {
  const { ask, announced } = start();
  expect(await ask('recentsChange', change, 15)).toEqual([]);
  expect(announced).not.toHaveBeenCalled();
  expect(await ask('recentsGet')).toEqual({ list: [], stored: false });
});

test('a damaged list is set aside before a new one takes its place', async () => {
  const damaged = '[{ "name": "a.pdf", "location": "/a.pdf", "pinned": true },';
  writeFileSync(join(profile, 'recents.json'), damaged);
  const { ask } = start();
  expect(await ask('recentsGet')).toEqual({ list: [], stored: false });
  expect(await ask('recentsSeed', [entry('a.pdf')])).toEqual([entry('a.pdf')]);
  expect(readFileSync(join(profile, 'recents-illisibles.json'), 'utf8')).toBe(damaged);
  expect(note).toHaveBeenCalledOnce();
});

test('what could not be written is written with the next change', async () => {
  const { remember, names } = start();
  const obstacle = join(profile, 'recents.json.tmp');
  mkdirSync(obstacle);
  await remember('a.pdf');
  await remember('b.pdf');
  expect(await names()).toEqual(['b.pdf', 'a.pdf']);
  expect(note).toHaveBeenCalledOnce();
  rmdirSync(obstacle);
  await remember('c.pdf');
  expect(await start().names()).toEqual(['c.pdf', 'b.pdf', 'a.pdf']);
});
