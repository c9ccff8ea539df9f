import { once } from 'node:events';
import { connect, type Socket } from 'node:net';
import { type Event, Signal } from '../../shared/signal';
import { readValues, writeValues } from './busValues';

/** The bus by which the programs of a Linux desktop speak with each other. */
export interface SessionBus {
  /** Calls a method by its full name and settles with what it answers. */
  call(target: BusObject, method: string, signature?: string, values?: readonly unknown[]): Promise<unknown[]>;
  /** From now on `onSignal` tells what this object announces; `only` names more conditions, as a match rule does. */
  listen(target: BusObject, only?: string): Promise<void>;
  readonly onSignal: Event<[signal: BusSignal]>;
  /** Answers what others ask of this program. Where `answer` throws, they are told that there is nothing. */
  serve(answer: (call: BusCall) => BusAnswer): void;
  /** Tells whoever listens to this program's object. */
  announce(path: string, name: string, signature?: string, values?: readonly unknown[]): void;
  /** Told also after `close`. */
  readonly onClosed: Event;
  close(): void;
}
/** A service and the path of one of its objects. */
export type BusObject = readonly [service: string, path: string];
export interface BusSignal {
  path: string;
  /** The sender's full name. */
  name: string;
  values: unknown[];
}
export interface BusCall extends BusSignal {
  signature: string;
  /** The connection of the one who asks. */
  sender: string;
}
export type BusAnswer = readonly [signature: string, values: readonly unknown[]];

/** A service may have to be started first. */
const ANSWER_LIMIT_MS = 10_000;
/** The bus itself. */
export const BUS: BusObject = ['org.freedesktop.DBus', '/org/freedesktop/DBus'];

/** In bytes. What is longer can only be a mistake, and reading it would hold up the core. */
const LONGEST_MESSAGE = 1 << 20;

