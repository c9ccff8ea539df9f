/** One line of the table: a work of ours beside the same work of the best tool for it, or of the bare engine. */
export interface Row {
  /** As the table names it. */
  work: string;
  peer: string;
  /** Of both figures. "cpu ms" counts the processors' work, whoever else uses them meanwhile. */
  unit: 'ms' | 'cpu ms' | 'MB';
  /** The highest ratio that we are content with. */
  goal: number;
  rounds?: number;
  /** Makes ready what both need. */
  start(): Promise<Contest>;
}

export interface Contest {
  /** Each gives one figure. They take turns. */
  ours(): number | Promise<number>;
  theirs(): number | Promise<number>;
  stop?(): unknown;
}

export type Task = (...args: string[]) => unknown;
