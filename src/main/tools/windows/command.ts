/** What a command gets, and how it tells what happens. Its variables are in `process.env`. */
export interface Call {
  /** The value after a name such as `--titre`; empty when it was not given. */
  option(name: string): string;
  /** All of standard input. */
  input(): Promise<string>;
  /** Its lines, as they come, for a command that stays open. */
  requests(): AsyncIterable<string>;
  /**
   * Writes a line, `@pret` for example. **Wait for it** before Windows is called: while a dialog is open, or a driver
   * works, Node.js writes nothing.
   */
  write(line: string): Promise<void>;
}

/** Returns the answer, an object or a list; one that stays open returns nothing. What it throws is told to the user. */
export type Command = (call: Call) => unknown;
