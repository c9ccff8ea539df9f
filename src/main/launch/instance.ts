import { createHash, createHmac, randomBytes, timingSafeEqual } from 'node:crypto';
import { mkdirSync, readFileSync, realpathSync, rmSync, writeFileSync } from 'node:fs';
import { connect, createServer, type Server, type Socket } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { t } from '../i18n';

/** The one core of a user and profile. */
export interface Instance {
  /** Hears the arguments of every further launch, at once of those that came before. */
  onLaunch(listener: (args: string[]) => void): void;
  /**
   * From now on a launch waits until this process has ended, then starts the program anew.
   * So does the launch being heard: a listener may answer it by ending the program.
   */
  end(): void;
}

const ANSWER_LIMIT_MS = 10_000;
/** A file is perhaps being written to a slow network folder. */
const LONG_END_MS = 3000;
/** In bytes. With less on the disk, the browser starts but never answers. */
const ROOM_NEEDED = 1 << 17;
/** Of a stranger. */
const LONGEST_LINE = 200;
const LONGEST_ARGUMENTS = 8 << 20;

/**
 * Null when another core has this profile: it has then taken the arguments.
 * The core listens under a name that ends with its process, so a crash leaves nothing behind.
 */
export async function takeInstance(profile: string, args: readonly string[]): Promise<Instance | null> {
  const { folder, key } = await openProfile(profile).catch(cause => {
    throw notWritable(profile, cause);
  });
  const name = `ostrel-${createHash('sha256').update(folder).digest('hex').slice(0, 32)}`;
  const address = process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : `\0${name}`;

  for (;;) {
    const server = await listen(address);
    if (server) {
      checkRoom(folder);
      return serveLaunches(server, key);
    }
    if (process.platform === 'win32') await passTheFront();
    if (await handOver(address, key, args)) return null;
    await pause(10);
  }
}

/** The window that takes the arguments would otherwise stay behind those of other programs, which hinders no start. */
const passTheFront = () =>
  import('../system/windows/foreground').then(({ letOthersToFront }) => letOthersToFront()).catch(() => {});

async function openProfile(profile: string) {
  mkdirSync(profile, { recursive: true, mode: 0o700 });
  const folder = realpathSync.native(profile);
  return { folder, key: await profileKey(folder) };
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

/** Only this user can read the key. It shows to each side that the other one is no stranger using the name. */
async function profileKey(folder: string) {
  const file = join(folder, 'instance.key');
  for (let tries = 1; ; tries++) {
    try {
      writeFileSync(file, randomBytes(32), { flag: 'wx', mode: 0o600 });
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EEXIST') throw error;
    }
    const key = readFileSync(file);
    if (key.length === 32) return key;
    // Another launch is writing it. A full disk may also have cut it short for good.
    if (tries % 50 === 0) rmSync(file, { force: true });
    await pause(10);
  }
}

const listen = (address: string) =>
  new Promise<Server | null>((resolve, reject) => {
    const server = createServer();
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? resolve(null) : reject(error),
    );
    server.listen(address, () => resolve(server));
  });

function serveLaunches(server: Server, key: Buffer): Instance {
  const early: string[][] = [];
  let receive: (args: string[]) => void = args => early.push(args);
  let ending = false;

  async function answer(socket: Socket) {
    const next = lineReader(socket);
    const question = await next();
    const challenge = randomBytes(32).toString('hex');
    socket.write(`${challenge} ${proof(key, 'core', question, challenge)}\n`);
    if (!same(await next(), proof(key, 'launch', challenge))) return socket.destroy();
    const args = await next(LONGEST_ARGUMENTS);
    if (!ending) receive(JSON.parse(args));
    // Not closed here: the launch knows by the closing that this process has ended.
    if (ending) return socket.write('ending\n');
    return socket.end('taken\n');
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
  };
}

/** False when the core has ended without taking the arguments. */
async function handOver(address: string, key: Buffer, args: readonly string[]): Promise<boolean> {
  const socket = connect(address);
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
  if (answer === 'silent' || answer === 'stranger') {
    throw new Error(t('Ostrel PDF est déjà ouvert, mais il ne répond pas. Fermez-le, puis relancez-le.'));
  }
  return answer === 'taken';
}

async function tellArguments(socket: Socket, next: LineReader, key: Buffer, args: readonly string[]) {
  const question = randomBytes(32).toString('hex');
  socket.write(`${question}\n`);
  const greeting = await next();
  if (!greeting) return 'gone';
  const [challenge, shown] = halves(greeting);
  if (!same(shown, proof(key, 'core', question, challenge))) return 'stranger';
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
