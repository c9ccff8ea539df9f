import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { setTimeout as pause } from 'node:timers/promises';
import { type Client, createClient, type Display } from 'x11';

/** By it a picture on the screen is known. */
export const SIGN = { red: 1, green: 0, blue: 0.4 };
const SIGN_PIXEL = 0xff0066;

const [WIDTH, HEIGHT] = [1920, 1080];
/** In ms. */
const LOOK_EVERY = 3;
const LONGEST_LOOK = 60_000;
/** Of a line of the screen. A letter or an edge has fewer. */
const ENOUGH_PIXELS = 100;

/** A screen in memory with a window manager. */
export async function startScreen() {
  // Reset when its first client goes, it would throw out a window manager that is just coming.
  const server = spawn('Xvfb', ['-noreset', '-displayfd', '3', '-screen', '0', `${WIDTH}x${HEIGHT}x24`], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [number] = await once(server.stdio[3] as Readable, 'data');
  const display = `:${String(number).trim()}`;
  const env = { ...process.env, DISPLAY: display };
  const manager = spawn('openbox', { env, stdio: 'ignore' });
  while (spawnSync('wmctrl', ['-m'], { env }).status !== 0) await pause(50);
  const { client, screen } = await new Promise<Display>((resolve, reject) => {
    createClient({ display }, (error, connected) => (error ? reject(error) : resolve(connected)));
  });

  return {
    display,
    /** From the start of a program until the sign is seen in one of its windows, in ms. */
    async untilSignBy(begin: () => ChildProcess) {
      // The windows of a program can outlive it for a moment.
      while (await showsSign(client, screen[0]?.root ?? 0)) await pause(LOOK_EVERY);
      const start = performance.now();
      const program = begin();
      while (!(await showsSign(client, screen[0]?.root ?? 0))) {
        if (program.exitCode !== null) throw new Error(`${program.spawnfile} has ended by itself`);
        if (performance.now() - start > LONGEST_LOOK) throw new Error(`${program.spawnfile} shows nothing`);
        await pause(LOOK_EVERY);
      }
      return performance.now() - start;
    },
    stop() {
      client.terminate();
      manager.kill();
      server.kill();
    },
  };
}

/** Of all that can be seen: the middle line of the screen. */
async function showsSign(client: Client, root: number) {
  const pixels = await new Promise<Buffer>((resolve, reject) => {
    client.GetImage(2, root, 0, HEIGHT / 2, WIDTH, 1, 0xffffff, (error, image) =>
      error ? reject(error) : resolve(image.data),
    );
  });
  let found = 0;
  for (let at = 0; at + 4 <= pixels.length; at += 4) if (pixels.readUIntLE(at, 3) === SIGN_PIXEL) found++;
  return found >= ENOUGH_PIXELS;
}
