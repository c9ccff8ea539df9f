import { join } from 'node:path';
import type { TitleColors } from '../bridge/window';
import { isRecord } from '../shared/json';
import { jsonFile } from './jsonFile';

/** Settings of the workstation that are needed before any page exists. */
export interface StartupPrefs {
  /** Of the theme last chosen. */
  couleurs?: TitleColors;
}
export type StartupPrefsFile = ReturnType<typeof startupPrefsFile>;

export function startupPrefsFile(folder: string) {
  const file = jsonFile(join(folder, 'demarrage.json'));
  return {
    path: file.path,
    read: () => parseStartupPrefs(file.read()),
    update: (patch: StartupPrefs) => file.write({ ...record(file.read()), ...patch }),
  };
}

export function parseStartupPrefs(raw: unknown): StartupPrefs {
  const couleurs = parseColors(record(raw).couleurs);
  return couleurs ? { couleurs } : {};
}

/** Both or none. */
export function parseColors(raw: unknown): TitleColors | null {
  const { background, text } = record(raw);
  return validColor(background) && validColor(text) ? { background, text } : null;
}

/** #rgb, #rgba, #rrggbb or #rrggbbaa: every window can take these. */
export const validColor = (value: unknown): value is string =>
  typeof value === 'string' && /^#([\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(value);

const record = (value: unknown): Record<string, unknown> => (isRecord(value) ? { ...value } : {});
