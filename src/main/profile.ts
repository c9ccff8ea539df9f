import { existsSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';

const PRODUCT = 'Ostrel PDF';
/** The folder of versions that bore another name. Where it exists, it stays the profile. */
const LEGACY = 'Quorvin PDF';

let folder: string | undefined;

/** Where the core keeps everything of its user. Chosen at the first call, for the whole run. */
export const profileFolder = () => {
  folder ??= chooseProfile(process.env);
  return folder;
};

export function chooseProfile(env: NodeJS.ProcessEnv, exists = existsSync): string {
  if (env.OSTREL_PROFILE) return env.OSTREL_PROFILE;
  const legacy = join(applicationData(env), LEGACY);
  return exists(legacy) ? legacy : join(applicationData(env), PRODUCT);
}

/** The user's roaming application data on Windows, his configuration folder elsewhere. */
const applicationData = (env: NodeJS.ProcessEnv) => env.APPDATA || env.XDG_CONFIG_HOME || join(homedir(), '.config');
