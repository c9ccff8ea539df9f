import { join } from 'node:path';
import type { TitleColors } from '../bridge/window';
import { compact } from '../shared/compact';
import { isRecord } from '../shared/json';
import { validColor } from '../shared/validColor';
import { jsonFile } from './jsonFile';

/** Settings of the workstation that are needed before any page exists. */
export interface StartupPrefs {
  /** False: no splash. */
  ecran?: boolean;
  /** False: the user wants no hardware acceleration. */
  acceleration?: boolean;
  /** The program has switched it off on that date, after so many crashes of the graphics card. */
  accelerationCoupee?: { le: string; plantages: number };
  /** Of the theme last chosen. */
  couleurs?: TitleColors;
}

export interface StartupPrefsFile {
  path: string;
  read(): StartupPrefs;
  /** A field that is undefined goes. */
  update(patch: StartupPrefs): void;
}

export function startupPrefsFile(folder: string): StartupPrefsFile {
  const file = jsonFile(join(folder, 'demarrage.json'));
  return {
    path: file.path,
    read: () => parseStartupPrefs(file.read()),
    update: patch => file.write(parseStartupPrefs({ ...record(file.read()), ...patch })),
  };
}

export function parseStartupPrefs(raw: unknown): StartupPrefs {
  const { ecran, acceleration, accelerationCoupee, couleurs } = record(raw);
  const { le, plantages } = record(accelerationCoupee);
  return compact({
    ecran: typeof ecran === 'boolean' ? ecran : undefined,
    acceleration: typeof acceleration === 'boolean' ? acceleration : undefined,
    accelerationCoupee: typeof le === 'string' && typeof plantages === 'number' ? { le, plantages } : undefined,
    couleurs: parseColors(couleurs) ?? undefined,
  });
}

/** The title bar's two colours, or none. */
export function parseColors(raw: unknown): TitleColors | null {
  const { background, text } = record(raw);
  return validColor(background) && validColor(text) ? { background, text } : null;
}

const record = (value: unknown): Record<string, unknown> => (isRecord(value) ? { ...value } : {});
