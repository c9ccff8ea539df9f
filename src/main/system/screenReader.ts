import type { workstationMembers } from '../../bridge/workstation';
import type { PageHandlers, TellPages } from '../shell/serve';
import { BUS, type BusObject, connectSessionBus } from './sessionBus';

export function createScreenReaderHandlers(tellPages: TellPages): PageHandlers<typeof workstationMembers> {
  if (process.platform === 'win32') {
    // Windows announces none that starts later.
    return { screenReaderActive: async () => (await import('./windows/screenReader')).findScreenReader() };
  }
  const watch = watchScreenReader(active => tellPages('onScreenReaderChange', active)).catch(() => () => false);
  return { screenReaderActive: async () => (await watch)() };
}

/** The desktop announces a screen reader. Settles with what tells whether one is active now. */
export async function watchScreenReader(changed: (active: boolean) => void) {
  const bus = await connectSessionBus();
  const status: BusObject = ['org.a11y.Bus', '/org/a11y/bus'];
  const look = async () => {
    // A call would start the service where nobody has needed it yet.
    const [runs] = await bus.call(BUS, 'org.freedesktop.DBus.NameHasOwner', 's', [status[0]]);
    if (!runs) return false;
    const property = ['org.a11y.Status', 'ScreenReaderEnabled'];
    const [enabled] = await bus.call(status, 'org.freedesktop.DBus.Properties.Get', 'ss', property);
    return (enabled as [type: string, value: unknown])[1] === true;
  };

  await bus.listen(status);
  let active = await look();
  bus.onSignal(async () => {
    const now = await look().catch(() => false);
    if (now === active) return;
    active = now;
    changed(now);
  });
  return () => active;
}
