import { spawn } from 'node:child_process';

/** The program starts anew, without the files of this launch. For the very end: it waits for this core's profile. */
export function relaunch() {
  spawn(process.execPath, [...process.execArgv, ...process.argv.slice(1, 2)], {
    detached: true,
    stdio: 'ignore',
  }).unref();
}
