import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { once } from 'node:events';
import { chmodSync, mkdirSync, rmSync, statSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { t } from '../i18n';
import { type CoreEntry, enterCore, lastEntry } from './coreEntries';

/** The one core of a user and profile. */
export interface Instance {
  /** Hears the arguments of every further launch, at once of those that came before. */
  onLaunch(listener: (args: string[]) => void): void;
  /**
   * From now on a launch waits until this process has ended, then starts the program anew.
   * So does the launch being heard: a listener may answer it by ending the program.
   */
  end(): void;
  /** Aborted once such a launch waits. */
  awaited: AbortSignal;
}

const ANSWER_LIMIT_MS = 10_000;
const RETRY_MS = 10;
/** A file is perhaps being written to a slow network folder. */
const LONG_END_MS = 3000;
/** In bytes. With less on the disk, the browser starts but never answers. */
const ROOM_NEEDED = 1 << 17;
/** Of a stranger. */
const LONGEST_LINE = 200;
const LONGEST_ARGUMENTS = 8 << 20;

/**
 * Null when another core has this profile: it has then taken the arguments.
 *
 * Everyone on this computer sees under which name a core listens. So each has a new one, which stands in its profile:
 * nobody can take it before the core does, and whoever takes that of a core that has ended keeps no other from starting.
 */
export async function takeInstance(profile: string, args: readonly string[]): Promise<Instance | null> {
  const folder = openProfile(profile);
  for (;;) {
    const { number, pid, key: lastKey } = await lastEntry(folder);
    if (lastKey && isRunning(pid) && (await handOver(lastKey, args))) return null;

    const key = randomBytes(32);
    const server = await listen(addressOf(key));
    if (enter(folder, { number: number + 1, pid: process.pid, key })) {
      checkRoom(folder);
      return serveLaunches(server, key);
    }
    server.close();
  }
}

/** Closed to others, also if it was there before. */
function openProfile(folder: string) {
  try {
    mkdirSync(folder, { recursive: true, mode: 0o700 });
    const { mode, uid } = statSync(folder);
    if (uid === process.getuid?.() && mode & 0o077) chmodSync(folder, 0o700);
    return folder;
  } catch (cause) {
    throw notWritable(folder, cause);
  }
}

function enter(folder: string, entry: CoreEntry) {
  try {
    return enterCore(folder, entry);
  } catch (cause) {
    throw notWritable(folder, cause);
  }
}

/** Whether a process lives: also when another program of this user has got its number since. */
function isRunning(pid = 0) {
  try {
    return pid > 0 && process.kill(pid, 0);
  } catch (error) {
    // Another user's has only the number of the core that has ended. But Windows refuses a core run as administrator too.
    return process.platform === 'win32' && (error as NodeJS.ErrnoException).code !== 'ESRCH';
  }
}

export function addressOf(key: Buffer) {
  const name = `ostrel-${createHash('sha256').update(key).digest('hex').slice(0, 32)}`;
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;
}

/** Tried, because systems count their free room in many ways. */
function checkRoom(folder: string) {
  const trial = join(folder, 'place');
  try {
    writeFileSync(trial, Buffer.alloc(ROOM_NEEDED));
  } catch (cause) {
    throw notWritable(folder, cause);
  } finally {
    rmSync(trial, { force: true });
  }
}

const notWritable = (folder: string, cause: unknown) =>
  new Error(
    t(
      'Ostrel PDF ne peut pas écrire dans son dossier « {folder} » : le disque est plein, ou vous n’avez pas le droit d’y écrire.',
      { folder },
    ),
    { cause },
  );

const listen = (address: string) =>
  new Promise<Server>((resolve, reject) => {
    const server = createServer();
    server.once('error', reject);
    server.listen(address, () => resolve(server));
  });

function serveLaunches(server: Server, key: Buffer): Instance {
  const early: string[][] = [];
  let receive: (args: string[]) => void = args => early.push(args);
  let ending = false;
  const awaited = new AbortController();

  async function answer(socket: Socket) {
    const next = lineReader(socket);
    const question = await next();
    const challenge = randomBytes(32).toString('hex');
    socket.write(`${challenge} ${proof(key, 'core', question, challenge)}\n`);
    if (!same(await next(), proof(key, 'launch', challenge))) return socket.destroy();
    const args = await next(LONGEST_ARGUMENTS);
    if (!ending) receive(JSON.parse(args));
    // While the core ends, the line stays open: the launch knows by its closing that this process has gone.
    if (!ending) return socket.end('taken\n');
    awaited.abort(new Error('le logiciel est déjà rouvert'));
    return socket.write('ending\n');
  }
  server.on('connection', socket => {
    answer(socket).catch(() => socket.destroy());
  });

  return {
    onLaunch(listener) {
      receive = listener;
      for (const args of early.splice(0)) listener(args);
    },
    end() {
      ending = true;
    },
    awaited: awaited.signal,
  };
}

/** False when the core has ended without taking the arguments. */
async function handOver(key: Buffer, args: readonly string[]): Promise<boolean> {
  if (process.platform === 'win32') await passTheFront();
  for (let tries = 1; tries <= ANSWER_LIMIT_MS / RETRY_MS; tries++) {
    const answer = await askCore(key, args);
    if (answer === 'taken') return true;
    if (answer === 'gone') return false;
    if (answer === 'silent') break;
    // The other core is just ending, or too many launches ask at once.
    await pause(RETRY_MS);
  }
  throw new Error(t('Ostrel PDF est déjà ouvert, mais il ne répond pas. Fermez-le, puis relancez-le.'));
}

/** The window that takes the arguments would otherwise stay behind those of other programs, which hinders no start. */
const passTheFront = () =>
  import('../system/windows/foreground').then(({ letOthersToFront }) => letOthersToFront()).catch(() => {});

async function askCore(key: Buffer, args: readonly string[]) {
  const socket = connect(addressOf(key));
  const next = lineReader(socket);
  const answer = await Promise.race([
    tellArguments(socket, next, key, args),
    pause(ANSWER_LIMIT_MS, 'silent', { ref: false }),
  ]);
  if (answer === 'ending') {
    const late = setTimeout(
      () => console.error(t('Ostrel PDF est en train de se fermer. Il redémarre aussitôt après.')),
      LONG_END_MS,
    );
    await next();
    clearTimeout(late);
  }
  socket.destroy();
  return answer;
}

/** The key, which only this user can read, shows to each side that the other one is no stranger. */
async function tellArguments(socket: Socket, next: LineReader, key: Buffer, args: readonly string[]) {
  const failure = await once(socket, 'connect').then(
    () => undefined,
    ({ code }) => code,
  );
  if (failure) return ['ECONNREFUSED', 'ENOENT'].includes(failure) ? 'gone' : failure;
  const question = randomBytes(32).toString('hex');
  socket.write(`${question}\n`);
  const greeting = await next();
  if (!greeting) return greeting;
  const [challenge, shown] = halves(greeting);
  // Who has taken the name of a core that has ended is told nothing.
  if (!same(shown, proof(key, 'core', question, challenge))) return 'gone';
  socket.write(`${proof(key, 'launch', challenge)}\n${JSON.stringify(args)}\n`);
  return next();
}

/** Empty once the other side has gone, and when its line is longer than that. */
type LineReader = (longest?: number) => Promise<string>;

function lineReader(socket: Socket): LineReader {
  socket.on('error', () => {}); // The end of the lines tells it.
  const lines = readLines(socket);
  return async (longest = LONGEST_LINE) => (await lines.next(longest).catch(() => undefined))?.value ?? '';
}

async function* readLines(socket: Socket): AsyncGenerator<string, undefined, number> {
  let text = '';
  let longest = LONGEST_LINE;
  for await (const piece of socket.setEncoding('utf8')) {
    text += piece;
    for (let end = text.indexOf('\n'); end >= 0; end = text.indexOf('\n')) {
      const line = text.slice(0, end);
      text = text.slice(end + 1);
      longest = yield line;
    }
    if (text.length > longest) return;
  }
}

const proof = (key: Buffer, ...said: string[]) => createHmac('sha256', key).update(said.join(' ')).digest('hex');
const same = (shown: string, expected: string) =>
  Buffer.byteLength(shown) === expected.length && timingSafeEqual(Buffer.from(shown), Buffer.from(expected));

function halves(line: string): [string, string] {
  const space = line.indexOf(' ');
  return [line.slice(0, space), line.slice(space + 1)];
}
