import { execFile } from 'node:child_process';
import { promisify } from 'node:util';

/** In ms. */
const LIMIT = 20_000;

/** What a tool of Windows prints; nothing when it fails. */
export const windowsTool = (name: string, ...values: string[]) =>
  promisify(execFile)(`${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\${name}`, values, {
    windowsHide: true,
    timeout: LIMIT,
  }).then(
    ({ stdout }) => stdout,
    () => '',
  );
