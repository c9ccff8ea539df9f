import type { Socket } from 'node:net';
import { join } from 'node:path';
import { expect, onTestFinished, test, vi } from 'vitest';
import { linuxDesktop } from '../../../../test/linuxDesktop';
import { BUS, type BusAnswer, type BusCall, connectSessionBus } from '../sessionBus';
import { createStatusArea, type IconLook } from './statusIcon';

const IMAGES = join(import.meta.dirname, '../../../renderer/public');
const WATCHER = 'org.kde.StatusNotifierWatcher';
const ITEM = 'org.kde.StatusNotifierItem';
const MENU = 'com.canonical.dbusmenu';
const NOTIFICATIONS = 'org.freedesktop.Notifications';

const onLinux = test.runIf(process.platform === 'linux');

function startArea() {
  const area = createStatusArea(IMAGES);
  onTestFinished(area.stop);
  return area;
}

/** A program of the desktop that others know by its name. */
async function startService(name: string, answer: (call: BusCall) => BusAnswer) {
  const bus = await connectSessionBus();
  bus.serve(answer);
  await bus.call(BUS, 'org.freedesktop.DBus.RequestName', 'su', [name, 0]);
  return bus;
}

/** The panel of a desktop, and its user. */
async function startPanel() {
  const items: string[] = [];
  const bus = await startService(WATCHER, ({ sender }) => {
    items.push(sender);
    return ['', []];
  });
  const item = await vi.waitUntil(() => items[0]);
  const call = (path: string, method: string, signature = '', ...values: unknown[]) =>
    bus.call([item, path], method, signature, values);
  const entries = async () => {
    const [, [, , inside]] = (await call('/MenuBar', `${MENU}.GetLayout`, 'iias', 0, -1, [])) as [0, [0, 0, Entry[]]];
    return inside.map(([, [id, properties]]) => ({
      id,
      ...Object.fromEntries(properties.map(([n, [, v]]) => [n, v])),
    }));
  };
  return {
    bus,
    item,
    call,
    entries,
    read: async (property: string) => {
      const [[, value]] = (await call(
        '/StatusNotifierItem',
        'org.freedesktop.DBus.Properties.Get',
        'ss',
        ITEM,
        property,
      )) as [[string, unknown]];
      return value;
    },
    choose: (id: number) => call('/MenuBar', `${MENU}.Event`, 'isvu', id, 'clicked', ['s', ''], 0),
  };
}
type Entry = [type: string, [id: number, properties: [name: string, [type: string, value: unknown]][]]];

function lookWith(tooltip: string, ...labels: string[]) {
  const chosen: string[] = [];
  const look: IconLook = {
    tooltip,
    menu: [...labels.map(label => ({ label, run: () => void chosen.push(label) })), 'separator'],
    onClick: () => void chosen.push('icon'),
  };
  return { look, chosen };
}

onLinux('a panel that comes later shows the icon and its menu, and a new panel does too', async () => {
  await linuxDesktop().logIn();
  const { look, chosen } = lookWith('prête', 'Ouvrir', 'a_b');
  const icon = startArea().addIcon(look);
  const first = await startPanel();
  expect(await first.read('Title')).toBe('prête');
  const pictures = (await first.read('IconPixmap')) as [number, number, number[]][];
  expect(pictures.map(([width, , pixels]) => [width, pixels.length / width / width])).toEqual([
    [16, 4],
    [32, 4],
    [48, 4],
  ]);
  expect(await first.entries()).toMatchObject([{ label: 'Ouvrir' }, { label: 'a__b' }, { type: 'separator' }]);
  first.bus.close();

  const panel = await startPanel();
  const [open] = await panel.entries();
  await panel.choose(open?.id ?? 0);
  await panel.call('/StatusNotifierItem', `${ITEM}.Activate`, 'ii', 0, 0);
  await vi.waitFor(() => expect(chosen).toEqual(['Ouvrir', 'icon']));

  const heard: string[] = [];
  panel.bus.onSignal(({ name }) => void heard.push(name));
  await panel.bus.listen([panel.item, '/MenuBar']);
  const other = lookWith('en pause', 'Reprendre');
  icon.change(other.look);
  await vi.waitFor(() => expect(heard).toEqual([`${MENU}.LayoutUpdated`]));
  expect(await panel.read('Title')).toBe('en pause');
  // Read in the former menu.
  await panel.choose(open?.id ?? 0);
  await panel.choose((await panel.entries())[0]?.id ?? 0);
  await vi.waitFor(() => expect(other.chosen).toEqual(['Reprendre']));
  expect(chosen).toHaveLength(2);

  icon.remove();
  await vi.waitFor(async () => {
    expect(await panel.bus.call(BUS, 'org.freedesktop.DBus.NameHasOwner', 's', [panel.item])).toEqual([false]);
  });
});

