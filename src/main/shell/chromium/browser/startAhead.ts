import { existsSync } from 'node:fs';
import { join } from 'node:path';
import { type Door, makeDoor, openPagePort, type PagePort } from '../pages/pagePort';
import { beginProfile } from './beginProfile';
import { type BrowserLaunch, browserArguments } from './browserArguments';
import { BrowserProcess } from './browserProcess';
import { findBrowser } from './findBrowser';
import { installedApp } from './installedApp';

export interface BrowserOptions {
  /** The program's profile folder. The browser's own profile is a folder in it. */
  profile: string;
  /** Such a profile with the app installed, for a first start. */
  newProfile?: string;
  /** Shows nothing on any screen. */
  headless?: boolean;
  /** Opens the browser's debugging port: `DevToolsActivePort` in its profile then names it. */
  debuggingPort?: boolean;
  /** False keeps the graphics card out of the drawing. */
  acceleration?: boolean;
  /** The browser starts only with the first page. */
  inBackground?: boolean;
}

export interface StartedAhead {
  port: PagePort;
  launch: BrowserLaunch;
  first: BegunBrowser | undefined;
}

/** A browser that has been started, and to which nobody speaks yet. */
export interface BegunBrowser {
  /** This run only installs the app, without a screen. */
  isUnseen: boolean;
  /** Where it opens a first page by itself. */
  door: Door | null;
  first: BrowserProcess;
  startAgain(): BrowserProcess;
}

const BROWSER_PROFILE = 'navigateur';

/** The browser's start takes longest of all: it begins before the rest of the program is loaded. */
export async function startAhead(options: BrowserOptions): Promise<StartedAhead> {
  const { headless = false, debuggingPort = false, acceleration = true } = options;
  const port = await openPagePort();
  const profile = join(options.profile, BROWSER_PROFILE);
  if (options.newProfile) beginProfile(profile, options.newProfile);
  const launch = { profile, headless, debuggingPort, acceleration, port: port.number };
  return { port, launch, first: options.inBackground ? undefined : beginBrowser(launch) };
}

export function beginBrowser(launch: BrowserLaunch): BegunBrowser {
  const path = findBrowser(process.env);
  const { profile, headless } = launch;
  // The first time, the browser starts unseen: icons in the menus of Windows would be seen there for a while.
  const isUnseen = process.platform === 'win32' && !headless && !existsSync(profile);
  const app = installedApp(profile);
  const door = app ? makeDoor() : null;
  const asked = isUnseen
    ? { ...launch, headless: true, debuggingPort: false }
    : { ...launch, firstPage: app && door ? { app, address: door.address } : undefined };
  const start = () => new BrowserProcess(path, { profile, homeless: asked.headless }, browserArguments(asked));
  return { isUnseen, door, first: start(), startAgain: start };
}
