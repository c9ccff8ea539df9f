import { win32 } from 'node:path';
import { HOST } from '../pages/pagePort';

export interface BrowserLaunch {
  /** The browser's own profile. */
  profile: string;
  headless: boolean;
  /** Whether the graphics card may draw the pages. */
  acceleration: boolean;
  /** Opens the debugging port, by which a browser-test library joins. */
  debuggingPort: boolean;
  /** The loopback port of the program's pages. The browser reaches nothing else. */
  port: number;
  /** Opened as a window of the installed app while the browser starts. Without it, the browser waits to be asked. */
  firstPage?: { app: string; address: string } | undefined;
}

/** A task bar of 40 px, as on most workstations. */
const HEADLESS_SCREEN = '{1920x1080 workAreaBottom=40}';

/** Every name leads nowhere, and so do addresses in numbers. */
export const NO_NAMES = 'MAP * ~NOTFOUND';

/**
 * For the script engine of the pages: it guesses by where objects are made which of them live long. Letters and operations
 * of the first pages of a document mislead it, and reading the others would take twice the time.
 */
export const SCRIPT_FLAGS = ['--no-allocation-site-pretenuring'];

/**
 * A page that has come to rest gives back within seconds what a search or a scroll has left, not after a quarter of a
 * minute, and at once what its ended workers had. By the first one the engine's worker does so too; the last two are not
 * known to every browser, which then passes over them.
 */
const TIDY_FLAGS = [
  '--expose-gc',
  '--gc-memory-reducer-start-delay-ms=2000',
  '--memory-reducer-delay-ms=2000',
  '--memory-pool-timeout=1',
];

/** Pages reach nothing but this program, so the network needs no process of its own: the first page would wait for it. */
const FEATURES =
  'DesktopPWAsWindowControlsOverlayWithNoToggle,DesktopPWAsAdditionalWindowingControls,NetworkServiceInProcess2';

/** In bytes. A version has 40 MB at most; those of former ones go. */
const KEPT_SCRIPTS = 80e6;

/**
 * Where the browser keeps scripts: in its profile, as the first one comes with them. In an office that profile may follow
 * its user from computer to computer, which scripts need not.
 */
export const scriptsFolder = (profile: string, { APPDATA, LOCALAPPDATA }: NodeJS.ProcessEnv = process.env) =>
  APPDATA && LOCALAPPDATA && profile.startsWith(APPDATA)
    ? win32.join(LOCALAPPDATA, profile.slice(APPDATA.length))
    : profile;

/** By the last one scripts would be compiled anew as they arrive, though the browser keeps them compiled. */
const NO_FEATURES = 'Translate,MediaRouter,BackgroundResourceFetch';

/** Without a window from the start. */
export const UNSEEN = '--no-startup-window';

/** Of every browser that the core drives. */
export const drivenBrowser = (profile: string, isRoot = process.getuid?.() === 0) => [
  '--remote-debugging-pipe',
  `--user-data-dir=${profile}`,
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-default-apps',
  '--disable-extensions',
  '--disable-quic',
  '--disable-sync',
  '--password-store=basic',
  // Calls between browsers know neither resolver rules nor proxies: a page could send them anything.
  '--webrtc-ip-handling-policy=disable_non_proxied_udp',
  // The shell itself watches for pages that hang.
  '--disable-hang-monitor',
  ...(isRoot ? ['--no-sandbox'] : []),
  // Edge would sometimes start itself anew, and so would a browser started by an administrator: without the pipes.
  ...(process.platform === 'win32' ? ['--edge-skip-compat-layer-relaunch', '--do-not-de-elevate'] : []),
];

export function browserArguments(launch: BrowserLaunch) {
  return [
    ...drivenBrowser(launch.profile),
    ...firstWindow(launch),
    `--host-resolver-rules=MAP ${HOST}:80 127.0.0.1:${launch.port}, ${NO_NAMES}`,
    '--class=Ostrel PDF',
    '--hide-crash-restore-bubble',
    '--disable-print-preview',
    // On a nearly full disk the browser makes room, and what pages keep would go: the user's own stamps among it.
    '--unlimited-storage',
    // The browser's own animations, not those of pages: each new window would name their address for four seconds.
    '--animation-duration-scale=0',
    `--js-flags=${[...SCRIPT_FLAGS, ...TIDY_FLAGS].join(' ')}`,
    // Hidden tabs go on at full speed.
    '--disable-renderer-backgrounding',
    '--disable-background-timer-throttling',
    '--disable-backgrounding-occluded-windows',
    `--disk-cache-dir=${scriptsFolder(launch.profile)}`,
    `--disk-cache-size=${KEPT_SCRIPTS}`,
    // The last list of features replaces any before it.
    `--disable-features=${NO_FEATURES}`,
    `--enable-features=${FEATURES}`,
    ...(launch.headless ? ['--headless=new', `--screen-info=${HEADLESS_SCREEN}`] : []),
    // On Linux, windows can be hidden and titled on X11 only; every Wayland desktop has it too.
    ...(!launch.headless && process.platform === 'linux' && process.env.DISPLAY ? ['--ozone-platform=x11'] : []),
    ...(launch.acceleration ? [] : ['--disable-gpu']),
    ...(launch.debuggingPort ? ['--remote-debugging-port=0'] : []),
  ];
}

/** The last flag keeps a warning about the others out of that window, which would have a title bar by it. */
const firstWindow = ({ firstPage }: BrowserLaunch) =>
  firstPage
    ? [`--app-id=${firstPage.app}`, `--app-launch-url-for-shortcuts-menu-item=${firstPage.address}`, '--test-type']
    : [UNSEEN];
