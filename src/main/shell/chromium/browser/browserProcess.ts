import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import type { Readable, Writable } from 'node:stream';
import { setTimeout as delay } from 'node:timers/promises';
import { t } from '../../../i18n';
import { note } from '../../../journal/journal';
import { jsonFile } from '../../../jsonFile';
import { giveWay } from '../../../tools/giveWay';
import { Connection } from '../protocol/protocol';
import { withoutScript } from './withoutScript';

/** In ms. The browser writes the pages' storage late, so it gets time to end in order. */
const LONGEST_END = 5000;
const KEPT_LINES = 12;
/** A home in which nothing can be made. */
const NO_HOME = '/dev/null';
/** In ms. The browser of a core that has just died holds the profile for a moment. */
const PROFILE_WAIT = 100;
const PROFILE_TRIES = 50;
/** With this the browser ends when one of another computer has the profile, which then lies on a server. */
const USED_ELSEWHERE = 21;

/**
 * Or the browser would offer to keep the passwords of protected documents, the addresses and cards that are typed into
 * their forms, and to translate the program. Its speller would underline what ours does too, and fetch its word lists
 * from its maker. Its history would name the documents of months.
 */
const PREFERENCES = {
  browser: { enable_spellchecking: false },
  autofill: { profile_enabled: false, credit_card_enabled: false },
  credentials_enable_service: false,
  profile: { password_manager_enabled: false },
  translate: { enabled: false },
  history: { saving_disabled: true },
};

export const forbiddenByPolicy = () =>
  t(
    'Une stratégie de l’entreprise interdit à Ostrel PDF de piloter le navigateur (RemoteDebuggingAllowed ou DeveloperToolsAvailability). Adressez-vous à votre administrateur.',
  );

/** What the browser writes when it ends at once, and what the user is told. */
const KNOWN_REASONS: [written: RegExp, told: () => string][] = [
  [/disallowed by the system admin/, forbiddenByPolicy],
  [
    /Missing X server|platform failed to initialize/,
    () => t('Aucun écran n’est disponible : Ostrel PDF ne peut pas ouvrir de fenêtre.'),
  ],
];

interface Launch {
  /** The browser's own profile. */
  profile: string;
  /** The browser leaves nothing in the home of the user, and finds neither his fonts nor his colours. */
  homeless?: boolean;
  /** What it does is less urgent than what the user does. */
  givesWay?: boolean;
}

export const startBrowser = (path: string, launch: Launch, args: string[]) =>
  untilItAnswers(() => new BrowserProcess(path, launch, args));

/** Starts it again where its profile is still held. */
export async function untilItAnswers(start: () => BrowserProcess, first = start()): Promise<BrowserProcess> {
  for (let tries = 1; ; tries++) {
    const browser = tries === 1 ? first : start();
    try {
      await browser.connection.browser.send('Target.setDiscoverTargets', { discover: true });
      return browser;
    } catch {
      const lines = await browser.lastLines();
      const reason = KNOWN_REASONS.find(([written]) => written.test(lines))?.[1]();
      if (!reason && browser.hasHandedOver && tries < PROFILE_TRIES) await delay(PROFILE_WAIT);
      else throw new Error(reason ?? couldNotStart(browser), { cause: new Error(lines) });
    }
  }
}

function preparePreferences(profile: string) {
  const file = jsonFile(join(profile, 'Default', 'Preferences'));
  const stored = file.read() as StoredPreferences | undefined;
  if (!stored) return file.write(PREFERENCES);
  const { browser, partition, history } = stored;
  const isAsWanted = browser?.enable_spellchecking === false && history?.saving_disabled;
  if (isAsWanted && !partition?.per_host_zoom_levels) return;
  // No page can be zoomed by the browser any more: one that once was would stay so for good.
  delete partition?.per_host_zoom_levels;
  file.write({ ...stored, browser: { ...browser, ...PREFERENCES.browser }, history: PREFERENCES.history });
}

/**
 * Where the browser notes what its pages are called and what stands in their fields, to bring them back some day:
 * comments and answers in forms, of documents that may be protected. It never has to.
 */
