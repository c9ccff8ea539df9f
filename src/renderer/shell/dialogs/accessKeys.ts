import { plain } from '../../../shared/withoutAccents';

/** For each label the letter that presses it together with Alt, the first one still free; empty when there is none. */
export function accessKeys(labels: readonly string[]): string[] {
  const taken = new Set<string>();
  return labels.map(label => {
    const key = [...label].find(letter => /\p{L}/u.test(letter) && !taken.has(plain(letter))) ?? '';
    taken.add(plain(key));
    return key;
  });
}
