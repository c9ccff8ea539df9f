/** A page's connection to the core. The members of the contract go over it by their names. */
export interface Line {
  request(name: string, values: readonly unknown[]): Promise<unknown>;
  message(name: string, values: readonly unknown[]): void;
  /** Holds the page until the answer is there. */
  synchronous(name: string): unknown;
  /** Returns what takes exactly this listener away. */
  on(name: string, listener: (...values: unknown[]) => void): () => void;
}
