import { join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import { testWith } from '../../../../../test/testWith';
import { WINDOWS_TOOL } from '../../../../../test/windowsTool';
import { createToolStatusArea } from '../../../system/statusIcon/windows/toolStatusArea';

const IMAGES = join(import.meta.dirname, '../../../../renderer/public');
/** What the taskbar says. */
const EVENT = 0x8001;
const MENU = 0x7b;
const CHOSEN = 0x400;
const NOTICE_OVER = 0x404;
const NOTICE_CHOSEN = 0x405;
const KEY = 0x100;
const DOWN = 0x28;
const ENTER = 0xd;

testWith.windows('each click near the clock does what was clicked, and the end does not wait for a menu', async () => {
  const user32 = (await import('../calls/library')).library('user32.dll');
  const find = user32.func('intptr_t __stdcall FindWindowW(str16 name, str16 title)');
  const post = user32.func(
    'bool __stdcall PostMessageW(intptr_t window, uint32 message, uintptr_t wide, intptr_t large)',
  );

  const done: string[] = [];
  const look = (tooltip: string, ...labels: string[]) => ({
    tooltip,
    menu: labels.map(label => (label ? { label, run: () => void done.push(label) } : ('separator' as const))),
    onClick: () => void done.push(tooltip),
  });
  const area = createToolStatusArea(IMAGES, WINDOWS_TOOL);
  onTestFinished(area.stop);
  area.addIcon(look('dossier', 'Ouvrir', '', 'Suspendre'));
  area.notify({ title: 'a', text: 'a.pdf', onClick: () => done.push('a') });
  area.addIcon(look('imprimante', 'Quitter'));
  area.notify({ title: 'b', text: '', onClick: () => done.push('b') });
  area.notify({ title: 'c', text: 'c.pdf', onClick: () => done.push('c') });

  const window = await vi.waitUntil(() => find('OstrelIcons', null));
  const hear = (event: number, id: number) => post(window, EVENT, 0, (id << 16) | event);
  // The last one that was asked for: all are there.
  await vi.waitFor(() => {
    hear(NOTICE_CHOSEN, 103);
    expect(done).toEqual(['c']);
  });
  hear(MENU, 1);
  for (const key of [DOWN, DOWN, ENTER]) post(window, KEY, key, 0);
  await vi.waitFor(() => expect(done).toEqual(['c', 'Suspendre']));
  hear(NOTICE_OVER, 101);
  for (const id of [101, 102, 102]) hear(NOTICE_CHOSEN, id);
  for (const id of [1, 2]) hear(CHOSEN, id);
  await vi.waitFor(() => expect(done).toEqual(['c', 'Suspendre', 'b', 'dossier', 'imprimante']));

  hear(MENU, 1);
  await area.stop();
  await vi.waitFor(() => expect(find('OstrelIcons', null)).toBe(0));
});
