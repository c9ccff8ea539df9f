import { t } from '../i18n';

/** Names that differ in nothing but capitals count as the same. */
export function copyName(name: string, existing: readonly string[]): string {
  const taken = new Set(existing.map(other => other.toLowerCase()));
  let copy = t('{name} (copie)', { name });
  for (let n = 2; taken.has(copy.toLowerCase()); n++) copy = t('{name} (copie {n})', { name, n });
  return copy;
}
