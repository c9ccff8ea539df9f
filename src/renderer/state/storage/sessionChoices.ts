import { isRecord } from '../../../shared/json';
import { Signal } from '../../../shared/signal';

// What holds until the program ends. Nothing is stored: the pages tell each other, and a page that starts asks the others.
/** By their names, with the word that was chosen; empty for a question that the user does not want to be asked again. */
const choices = new Map<string, string>();
const channel = new BroadcastChannel('quorvin-pdf.session');
const changed = new Signal();
export const onSessionChoice = changed.on;

export const sessionChoice = (choice: string) => choices.has(choice);
export const sessionWord = (choice: string) => choices.get(choice) || undefined;

function keep(choice: string, word: string) {
  choices.set(choice, word);
  changed.emit();
}

export function setSessionChoice(choice: string, word = '') {
  keep(choice, word);
  channel.postMessage({ type: 'set', choice, word });
}

function askAgain() {
  for (const [choice, word] of choices) if (!word) choices.delete(choice);
}

/** All questions are asked again. */
export function clearSessionChoices() {
  askAgain();
  channel.postMessage({ type: 'clear' });
}

channel.onmessage = ({ data }) => {
  if (!isRecord(data)) return;
  const { type, choice, word } = data;
  if (type === 'set' && typeof choice === 'string') keep(choice, typeof word === 'string' ? word : '');
  if (type === 'clear') askAgain();
  if (type === 'ask') for (const [choice, word] of choices) channel.postMessage({ type: 'set', choice, word });
};
channel.postMessage({ type: 'ask' });
