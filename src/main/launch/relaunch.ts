import { spawn } from 'node:child_process';
import { isProgramFile } from '../programFile';

/** With which the program's file starts as it did, without the files of this launch. */
export const launchArguments = () => [...process.execArgv, ...(isProgramFile ? [] : process.argv.slice(1, 2))];

/** The program starts anew. For the very end: it waits for this core's profile. */
export function relaunch(...args: string[]) {
  spawn(process.execPath, [...launchArguments(), ...args], {
    detached: true,
    stdio: 'ignore',
  }).unref();
}
