import { isRecord } from '../../../shared/json';

// Questions that the user does not want to be asked again until the program ends. Nothing is stored: the pages tell
// each other, and a page that starts asks the others.
const choices = new Set<string>();
const channel = new BroadcastChannel('quorvin-pdf.session');

export const sessionChoice = (choice: string) => choices.has(choice);

export function setSessionChoice(choice: string) {
  choices.add(choice);
  channel.postMessage({ type: 'set', choice });
}

export function clearSessionChoices() {
  choices.clear();
  channel.postMessage({ type: 'clear' });
}

channel.onmessage = ({ data }) => {
  if (!isRecord(data)) return;
  if (data.type === 'set' && typeof data.choice === 'string') choices.add(data.choice);
  if (data.type === 'clear') choices.clear();
  if (data.type === 'ask') for (const choice of choices) channel.postMessage({ type: 'set', choice });
};
channel.postMessage({ type: 'ask' });
