import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { type Event, Signal } from '../../shared/signal';
import { readValues, writeValues } from './busValues';

/** The bus by which the programs of a Linux desktop speak with each other. */
export interface SessionBus {
  /** Calls a method by its full name and settles with what it answers. */
  call(target: BusObject, method: string, signature?: string, values?: readonly unknown[]): Promise<unknown[]>;
  /** From now on `onSignal` tells what this object announces. */
  listen(target: BusObject): Promise<void>;
  readonly onSignal: Event<[signal: BusSignal]>;
  close(): void;
}
/** A service and the path of one of its objects. */
export type BusObject = readonly [service: string, path: string];
export interface BusSignal {
  path: string;
  /** Its full name. */
  name: string;
  values: unknown[];
}

/** A service may have to be started first. */
const ANSWER_LIMIT_MS = 10_000;
/** The bus itself. */
export const BUS: BusObject = ['org.freedesktop.DBus', '/org/freedesktop/DBus'];

const HEADER = 'yyyyuua(yv)';
/** Up to the fields, whose length in bytes comes last. */
const FIXED_LENGTH = 16;
const LITTLE_ENDIAN = 'l'.charCodeAt(0);
const VERSION = 1;
const Kind = { Call: 1, Answer: 2, Failure: 3, Signal: 4 };
const Field = { Path: 1, Interface: 2, Member: 3, Error: 4, AnswerTo: 5, Service: 6, Signature: 8 };

/** Fails at once where there is no bus. */
export async function connectSessionBus(): Promise<SessionBus> {
  const socket = connect(socketPath(process.env));
  try {
    const user = Buffer.from(String(process.getuid?.())).toString('hex');
    socket.write(`\0AUTH EXTERNAL ${user}\r\n`);
    const [welcome] = await once(socket, 'data', { signal: AbortSignal.timeout(ANSWER_LIMIT_MS) });
    if (!String(welcome).startsWith('OK ')) throw new Error('The session bus refuses this user.');
    socket.write('BEGIN\r\n');
    const bus = new Connection(socket);
    await bus.call(BUS, 'org.freedesktop.DBus.Hello');
    return bus;
  } catch (error) {
    socket.destroy();
    throw error;
  }
}

function socketPath({ DBUS_SESSION_BUS_ADDRESS: addresses, XDG_RUNTIME_DIR: folder }: NodeJS.ProcessEnv) {
  const [, kind, value] = /(?:^|;)unix:(?:[^;]*,)?(path|abstract)=([^,;]+)/.exec(addresses ?? '') ?? [];
  if (value) return (kind === 'abstract' ? '\0' : '') + decodeURIComponent(value);
  if (folder && !addresses) return `${folder}/bus`;
  throw new Error('There is no session bus.');
}

class Connection implements SessionBus {
  #calls = 0;
  #received: Buffer = Buffer.alloc(0);
  /** By the number of their call. */
  readonly #answers = new Map<unknown, (values: unknown[] | Error) => void>();
  readonly #signal = new Signal<[signal: BusSignal]>();
  readonly onSignal = this.#signal.on;

  constructor(readonly socket: Socket) {
    socket.on('data', piece => this.#receive(piece));
    socket.on('error', () => {}); // Its end follows.
    socket.on('close', () => {
      for (const answer of this.#answers.values()) answer(new Error('The session bus has gone.'));
    });
  }

  call([service, path]: BusObject, method: string, signature = '', values: readonly unknown[] = []) {
    return new Promise<unknown[]>((resolve, reject) => {
      const number = ++this.#calls;
      const settle = (answer: unknown[] | Error) => {
        clearTimeout(late);
        this.#answers.delete(number);
        if (answer instanceof Error) reject(answer);
        else resolve(answer);
      };
      const late = setTimeout(() => settle(new Error(`${method}: no answer`)), ANSWER_LIMIT_MS);
      this.#answers.set(number, settle);

      const dot = method.lastIndexOf('.');
      const fields = [
        [Field.Path, ['o', path]],
        [Field.Interface, ['s', method.slice(0, dot)]],
        [Field.Member, ['s', method.slice(dot + 1)]],
        [Field.Service, ['s', service]],
        [Field.Signature, ['g', signature]],
      ];
      const body = writeValues(signature, values);
      const header = writeValues(HEADER, [LITTLE_ENDIAN, Kind.Call, 0, VERSION, body.length, number, fields]);
      this.socket.write(Buffer.concat([header, Buffer.alloc(toEight(header.length) - header.length), body]));
    });
  }

  async listen([service, path]: BusObject) {
    await this.call(BUS, 'org.freedesktop.DBus.AddMatch', 's', [`type='signal',sender='${service}',path='${path}'`]);
  }

  close() {
    this.socket.destroy();
  }

  #receive(piece: Buffer) {
    this.#received = Buffer.concat([this.#received, piece]);
    while (this.#received.length >= FIXED_LENGTH) {
      const bodyAt = toEight(FIXED_LENGTH + this.#received.readUInt32LE(12));
      const end = bodyAt + this.#received.readUInt32LE(4);
      if (this.#received.length < end) return;
      const message = this.#received.subarray(0, end);
      this.#received = this.#received.subarray(end);
      try {
        this.#take(message, message.subarray(bodyAt));
      } catch {
        // Of a type that nothing here asks for. Whoever waits for it is told that no answer came.
      }
    }
  }

  #take(message: Buffer, body: Buffer) {
    const [, kind, , , , , list] = readValues(HEADER, message);
    const fields = new Map((list as [number, [string, unknown]][]).map(([field, [, value]]) => [field, value]));
    const field = (name: number) => String(fields.get(name) ?? '');
    const answer = this.#answers.get(fields.get(Field.AnswerTo));
    // The message of a failure may repeat what was sent: its name tells enough.
    if (kind === Kind.Failure) return answer?.(new Error(field(Field.Error)));
    const values = readValues(field(Field.Signature), body);
    if (kind === Kind.Answer) answer?.(values);
    if (kind !== Kind.Signal) return;
    this.#signal.emit({ path: field(Field.Path), name: `${field(Field.Interface)}.${field(Field.Member)}`, values });
  }
}

const toEight = (length: number) => Math.ceil(length / 8) * 8;
