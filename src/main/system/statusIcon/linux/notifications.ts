import { setTimeout as pause } from 'node:timers/promises';
import { t } from '../../../i18n';
import { BUS, type BusObject, connectSessionBus, type SessionBus } from '../../sessionBus';
import type { Notice } from '../statusIcon';

const SERVICE: BusObject = ['org.freedesktop.Notifications', '/org/freedesktop/Notifications'];
const DEFAULT_ACTION = 'default';
/** Some desktops keep notifications for days; the oldest ones can no longer be clicked then. */
const MOST_KEPT = 100;
/** In ms. What the desktop has at the end of the program to take the last ones. */
const LAST_MOMENT = 1000;
const MARKUP = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };

/** Notifications of a Linux desktop. `image` is the file of their icon. */
export function createNotifications(image: string) {
  /** Clicks come by the connection that the notification went by. */
  let connection: Promise<SessionBus> | undefined;
  const clicks = new Map<unknown, () => void>();
  const underWay = new Set<Promise<void>>();

  async function connect() {
    const bus = await connectSessionBus();
    bus.onClosed(forget);
    bus.onSignal(({ name, values: [value, key] }) => {
      // Another service would give the same numbers to notifications of other programs.
      if (name === `${BUS[0]}.NameOwnerChanged` && value === SERVICE[0]) clicks.clear();
      if (name !== `${SERVICE[0]}.ActionInvoked` || key !== DEFAULT_ACTION) return;
      // Later: the number of the notification may have come by the same piece of data.
      setImmediate(() => {
        const click = clicks.get(value);
        clicks.delete(value);
        click?.();
      });
    });
    await bus.listen(SERVICE, "member='ActionInvoked'");
    await bus.listen(BUS, `member='NameOwnerChanged',arg0='${SERVICE[0]}'`);
    return bus;
  }
  function forget() {
    connection = undefined;
    clicks.clear();
  }

  async function show({ title, text, onClick }: Notice) {
    connection ??= connect();
    connection.catch(forget);
    const bus = await connection;
    const ask = (method: string, signature = '', ...values: unknown[]) =>
      bus.call(SERVICE, `${SERVICE[0]}.${method}`, signature, values);
    const [abilities] = (await ask('GetCapabilities')) as [string[]];
    const body = abilities.includes('body-markup')
      ? text.replace(/[&<>]/g, sign => MARKUP[sign as keyof typeof MARKUP])
      : text;
    // A click anywhere stands for it. Some desktops show a button all the same.
    const actions = onClick ? [DEFAULT_ACTION, t('Ouvrir')] : [];
    const given = ['Ostrel PDF', 0, image, title, body, actions, [], -1];
    const [number] = await ask('Notify', 'susssasa{sv}i', ...given);
    if (!onClick) return;
    clicks.set(number, onClick);
    if (clicks.size > MOST_KEPT) clicks.delete(clicks.keys().next().value);
  }

  return {
    /** Fails where the desktop shows none. */
    notify(notice: Notice) {
      const showing = show(notice).finally(() => underWay.delete(showing));
      underWay.add(showing);
      return showing;
    },
    async stop() {
      await Promise.race([Promise.allSettled(underWay), pause(LAST_MOMENT, undefined, { ref: false })]);
      void connection?.then(bus => bus.close()).catch(() => {});
    },
  };
}
