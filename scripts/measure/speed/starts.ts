/*
 * Measures the time from starting a program until its picture is seen on a screen in memory, for
 * the real program and for a bare Chromium. Both show the same colour, one as the first page of a
 * manual and the other as the background of a page, and the screen is watched for it. Warm and
 * first starts share one contest and differ only in the profile folder that a round gets. Each
 * program is ended before its figure is given, so the next one finds the screen free.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PDFDocument, rgb } from '@cantoo/pdf-lib';
import { drivenBrowser } from '../../../src/main/shell/chromium/browser/browserArguments';
import { material, SHORT_MANUAL } from './material';
import { buildProgram } from './program';
import type { Row } from './row';
import { SIGN, startScreen } from './screen';

const PROJECT = join(import.meta.dirname, '../..');

/** A manual whose first page is all in the colour that is looked for. */
const signedManual = () =>
  material('signed manual.pdf', async () => {
    const doc = await PDFDocument.load(readFileSync(SHORT_MANUAL));
    const [first] = doc.getPages();
    // Drawn after the page's own content, so it covers that. Blue 0.4 is 102 of 255, or 66 in
    // hexadecimal, which gives the `ff0066` of the plain page.
    first?.drawRectangle({ ...first.getSize(), color: rgb(SIGN.red, SIGN.green, SIGN.blue) });
    return doc.save();
  });

const PLAIN_PAGE = 'data:text/html,<title>A</title><body bgcolor=ff0066>';
/** As the program drives its own, but with a window from the start and nobody who drives it. */
const bareBrowser = (profile: string) => [
  ...drivenBrowser(profile).filter(flag => flag !== '--remote-debugging-pipe'),
  '--ozone-platform=x11',
  '--window-size=1360,880',
];

async function startContest(profileOf: (round: number) => string) {
  buildProgram();
  const file = await signedManual();
  const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
  const screen = await startScreen();
  // With the temporary folder as home, what the programs store there goes away with it.
  const env = { ...process.env, DISPLAY: screen.display, HOME: folder };
  const rounds = { ours: 0, theirs: 0 };

  async function timeStart(who: keyof typeof rounds, run: (profile: string) => ChildProcess) {
    // Each side counts its own rounds. A constant name leads back to the same folder, where a
    // later round finds what the earlier one left; `new 0`, `new 1` and so on are empty each time.
    const profile = join(folder, who, profileOf(rounds[who]++));
    mkdirSync(profile, { recursive: true });
    let program: ChildProcess | undefined;
    try {
      // The program is kept from within the callback, so it can be ended even if its picture never
      // comes. If the screen fails before the start, it is still undefined and nothing is ended.
      return await screen.untilSignBy(() => (program = run(profile)));
    } finally {
      await end(program);
    }
  }
  return {
    /** As `scripts/start.mjs` starts the core. */
    ours: () =>
      timeStart('ours', profile =>
        spawn(process.execPath, [join(PROJECT, 'dist/main/index.js'), file], {
          env: { UV_THREADPOOL_SIZE: '64', ...env, OSTREL_PROFILE: profile },
          stdio: 'ignore',
        }),
      ),
    theirs: () =>
      timeStart('theirs', profile =>
        spawn('chromium', [...bareBrowser(profile), `--app=${PLAIN_PAGE}`], {
          env,
          stdio: 'ignore',
        }),
      ),
    stop() {
      screen.stop();
      rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
    },
  };
}

/** In order, so that the next start finds a whole profile. */
async function end(program: ChildProcess | undefined) {
  // A program that has already exited sends no second `exit`, and waiting for one would never end.
  if (!program || program.exitCode !== null) return;
  program.kill();
  await once(program, 'exit');
}

export const warmStart: Row = {
  work: 'warm start to the shown document',
  peer: 'bare Chromium, first paint',
  unit: 'ms',
  goal: 1.5,
  start: () => startContest(() => 'kept'),
};

export const firstStart: Row = {
  work: 'the first start ever',
  peer: 'the same with a new profile',
  unit: 'ms',
  goal: 2,
  start: () => startContest(round => `new ${round}`),
};
