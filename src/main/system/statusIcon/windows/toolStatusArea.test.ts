import { appendFileSync, existsSync, readFileSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import { expect, onTestFinished, vi } from 'vitest';
import { temporaryFolder, temporaryProfile } from '../../../../../test/temporaryFolder';
import { testWith } from '../../../../../test/testWith';
import { createToolStatusArea } from './toolStatusArea';

temporaryProfile();

/** The stand-in for the helper program, and who looks at its icons. */
function startArea() {
  const folder = temporaryFolder();
  vi.stubEnv('OSTREL_TEST_ICONS', folder);
  onTestFinished(() => void vi.unstubAllEnvs());
  const area = createToolStatusArea('images', join(import.meta.dirname, '../../../../../test/ostrel-outils'));
  onTestFinished(area.stop);
  const [requests, clicks] = [join(folder, 'shown'), join(folder, 'clicks')];
  return {
    area,
    clicks,
    shown: () => {
      const lines = existsSync(requests) ? readFileSync(requests, 'utf8').split('\n') : [];
      return lines.filter(Boolean).map(line => JSON.parse(line));
    },
  };
}

testWith.scripts('the helper program shows icons and notifications, and tells what is clicked', async () => {
  const { area, clicks, shown } = startArea();
  const done: string[] = [];
  const look = (tooltip: string, label: string) => ({
    tooltip,
    menu: [{ label, run: () => void done.push(label) }],
    onClick: () => void done.push(tooltip),
  });
  const icon = area.addIcon(look('prête', 'Ouvrir'));
  icon.change(look('en pause', 'Reprendre'));
  area.notify({ title: 'PDF créé', text: 'a\nb', onClick: () => done.push('a') });
  area.notify({ title: 'PDF créé', text: 'c', onClick: () => done.push('c') });
  await vi.waitFor(() =>
    expect(shown()).toEqual([
      { icon: 1, tooltip: 'prête', menu: [{ id: 1, label: 'Ouvrir', enabled: true }] },
      { icon: 1, tooltip: 'en pause', menu: [{ id: 2, label: 'Reprendre', enabled: true }] },
      { notice: 2, title: 'PDF créé', text: 'a\nb' },
      { notice: 3, title: 'PDF créé', text: 'c' },
    ]),
  );

  appendFileSync(clicks, 'notice 3\nicon 1\nentry 1 1\nentry 1 2\nentry 9 1\n\nnotice 2\nnotice 2\n');
  await vi.waitFor(() => expect(done).toEqual(['c', 'en pause', 'Reprendre', 'a']));
  icon.remove();
  await vi.waitFor(() => expect(shown().at(-1)).toEqual({ icon: 1 }));
});

testWith.scripts('a helper program that ended is started again after a while, with the icons', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { area, clicks, shown } = startArea();
  area.addIcon({ tooltip: 'prête', menu: [], onClick() {} });
  await vi.waitUntil(() => shown().length === 1);
  // It fails without them.
  rmSync(clicks);
  await vi.waitFor(() => {
    // Its end may come later than timers of other things.
    vi.advanceTimersByTime(600_000);
    expect(shown()).toEqual(Array(2).fill({ icon: 1, tooltip: 'prête', menu: [] }));
  });
});
