import { execFileSync, spawn } from 'node:child_process';
import { once } from 'node:events';
import type { Readable } from 'node:stream';
import { onTestFinished, vi } from 'vitest';
import { createClient, type Display, eventMask } from 'x11';

const WIDTH = 1920;

type Place = readonly [x: number, y: number];

/** A screen in memory with a window manager, for what only real windows show. It goes with the test. */
export async function startScreen() {
  // The server looks for a free number itself and writes it to descriptor 3.
  // Reset when its first client goes, it would throw out a window manager that is just coming.
  const server = spawn('Xvfb', ['-noreset', '-displayfd', '3', '-screen', '0', `${WIDTH}x1080x24`], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  onTestFinished(() => void server.kill());
  const [number] = await once(server.stdio[3] as Readable, 'data');
  const env = { ...process.env, DISPLAY: `:${String(number).trim()}` };
  const manager = spawn('openbox', { env, stdio: 'ignore' });
  onTestFinished(() => void manager.kill());

  const run = (command: string, ...args: string[]) => execFileSync(command, args, { env, encoding: 'utf8' });
  await vi.waitFor(() => run('wmctrl', '-m'));
  return {
    display: env.DISPLAY,
    /** The titles of the windows that a task bar would list. */
    windows: () =>
      run('wmctrl', '-l')
        .split('\n')
        .filter(Boolean)
        .map(line => line.split(/\s+/).slice(3).join(' ')),
    /** The title of the window that has the keyboard. */
    active: () => run('xdotool', 'getwindowfocus', 'getwindowname').trim(),
    popUps: await watchPopUps(env.DISPLAY),
    colorsOf: (line: number, ...places: number[]) => watchColors(env.DISPLAY, line, places),
    click: (button: 'left' | 'right', x: number, y: number) =>
      run('xdotool', 'mousemove', `${x}`, `${y}`, 'click', button === 'left' ? '1' : '3'),
    /** Presses the left button at one place and goes to another, as slowly as a hand does. */
    drag([x1, y1]: Place, [x2, y2]: Place) {
      const begin = `mousemove ${x1} ${y1} sleep 0.3 mousedown 1${' sleep 0.15 mousemove_relative 3 3'.repeat(4)} sleep 0.3`;
      const middle = `mousemove ${(x1 + x2) / 2} ${(y1 + y2) / 2} sleep 0.1`;
      run('xdotool', ...`${begin} ${middle} mousemove ${x2} ${y2}`.split(' '));
    },
    /** A hand is never still. */
    tremble: () =>
      run('xdotool', ...'mousemove_relative 1 0 sleep 0.1 mousemove_relative -- -1 0 sleep 0.1'.split(' ')),
    drop: () => run('xdotool', 'mouseup', '1'),
    /** Over the middle of the screen. */
    turnWheelWithCtrl: () =>
      run('xdotool', ...'mousemove 960 540 keydown ctrl click --repeat 4 --delay 50 5 keyup ctrl'.split(' ')),
    /** Presses keys as a keyboard does, in the window that has it: "ctrl+w". */
    press: (keys: string) => run('xdotool', 'key', keys),
  };
}

const connect = (display: string) =>
  new Promise<Display>((resolve, reject) => {
    createClient({ display }, (error, connected) => (error ? reject(error) : resolve(connected)));
  });

/** Those that places of one line have had at the same time since, in hexadecimal. */
async function watchColors(display: string, line: number, places: number[]) {
  const { client, screen } = await connect(display);
  const seen = new Set<string>();
  const look = () =>
    client.GetImage(2, screen[0]?.root ?? 0, 0, line, WIDTH, 1, 0xffffff, (_error, { data }) => {
      const colors = places.map(place =>
        data
          .readUIntLE(4 * place, 3)
          .toString(16)
          .padStart(6, '0'),
      );
      seen.add(colors.join(' '));
    });
  const looking = setInterval(look, 5);
  onTestFinished(() => {
    clearInterval(looking);
    client.terminate();
  });
  return () => [...seen];
}

/** What became of the menus and notices that programs have put over their windows. */
async function watchPopUps(display: string) {
  const { client, screen } = await connect(display);
  onTestFinished(() => client.terminate());
  const fates = new Map<number, 'shown' | 'taken away'>();
  client.on('event', ({ name, wid, overrideRedirect }) => {
    if (!overrideRedirect) return;
    if (name === 'MapNotify') fates.set(wid, 'shown');
    if (name === 'ReparentNotify') fates.set(wid, 'taken away');
  });
  client.ChangeWindowAttributes(screen[0]?.root ?? 0, { eventMask: eventMask.SubstructureNotify });
  return () => [...new Set(fates.values())];
}