onLinux('the icon comes back when the session bus has been started anew', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const nextTry = async () => {
    await vi.waitUntil(() => vi.getTimerCount());
    vi.advanceTimersByTime(30_000);
  };
  vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', 'unix:path=/nowhere');
  startArea().addIcon(lookWith('prête').look);
  for (const logIn of [linuxDesktop().logIn, linuxDesktop().logIn]) {
    const logOut = await logIn();
    await nextTry();
    expect(await (await startPanel()).read('Title')).toBe('prête');
    await logOut();
  }
});

onLinux('what strangers send does no harm', async () => {
  await linuxDesktop().logIn();
  startArea().addIcon(lookWith('prête').look);
  const { bus, item, call, read } = await startPanel();
  const [path, properties] = ['/StatusNotifierItem', 'org.freedesktop.DBus.Properties'];
  for (const rubbish of [
    ['/constructor', `${ITEM}.Activate`, 'ii', 0, 0],
    [path, `${ITEM}.Activate`, 's', 'x'],
    [path, `${ITEM}.constructor`],
    [path, `${properties}.Get`, 'ss', ITEM, 'constructor'],
    ['/MenuBar', `${MENU}.GetProperty`, 'is', 1, 'constructor'],
  ] as [path: string, method: string, ...unknown[]][] as Parameters<typeof call>[]) {
    await expect(call(...rubbish)).rejects.toThrow('UnknownMethod');
  }
  expect(await call(path, `${properties}.GetAll`, 's', 'constructor')).toEqual([[]]);

  bus.call([item, '/'], 'a.b.c', 's', ['x'.repeat(1 << 20)]).catch(() => {});
  (bus as unknown as { socket: Socket }).socket.write(signalOfOtherOrder(item));
  expect(await read('Title')).toBe('prête');
});

/** With the highest byte of each number first. */
function signalOfOtherOrder(to: string) {
  const number = (value: number) => [24, 16, 8, 0].map(shift => (value >>> shift) & 255);
  const toEight = (bytes: number[]) => [...bytes, ...Array(-bytes.length & 7).fill(0)];
  const fields = [...Object.entries({ 1: '/', 2: 'a.b', 3: 'c', 6: to })].reduce<number[]>((before, [code, text]) => {
    const type = text === '/' ? 'o' : 's';
    const own = [Number(code), 1, type.charCodeAt(0), 0, ...number(text.length), ...Buffer.from(text), 0];
    return [...toEight(before), ...own];
  }, []);
  const start = [...Buffer.from('B'), 4, 0, 1, ...number(0), ...number(999), ...number(fields.length)];
  return Buffer.from([...start, ...toEight(fields)]);
}

onLinux('each notification opens its own, whatever its text', async () => {
  await linuxDesktop().logIn();
  const shown: unknown[][] = [];
  const bus = await startService(NOTIFICATIONS, ({ name, values }) => {
    if (name.endsWith('GetCapabilities')) return ['as', [['actions', 'body-markup']]];
    return ['u', [shown.push(values)]];
  });
  const area = startArea();
  const opened: string[] = [];
  area.notify({ title: 'PDF créé', text: 'R&D <b>.pdf', onClick: () => opened.push('first') });
  await vi.waitUntil(() => shown.length === 1);
  area.notify({ title: 'x'.repeat(100), text: `${'é'.repeat(254)}😀`, onClick: () => opened.push('second') });
  await vi.waitUntil(() => shown.length === 2);
  expect(shown.map(values => values.slice(3, 5))).toEqual([
    ['PDF créé', 'R&amp;D &lt;b&gt;.pdf'],
    ['x'.repeat(63), 'é'.repeat(254)],
  ]);

  // Notifications of all programs are told; 3 is another one's.
  for (const number of [2, 3, 1, 1]) {
    bus.announce('/org/freedesktop/Notifications', `${NOTIFICATIONS}.ActionInvoked`, 'us', [number, 'default']);
  }
  await vi.waitFor(() => expect(opened).toEqual(['second', 'first']));

  area.notify({ title: 'Au revoir', text: '' });
  await area.stop();
  expect(shown.at(-1)?.[3]).toBe('Au revoir');
});
