/** Whether a letter that is typed after this text begins a sentence. After U+000E begins a column. */
export const startsSentence = (before: string) =>
  /^\s*$|[.!?…](?:\s?["»”)\]])*\s+$|\n\s*$/.test(before.replaceAll('\u000e', '\n'));
