import { plain } from '../../../shared/withoutAccents';
import { accessKeys } from './accessKeys';
import { byId, core, showWindow } from './dialogPage';

const question = await core.messageQuestion();

document.documentElement.lang = question.locale;
byId('title').textContent = question.title;
byId('message').textContent = question.message;
byId('detail').textContent = question.detail ?? '';
document.querySelector(`#kind .${question.kind}`)?.classList.add('shown');

const keys = accessKeys(question.buttons);
const buttons = question.buttons.map((label, position) => {
  const button = document.createElement('button');
  const key = label.indexOf(keys[position] || label);
  const letter = document.createElement('u');
  letter.textContent = keys[position] ?? '';
  button.append(label.slice(0, key), letter, label.slice(key + letter.textContent.length));
  button.onclick = () => core.pressButton(position);
  return button;
});
// As in every dialog: first the one that leaves all as it is, last the one that the question names first.
const cancel = buttons[question.cancel];
const row = [...buttons.filter(button => button === cancel), ...buttons.filter(button => button !== cancel).reverse()];
row.at(-1)?.classList.add('primary');
byId('buttons').append(...row);
buttons[question.main]?.focus();

const steps: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

addEventListener('keydown', event => {
  document.body.classList.toggle('alt', event.altKey);
  const step = steps[event.key];
  const pressed = event.altKey ? keys.findIndex(key => key && plain(key) === plain(event.key)) : -1;

  if (event.key === 'Escape') core.cancelDialog();
  else if (pressed >= 0) buttons[pressed]?.click();
  else if (step) {
    const at = row.indexOf(document.activeElement as HTMLButtonElement);
    row[(at + step + row.length) % row.length]?.focus();
  }
  // A key still held down from before the box was there must not answer it.
  else if (!(event.repeat && event.key === 'Enter')) return;
  event.preventDefault();
});
addEventListener('keyup', event => event.key === 'Alt' && document.body.classList.remove('alt'));

await document.fonts.ready;
const { width, height } = document.body.getBoundingClientRect();
document.body.classList.remove('measured');
showWindow(width, height);
