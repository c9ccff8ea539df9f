// The choices of a list as its author types them: a line for each, "Oui = 1" where its answer differs from its text.
import type { FieldFeatures } from './formField';

type Choices = Pick<FieldFeatures, 'options' | 'optionValues'>;

const SIGN = ' = ';

export const choiceLines = ({ options = [], optionValues = [] }: Choices) =>
  options.map((text, at) => (text === (optionValues[at] ?? text) ? text : text + SIGN + optionValues[at])).join('\n');

export function readChoices(lines: string): Required<Pick<Choices, 'options'>> & Choices {
  const choices = lines.split('\n').flatMap(line => {
    const [text = '', ...value] = line.trim().split(SIGN);
    return line.trim() ? { text: text.trim(), value: value.length ? value.join(SIGN).trim() : text.trim() } : [];
  });
  const options = choices.map(({ text }) => text);
  const isPlain = choices.every(({ text, value }) => text === value);
  return { options, optionValues: isPlain ? undefined : choices.map(({ value }) => value) };
}
