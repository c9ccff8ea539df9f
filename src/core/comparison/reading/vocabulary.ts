/** Each text has a number: a long document has a million words, and some ten thousand different ones. */
export interface Vocabulary {
  idOf(text: string): number;
  /** Nothing for a text that has no number yet. */
  find(text: string): number | undefined;
  textOf(id: number): string;
  readonly size: number;
}

export function createVocabulary(): Vocabulary {
  const ids = new Map<string, number>();
  const texts: string[] = [];
  return {
    idOf(text) {
      let id = ids.get(text);
      if (id === undefined) {
        id = texts.length;
        ids.set(text, id);
        texts.push(text);
      }
      return id;
    },
    find: text => ids.get(text),
    textOf: id => texts[id] ?? '',
    get size() {
      return texts.length;
    },
  };
}
