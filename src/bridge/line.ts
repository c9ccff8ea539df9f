/** Where a page finds its line, on the server that it came from. Synchronous requests add their name to it. */
export const LINE_PATH = '/line';
/** The part of a page's address that holds the key of its view. The page presents it on its line. */
export const VIEW_KEY = 'view';
/** The part that names the language, once the program speaks one until it ends. */
export const LANGUAGE_KEY = 'langue';

/** A page's connection to the core. The members of the contract go over it by their names. */
export interface Line {
  /** `signal` gives it up: the core then ends what it does for it. */
  request(name: string, values: readonly unknown[], signal?: AbortSignal): Promise<unknown>;
  message(name: string, values: readonly unknown[]): void;
  /** Holds the page until the answer is there. */
  synchronous(name: string): unknown;
  /** Returns what takes exactly this listener away. */
  on(name: string, listener: (...values: unknown[]) => void): () => void;
}
