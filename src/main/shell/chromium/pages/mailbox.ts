import type { PageConnection, PageServer } from './pageServer';

/** What is told to the pages of one view. It waits until the page of the latest load listens. */
export class Mailbox {
  #connection: PageConnection | null = null;
  #waiting: { name: string; values: readonly unknown[] }[] = [];
  /** A key for each load, so that a page on its way out takes nothing meant for the next. */
  #keys: string[] = [];

  constructor(
    readonly server: PageServer,
    readonly receive: (name: string, signal: AbortSignal, values: unknown[]) => unknown,
    readonly onConnected: () => void,
  ) {}

  get listens() {
    return this.#connection !== null;
  }

  /** Lets the page of a new load in. Its address carries the key. */
  admitNext(): string {
    this.#connection = null;
    const key: string = this.server.admit({
      connected: connection => {
        if (key === this.#keys.at(-1)) this.#connect(connection);
      },
      receive: this.receive,
    });
    this.#keys.push(key);
    return key;
  }

  tell(name: string, values: readonly unknown[]) {
    if (this.#connection) this.#connection.tell(name, values);
    else this.#waiting.push({ name, values });
  }

  close() {
    for (const key of this.#keys.splice(0)) this.server.dismiss(key);
    this.#connection = null;
    this.#waiting = [];
  }

  #connect(connection: PageConnection) {
    for (const key of this.#keys.splice(0, this.#keys.length - 1)) this.server.dismiss(key);
    this.#connection = connection;
    connection.onClosed(() => {
      if (this.#connection === connection) this.#connection = null;
    });
    for (const { name, values } of this.#waiting.splice(0)) connection.tell(name, values);
    this.onConnected();
  }
}
