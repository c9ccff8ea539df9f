import type { Made, Span } from '../../../state/typing/typedHistory';

/** What the step is that puts a text in the place of `span`, and whether it only goes on with the last one. */
export function typingStep(last: Made, text: string, [start, end]: Span, added: string) {
  // What is pasted or dictated is a step of its own.
  const made: Made = !added ? 'erased' : added.length < 3 ? 'typed' : undefined;
  // One step of undo takes back a word.
  const beginsWord = /\s$/.test(text.slice(0, start)) && /^\S/.test(added);
  const goesOn = !!made && made === last && (made === 'erased' || (start === end && !beginsWord));
  return { made, goesOn };
}
