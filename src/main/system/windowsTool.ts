import { programOutput } from './programOutput';

/** What a tool of Windows prints; nothing when it fails. */
export const windowsTool = (name: string, ...values: string[]) =>
  programOutput(`${process.env.SystemRoot ?? 'C:\\Windows'}\\System32\\${name}`, values).catch(() => '');