const HEADER = 'yyyyuua(yv)';
/** Up to the fields, whose length in bytes comes last. */
const FIXED_LENGTH = 16;
const LITTLE_ENDIAN = 'l'.charCodeAt(0);
const VERSION = 1;
const Kind = { Call: 1, Answer: 2, Failure: 3, Signal: 4 };
const Field = { Path: 1, Interface: 2, Member: 3, Error: 4, AnswerTo: 5, Service: 6, Sender: 7, Signature: 8 };
const NO_ANSWER_WANTED = 1;
const UNKNOWN = 'org.freedesktop.DBus.Error.UnknownMethod';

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
  #sent = 0;
  #pieces: Buffer[] = [];
  #received = 0;
  /** How many bytes have to be there before it is worth looking at them. */
  #awaited = FIXED_LENGTH;
  /** By the number of their call. */
  readonly #answers = new Map<unknown, (values: unknown[] | Error) => void>();
  #serve: (call: BusCall) => BusAnswer = () => {
    throw new Error('Nothing is offered here.');
  };
  readonly #signal = new Signal<[signal: BusSignal]>();
  readonly #closed = new Signal();
  readonly onSignal = this.#signal.on;
  readonly onClosed = this.#closed.on;

  constructor(readonly socket: Socket) {
    socket.on('data', piece => this.#receive(piece));
    socket.on('error', () => {}); // Its end follows.
    socket.on('close', () => {
      for (const answer of this.#answers.values()) answer(new Error('The session bus has gone.'));
      this.#closed.emit();
    });
  }

  call([service, path]: BusObject, method: string, signature = '', values: readonly unknown[] = []) {
    return new Promise<unknown[]>((resolve, reject) => {
      const fields = [...place(path, method), [Field.Service, ['s', service]]];
      const number = this.#send(Kind.Call, fields, signature, values);
      const settle = (answer: unknown[] | Error) => {
        clearTimeout(late);
        this.#answers.delete(number);
        if (answer instanceof Error) reject(answer);
        else resolve(answer);
      };
      const late = setTimeout(() => settle(new Error(`${method}: no answer`)), ANSWER_LIMIT_MS);
      this.#answers.set(number, settle);
    });
  }

  async listen([service, path]: BusObject, only = '') {
    const rule = `type='signal',sender='${service}',path='${path}'${only && `,${only}`}`;
    await this.call(BUS, 'org.freedesktop.DBus.AddMatch', 's', [rule]);
  }

  serve(answer: (call: BusCall) => BusAnswer) {
    this.#serve = answer;
  }

  announce(path: string, name: string, signature = '', values: readonly unknown[] = []) {
    this.#send(Kind.Signal, place(path, name), signature, values);
  }

  close() {
    this.socket.destroy();
  }

  #send(kind: number, fields: unknown[], signature: string, values: readonly unknown[]) {
    const number = ++this.#sent;
    const body = writeValues(signature, values);
    const allFields = [...fields, [Field.Signature, ['g', signature]]];
    const header = writeValues(HEADER, [LITTLE_ENDIAN, kind, 0, VERSION, body.length, number, allFields]);
    this.socket.write(Buffer.concat([header, Buffer.alloc(toEight(header.length) - header.length), body]));
    return number;
  }

  #receive(piece: Buffer) {
    this.#pieces.push(piece);
    this.#received += piece.length;
    if (this.#received < this.#awaited) return;

    let rest: Buffer = Buffer.concat(this.#pieces);
    this.#awaited = FIXED_LENGTH;
    while (rest.length >= FIXED_LENGTH) {
      // Each sender writes numbers in the order that he likes.
      const isReadable = rest[0] === LITTLE_ENDIAN;
      const numberAt = (at: number) => (isReadable ? rest.readUInt32LE(at) : rest.readUInt32BE(at));
      const bodyAt = toEight(FIXED_LENGTH + numberAt(12));
      const end = bodyAt + numberAt(4);
      if (rest.length < end) {
        this.#awaited = end;
        break;
      }
      if (isReadable && end <= LONGEST_MESSAGE) this.#take(rest.subarray(0, end), rest.subarray(bodyAt, end));
      rest = rest.subarray(end);
    }
    this.#pieces = rest.length ? [rest] : [];
    this.#received = rest.length;
  }

  #take(message: Buffer, body: Buffer) {
    try {
      const [, kind, flags, , , number, list] = readValues(HEADER, message);
      const fields = new Map((list as [number, [string, unknown]][]).map(([field, [, value]]) => [field, value]));
      const field = (name: number) => String(fields.get(name) ?? '');
      const answer = this.#answers.get(fields.get(Field.AnswerTo));
      // The message of a failure may repeat what was sent: its name tells enough.
      if (kind === Kind.Failure) return answer?.(new Error(field(Field.Error)));
      const signature = field(Field.Signature);
      const values = () => readValues(signature, body);
      if (kind === Kind.Answer) return answer?.(values());
      const [path, name] = [field(Field.Path), `${field(Field.Interface)}.${field(Field.Member)}`];
      if (kind === Kind.Signal) return this.#signal.emit({ path, name, values: values() });
      if (kind !== Kind.Call) return;
      const sender = field(Field.Sender);
      const to = [
        [Field.AnswerTo, ['u', number]],
        [Field.Service, ['s', sender]],
      ];
      const isAnswerWanted = !(Number(flags) & NO_ANSWER_WANTED);
      try {
        const given = this.#serve({ path, name, signature, sender, values: values() });
        if (isAnswerWanted) this.#send(Kind.Answer, to, ...given);
      } catch {
        if (isAnswerWanted) this.#send(Kind.Failure, [...to, [Field.Error, ['s', UNKNOWN]]], '', []);
      }
    } catch {
      // Of a type that nothing here asks for. Whoever waits for it is told that no answer came.
    }
  }
}

/** The fields that say which object and which of its members. */
function place(path: string, name: string) {
  const dot = name.lastIndexOf('.');
  return [
    [Field.Path, ['o', path]],
    [Field.Interface, ['s', name.slice(0, dot)]],
    [Field.Member, ['s', name.slice(dot + 1)]],
  ];
}

const toEight = (length: number) => Math.ceil(length / 8) * 8;
