/** The loopback server from which the browser loads the program's pages and through which they speak to the core. */
export interface PageServer {
  /** On 127.0.0.1. The browser reaches it as `origin`, by its own resolver rules. */
  readonly port: number;
  readonly origin: string;
  /** The secret of this launch. The browser must hold it as a cookie before its first page loads. */
  readonly cookie: { name: string; value: string };
  /** Lets the pages of one view in: their address carries the key, so the core knows which view speaks. */
  admit(view: PageOwner): string;
  dismiss(key: string): void;
  stop(): Promise<void>;
}

/** What the server needs of the view whose page has connected. */
export interface PageOwner {
  /** The page listens now, until `closed`. A page that loads again comes with a new connection. */
  connected(page: PageConnection): void;
  /** Answers a request or takes a message of the page. Messages come in the order sent. */
  receive(name: string, signal: AbortSignal, values: unknown[]): unknown;
}
export interface PageConnection {
  tell(name: string, values: readonly unknown[]): void;
  onClosed(listener: () => void): void;
}