function forgetSessions(profile: string) {
  const folder = join(profile, 'Default');
  try {
    for (const name of readdirSync(folder))
      if (name.startsWith('Sessions')) rmSync(join(folder, name), { recursive: true, force: true });
  } catch {
    // A new profile, or one that another browser still has: the next start or end comes by here again.
  }
}

interface StoredPreferences {
  browser?: { enable_spellchecking?: boolean };
  history?: { saving_disabled?: boolean };
  partition?: { per_host_zoom_levels?: object };
}

const couldNotStart = ({ path, isUsedElsewhere }: BrowserProcess) =>
  isUsedElsewhere
    ? t(
        'Ostrel PDF est sans doute déjà ouvert sur un autre ordinateur, avec le même profil : fermez-le là-bas, puis relancez-le ici.',
      )
    : t('Le navigateur « {path} » n’a pas pu démarrer.', { path });

/** By these an app that is installed gets into the menus of a Linux desktop. They take seconds. */
const MENU_TOOLS = ['xdg-desktop-menu', 'xdg-icon-resource', 'update-desktop-database'];

function browserEnvironment({ profile, homeless }: Launch): NodeJS.ProcessEnv {
  const env: NodeJS.ProcessEnv = { ...process.env, BREAKPAD_DUMP_LOCATION: dumpFolderOf(profile) };
  if (process.platform !== 'linux') return env;
  const noTools = join(profile, 'no menus');
  mkdirSync(noTools, { recursive: true });
  for (const tool of MENU_TOOLS) if (!existsSync(join(noTools, tool))) symlinkSync('/bin/true', join(noTools, tool));
  env.PATH = [noTools, env.PATH].join(delimiter);
  // An icon on the desktop the browser makes by itself.
  return homeless ? { ...env, HOME: NO_HOME, XDG_CONFIG_HOME: undefined, XDG_DATA_HOME: undefined } : env;
}

/** Its pipes close when the core dies, and the browser then ends by itself, in order. */
export class BrowserProcess {
  readonly connection: Connection;
  readonly profile: string;
  readonly #child: ChildProcess;
  readonly #ended: Promise<void>;
  #lines: string[] = [];

  constructor(
    readonly path: string,
    launch: Launch,
    args: string[],
  ) {
    this.profile = launch.profile;
    preparePreferences(this.profile);
    // After a crash they are still there.
    forgetSessions(this.profile);
    const { program, flags, env } = withoutScript(path);
    this.#child = spawn(program, [...flags, ...args], {
      stdio: ['ignore', 'pipe', 'pipe', 'pipe', 'pipe'],
      env: { ...browserEnvironment(launch), ...env },
    });
    if (launch.givesWay && this.#child.pid) giveWay(this.#child.pid);
    this.#ended = new Promise(resolve => {
      this.#child.once('exit', () => resolve());
      this.#child.once('error', ({ message }) => {
        this.#keep(message);
        resolve();
      });
    });
    const [, output, errors, commands, answers] = this.#child.stdio;
    for (const stream of [output, errors]) (stream as Readable | null)?.on('data', text => this.#keep(String(text)));
    this.connection = new Connection(commands as Writable, answers as Readable, ({ message }) =>
      note('AVERT', 'navigateur', message),
    );
  }

  get id() {
    return this.#child.pid;
  }

  /**
   * The browser has ended as if all were done: another one has the profile. It says so too, but in the user's language.
   */
  get hasHandedOver() {
    return this.#child.exitCode === 0;
  }

  get isUsedElsewhere() {
    return this.#child.exitCode === USED_ELSEWHERE;
  }

  /** What it wrote before it ended. */
  async lastLines() {
    await this.#ended;
    // The last lines may still be in the pipe.
    await delay(50);
    return this.#lines.join('\n');
  }

  async stop() {
    this.connection.browser.tell('Browser.close');
    const late = setTimeout(() => this.#child.kill('SIGKILL'), LONGEST_END);
    await this.#ended;
    clearTimeout(late);
    forgetSessions(this.profile);
  }

  #keep(text: string) {
    // A desktop without a message bus fills the lines with complaints.
    const lines = text.split('\n').filter(line => line.trim() && !line.includes('dbus'));
    this.#lines = [...this.#lines, ...lines].slice(-KEPT_LINES);
  }
}

export const dumpFolderOf = (browserProfile: string) => join(browserProfile, 'Crash Reports');
