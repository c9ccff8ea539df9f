import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, onTestFinished, vi } from 'vitest';
import { BUS, connectSessionBus } from '../src/main/system/sessionBus';
import { temporaryFolder } from './temporaryFolder';

/** A user of a Linux desktop who goes with the test. */
export function linuxDesktop() {
  const home = temporaryFolder();
  // Nothing else of the environment: the keyring of the person who runs the tests would take part.
  const env = { PATH: process.env.PATH, HOME: home };

  return {
    /** Starts the session's bus, and with a password the keyring, unlocked. Returns what ends the session. */
    async logIn(password?: string) {
      const options = ['--session', '--nofork', '--print-address'];
      const bus = spawn('dbus-daemon', options, { env, stdio: ['ignore', 'pipe', 'ignore'] });
      const ended = once(bus, 'exit');
      const logOut = async () => {
        bus.kill();
        await ended;
      };
      onTestFinished(logOut);
      const address = String(await once(bus.stdout, 'data')).trim();
      vi.stubEnv('DBUS_SESSION_BUS_ADDRESS', address);
      onTestFinished(() => void vi.unstubAllEnvs());
      if (password) await unlockKeyring({ ...env, DBUS_SESSION_BUS_ADDRESS: address }, password);
      return logOut;
    },
  };
}

async function unlockKeyring(env: NodeJS.ProcessEnv, password: string) {
  const options = ['--unlock', '--components=secrets'];
  spawn('gnome-keyring-daemon', options, { env, stdio: ['pipe', 'ignore', 'ignore'] }).stdin.end(password);
  // Asked for too early, the bus would start a second keyring, a locked one.
  const client = await connectSessionBus();
  await vi.waitFor(async () => {
    const [runs] = await client.call(BUS, 'org.freedesktop.DBus.NameHasOwner', 's', ['org.freedesktop.secrets']);
    expect(runs).toBe(true);
  });
  client.close();
}
