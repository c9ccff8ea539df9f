import type { Readable, Writable } from 'node:stream';
import { type Off, Signal } from '../../../../shared/signal';
import type { Commands, Events } from './protocolCommands';

type Ask<Name extends keyof Commands> = Parameters<Commands[Name]>;
type Answer<Name extends keyof Commands> = ReturnType<Commands[Name]>;
interface Message {
  id?: number;
  sessionId?: string;
  method?: string;
  params?: unknown;
  result?: unknown;
  error?: { message: string; data?: string };
}
interface Pending {
  method: string;
  session: Session;
  settle(answer: unknown, error?: Error): void;
}

/** What a command was meant for has gone, and with it any need to carry it out. */
export class TargetGone extends Error {}

/** The DevTools protocol over two pipes: each message is JSON ended by a zero byte. */
export class Connection {
  /** The browser itself; each page has a session of its own. */
  readonly browser = new Session(this, undefined);
  readonly #sessions = new Map<string, Session>();
  readonly #pending = new Map<number, Pending>();
  readonly #closed = new Signal();
  readonly onClosed = this.#closed.on;
  #sent = 0;

  constructor(
    readonly commands: Writable,
    answers: Readable,
    /** Told what the browser refuses when nobody waits for the answer. */
    readonly onRefused: (refusal: Error) => void = () => {},
  ) {
    let parts: Buffer[] = [];
    answers.on('data', (data: Buffer) => {
      let from = 0;
      for (let end = data.indexOf(0); end >= 0; end = data.indexOf(0, from)) {
        parts.push(data.subarray(from, end));
        this.#receive(JSON.parse(Buffer.concat(parts).toString()));
        parts = [];
        from = end + 1;
      }
      if (from < data.length) parts.push(data.subarray(from));
    });
    // A broken pipe is told by `close`, which follows.
    commands.on('error', () => {});
    answers.on('error', () => {});
    answers.on('close', () => {
      this.#closed.emit();
      for (const session of [this.browser, ...this.#sessions.values()]) this.#end(session);
    });
  }

  /** The session that the browser has just announced. */
  session(id: string) {
    const session = this.#sessions.get(id);
    if (!session) throw new TargetGone(`session ${id} has ended`);
    return session;
  }

  post(session: Session, method: string, params: unknown, settle: Pending['settle']) {
    if (session.ended) return settle(undefined, new TargetGone(`${method}: the target has gone`));
    const id = ++this.#sent;
    this.#pending.set(id, { method, session, settle });
    this.commands.write(`${JSON.stringify({ id, method, params, sessionId: session.id })}\0`);
  }

  #receive({ id, sessionId, method, params, result, error }: Message) {
    if (id !== undefined) {
      const pending = this.#pending.get(id);
      this.#pending.delete(id);
      pending?.settle(result, error && refusalOf(pending.method, error));
      return;
    }
    if (!method) return;
    const { sessionId: other } = (params ?? {}) as { sessionId?: string };
    if (method === 'Target.attachedToTarget' && other) this.#sessions.set(other, new Session(this, other));
    const session = sessionId ? this.#sessions.get(sessionId) : this.browser;
    session?.receive(method, params);
    if (method === 'Target.detachedFromTarget' && other) {
      const ended = this.#sessions.get(other);
      this.#sessions.delete(other);
      if (ended) this.#end(ended);
    }
  }

  #end(session: Session) {
    session.end();
    for (const [id, pending] of this.#pending) {
      if (pending.session !== session) continue;
      this.#pending.delete(id);
      pending.settle(undefined, new TargetGone(`${pending.method}: the target has gone`));
    }
  }
}

/** The line to one target: the browser, a tab or the page in it. */
export class Session {
  ended = false;
  readonly #end = new Signal();
  readonly onEnded = this.#end.on;
  readonly #signals = new Map<string, Signal<[params: unknown]>>();

  constructor(
    readonly connection: Connection,
    readonly id: string | undefined,
  ) {}

  send<Name extends keyof Commands>(method: Name, ...[params]: Ask<Name>): Promise<Answer<Name>> {
    return new Promise((resolve, reject) => {
      this.connection.post(this, method, params, (answer, error) =>
        error ? reject(error) : resolve(answer as Answer<Name>),
      );
    });
  }

  /** Sends what nobody waits for. Nothing happens when the target has gone. */
  tell<Name extends keyof Commands>(method: Name, ...[params]: Ask<Name>) {
    this.connection.post(this, method, params, (_answer, error) => {
      if (error && !(error instanceof TargetGone)) this.connection.onRefused(error);
    });
  }

  on<Name extends keyof Events>(method: Name, listener: (params: Events[Name]) => void): Off {
    const signal = this.#signals.get(method) ?? new Signal<[params: unknown]>();
    this.#signals.set(method, signal);
    return signal.on(listener as (params: unknown) => void);
  }

  next<Name extends keyof Events>(method: Name): Promise<Events[Name]> {
    return new Promise((resolve, reject) => {
      const offs = [
        this.on(method, params => settle(() => resolve(params))),
        this.onEnded(() => settle(() => reject(new TargetGone(`${method}: the target has gone`)))),
      ];
      const settle = (how: () => void) => {
        for (const off of offs) off();
        how();
      };
    });
  }

  receive(method: string, params: unknown) {
    this.#signals.get(method)?.emit(params);
  }

  end() {
    this.ended = true;
    this.#end.emit();
  }
}

/** What the browser says of a target that went while the command was on its way. */
const GONE = /^(Target crashed|No target with given id found|Browser window not found)$/;

function refusalOf(method: string, { message, data = '' }: { message: string; data?: string }) {
  const Refusal = GONE.test(message) ? TargetGone : Error;
  return new Refusal(`${method}: ${message} ${data}`.trim());
}
