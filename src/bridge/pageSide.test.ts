import { expect, test, vi } from 'vitest';
import { desktopMembers } from './contract';
import type { Line } from './line';
import { pageSide } from './pageSide';

function openDesktop() {
  const sent: [name: string, values: readonly unknown[]][] = [];
  const listeners = new Set<{ name: string; run: (...values: unknown[]) => void }>();
  const line: Line = {
    async request(name, values) {
      sent.push([name, values]);
      if (name === 'showInFolder') throw new Error('« a.pdf » est introuvable.');
    },
    message: (name, values) => void sent.push([name, values]),
    synchronous: name => `${name} answered`,
    on(name, run) {
      const listener = { name, run };
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
  const tell = (name: string, ...values: unknown[]) => {
    for (const listener of listeners) if (listener.name === name) listener.run(...values);
  };
  const locals = { pathForFile: () => '/tmp/a.pdf', setSpellMenu: () => {} };
  // biome-ignore lint/suspicious/noExplicitAny: pages written without types call it too
  return { desktop: pageSide(desktopMembers, line, locals) as any, sent, tell };
}

test('has every member of the contract, which no page can change', () => {
  const { desktop } = openDesktop();
  for (const name of Object.keys(desktopMembers)) expect(desktop[name], name).toBeTypeOf('function');
  expect(() => Object.assign(desktop, { readFiles: () => [] })).toThrow(TypeError);
  expect(() => Object.assign(desktop, { more: 1 })).toThrow(TypeError);
  expect(desktop.pathForFile({})).toBe('/tmp/a.pdf');
  expect(desktop.installLanguage()).toBe('installLanguage answered');
});

test.each<[string, unknown[], unknown[]]>([
  ['interfaceFailed', [404], ['404']],
  ['noteActivity', ['step', 'x'.repeat(250)], ['step', 'x'.repeat(200)]],
  ['noteActivity', ['step', 12], ['step', '12']],
  ['errorReportsSet', ['true', 'more'], [false]],
  ['setGraphics', [true], [true]],
  ['listFolder', ['/tmp', ['pdf']], ['/tmp', ['pdf'], false]],
  ['writeNewFile', ['/tmp', 'a', 'bytes', 1], ['/tmp', 'a', 'bytes', false]],
  ['pageClipDone', ['token', 1], ['token', false]],
  ['saveBegin', ['/tmp/a.pdf', 9, 'yes'], ['/tmp/a.pdf', 9, false, undefined]],
  ['mailCertificate', ['a', Uint8Array.of(1), 'yes'], ['a', Uint8Array.of(1), false]],
  ['openPdfs', ['Ouvrir'], ['Ouvrir', false, undefined]],
])('%s sends %j as %j', async (name, values, expected) => {
  const { desktop, sent } = openDesktop();
  await desktop[name](...values);
  expect(sent).toEqual([[name, expected]]);
});

test('a signal after the arguments gives a request up, and is not sent', async () => {
  const request = vi.fn(async () => {});
  const line: Line = { request, message() {}, synchronous() {}, on: () => () => {} };
  const { signal } = new AbortController();
  await pageSide({ readFiles: desktopMembers.readFiles }, line).readFiles(['/tmp/a.pdf'], signal);
  expect(request).toHaveBeenCalledExactlyOnceWith('readFiles', [['/tmp/a.pdf']], signal);
});

test('a request fails with the message of the core', async () => {
  await expect(openDesktop().desktop.showInFolder('/tmp/a.pdf')).rejects.toThrow(/^« a\.pdf » est introuvable\.$/);
});

test('subscriptions are independent', () => {
  const { desktop, tell } = openDesktop();
  const [first, second, reader, crash] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const unsubscribe = desktop.onTabsChanged(first);
  desktop.onTabsChanged(second);
  tell('onTabsChanged', 'one');
  unsubscribe();
  tell('onTabsChanged', 'two');
  expect([first.mock.calls, second.mock.calls]).toEqual([[['one']], [['one'], ['two']]]);

  desktop.onScreenReaderChange(reader);
  for (const value of [true, 1, 'true', undefined]) tell('onScreenReaderChange', value);
  expect(reader.mock.calls).toEqual([[true], [false], [false], [false]]);
  desktop.onCrashInfoChanged(crash);
  tell('onCrashInfoChanged', 'transport');
  expect(crash.mock.calls).toEqual([[]]);
});

test('messages and subscriptions never throw, whatever they are given', () => {
  const { desktop } = openDesktop();
  for (const value of [() => 1, Symbol('s'), Object.create(null), { toString: 1 }, null, undefined]) {
    for (const [name, { kind }] of Object.entries(desktopMembers)) {
      if (kind === 'message' || kind === 'event') expect(() => desktop[name](value, value), name).not.toThrow();
    }
  }
});
