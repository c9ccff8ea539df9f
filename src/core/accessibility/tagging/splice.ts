/** Data with other texts in some places. */
export class Splice {
  private readonly changes: { from: number; to: number; text: string; rank: number }[] = [];

  constructor(private readonly data: Uint8Array) {}

  get isChanged() {
    return this.changes.length > 0;
  }

  /** Of several in one place, the first comes first. */
  insert(at: number, text: string) {
    this.replace(at, at, text);
  }

  replace(from: number, to: number, text: string) {
    this.changes.push({ from, to, text, rank: this.changes.length });
  }

  write(): Uint8Array<ArrayBuffer> {
    const { data, changes } = this;
    const isInsertion = ({ from, to }: (typeof changes)[number]) => (from === to ? 0 : 1);
    changes.sort((a, b) => a.from - b.from || isInsertion(a) - isInsertion(b) || a.rank - b.rank);
    // Two removals may both take the line feed between them.
    let end = 0;
    const apart = changes.map(({ from, to, text }) => {
      const start = Math.max(from, end);
      end = Math.max(to, start);
      return { from: start, to: end, text };
    });
    const added = apart.reduce((sum, { from, to, text }) => sum + text.length - (to - from), 0);
    const written = new Uint8Array(data.length + added);
    let [read, at] = [0, 0];
    for (const { from, to, text } of apart) {
      written.set(data.subarray(read, from), at);
      at += from - read;
      for (let index = 0; index < text.length; index++) written[at++] = text.charCodeAt(index);
      read = to;
    }
    written.set(data.subarray(read), at);
    return written;
  }
}
