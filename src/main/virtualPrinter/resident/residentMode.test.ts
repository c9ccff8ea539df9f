import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { temporaryFolder } from '../../../../test/temporaryFolder';
import type { IconLook } from '../../system/statusIcon/statusIcon';
import { createResidentMode } from './residentMode';

function play({ stored = '', isPresent = true, hasIcons = true } = {}) {
  const profile = temporaryFolder();
  const file = join(profile, 'imprimante.json');
  if (stored) writeFileSync(file, stored);
  const icons = new Set<IconLook>();
  const atLogOn: (boolean | { asked: boolean })[] = [];
  const did: string[] = [];
  const resident = createResidentMode({
    profile,
    status: {
      hasIcons: () => hasIcons,
      addIcon(look) {
        icons.add(look);
        return { change() {}, remove: () => void icons.delete(look) };
      },
      notify() {},
      stop() {},
    },
    isPresent: () => isPresent,
    isWatching: () => isPresent,
    showProgram: () => did.push('show'),
    openInbox: () => did.push('inbox'),
    quit: () => did.push('quit'),
    atLogOn: async (on, isAsked) => void atLogOn.push(isAsked ? { asked: on } : on),
  });
  resident.refresh();
  return { resident, icons, atLogOn, did, file };
}

test.each([
  ['', true],
  ['{"resident":false}', false],
  ['{"resident":"non"}', true],
  ['{', true],
])('with the settings %j the program stays: %s', (stored, stays) => {
  const { resident, icons, atLogOn } = play({ stored });
  expect([resident.keepAlive(), icons.size > 0, atLogOn]).toEqual([stays, stays, [stays]]);
});

test.each([{ isPresent: false }, { hasIcons: false }])('nobody is left with a program that he can’t see: %j', how => {
  const { resident, icons, atLogOn } = play(how);
  expect([resident.keepAlive(), icons.size, atLogOn]).toEqual([false, 0, [false]]);
});

test('the icon offers the program, the prints and the end, and goes with the mode', async () => {
  const { resident, icons, did, atLogOn, file } = play();
  const [look] = icons;
  for (const item of look?.menu ?? []) if (item !== 'separator') item.run();
  look?.onClick();
  expect(did).toEqual(['show', 'inbox', 'quit', 'show']);
  await resident.setResident(false);
  expect([icons.size, atLogOn.at(-1), readFileSync(file, 'utf8')]).toEqual([0, { asked: false }, '{"resident":false}']);
  await resident.setResident(true);
  expect(icons.size).toBe(1);
});
