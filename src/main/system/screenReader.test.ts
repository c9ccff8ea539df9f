import { existsSync } from 'node:fs';
import { expect, test, vi } from 'vitest';
import { linuxDesktop } from '../../../test/linuxDesktop';
import { watchScreenReader } from './screenReader';
import { connectSessionBus } from './sessionBus';

test.runIf(process.platform === 'linux' && existsSync('/usr/share/dbus-1/services/org.a11y.Bus.service'))(
  'a screen reader is noticed when it starts and when it ends',
  async () => {
    await linuxDesktop().logIn();
    const heard: boolean[] = [];
    const isActive = await watchScreenReader(active => heard.push(active));
    expect(isActive()).toBe(false);

    const reader = await connectSessionBus();
    for (const active of [true, false]) {
      await reader.call(['org.a11y.Bus', '/org/a11y/bus'], 'org.freedesktop.DBus.Properties.Set', 'ssv', [
        'org.a11y.Status',
        'ScreenReaderEnabled',
        ['b', active],
      ]);
      await vi.waitFor(() => expect([isActive(), heard.at(-1)]).toEqual([active, active]));
    }
    expect(heard).toEqual([true, false]);
  },
);
