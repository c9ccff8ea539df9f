import { basename, join, parse, sep } from 'node:path';
import { fileName } from '../../shared/fileName';
import { isWindowsName } from '../../shared/isWindowsName';
import { plainName } from '../../shared/plainName';
import { t } from '../i18n';

/** In bytes. A number may follow. */
const LONGEST_NAME = 240;

/** Disks take 255 bytes, and those of Windows as many letters. */
export const isTooLong = (name: string) => (process.platform === 'win32' ? name.length : Buffer.byteLength(name)) > 255;

/** Where a produced file goes: always inside the folder. Its name may bring subfolders. */
export const targetIn = (folder: string, name: string) => join(folder, safeRelativePath(name) || t('Document'));

/** The name as a path that every system takes; empty when nothing is left. */
export const safeRelativePath = (name: string) =>
  name
    .split(/[\\/]/)
    .map(safeName)
    .filter(part => part)
    .join(sep);

/** The name alone, changed only where this system would not take it: it may be meant to replace a file. */
export function nameAlone(name: string): string {
  const last = basename(name);
  const isKnown = process.platform !== 'win32' || isWindowsName(last);
  const isTaken = isKnown && !isTooLong(last) && !['', '.', '..'].includes(last);
  return isTaken ? last : basename(targetIn('', last));
}

/** Of a copy that another program opens: as the document names it, without signs that some systems refuse. */
export const copyName = (name: string) => nameAlone(fileName(name).replace(/[<>:/\\|?*"]/g, '_'));

function safeName(part: string): string {
  const possible = plainName(part.replace(/[<>:"|?*]/g, ' '));
  const name = shortened(possible.trim()).replace(/[. ]+$/, '');
  // What Windows still refuses is the name of a device, such as "nul.pdf".
  return isWindowsName(name) ? name : `_${name}`;
}

/** Titles of bookmarks become names, and some are whole sentences. */
export function shortened(name: string): string {
  const bytes = Buffer.from(name);
  if (bytes.length <= LONGEST_NAME) return name;
  const { ext } = parse(name);
  const extension = ext.length <= 10 ? ext : '';
  const kept = bytes.subarray(0, LONGEST_NAME - Buffer.byteLength(extension));
  // As a stream, it leaves out a letter cut in two.
  return new TextDecoder().decode(kept, { stream: true }) + extension;
}
