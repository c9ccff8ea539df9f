// « Ostrel PDF.exe » is Node.js with a script inside, which starts the core: see scripts/package/programFile.mjs.
import { dirname, join } from 'node:path';
import { getAsset, isSea } from 'node:sea';
import { VERSION } from '../shared/version';

/** Whether this is the installed program's own file. It runs no script but ours. */
export const isProgramFile = isSea();

/** All that an update replaces. Run from its sources, the program can be changed by its user. */
export const programFolder = isProgramFile ? dirname(process.execPath) : join(import.meta.dirname, '../..');

/** As the program's file has it: an update replaces that last. */
export const installedVersion = isProgramFile ? getAsset('version', 'utf8') : VERSION;

const givenByMaker: Record<string, string> = isProgramFile ? JSON.parse(getAsset('settings', 'utf8')) : {};

/**
 * What an administrator has set comes before what the maker has put into the program's file. That never gets into the
 * environment: an update that this program starts would take its settings for those of an administrator.
 */
export const settings = (): NodeJS.ProcessEnv => ({ ...givenByMaker, ...process.env });
