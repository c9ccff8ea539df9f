// Fields go by their full names: "prix.total" lies in the group "prix", and no field can be called "prix" beside it.
import { t } from '../../i18n';
import type { FieldKind } from '../fieldKinds';

/** "doc" and "doc.page" for "doc.page.nom". */
export function groupsAbove(name: string): string[] {
  const groups: string[] = [];
  for (let end = name.indexOf('.'); end > 0; end = name.indexOf('.', end + 1)) groups.push(name.slice(0, end));
  return groups;
}

/** Each part between two points names a group or a field: "Tél." gives "Tél". */
const withoutGaps = (name: string) =>
  name
    .split('.')
    .map(part => part.trim())
    .filter(Boolean)
    .join('.');

/** For many names at once: `free` takes each one that it gives. */
export function fieldNamer(taken: Iterable<string>) {
  const fields = new Set<string>();
  const groups = new Set<string>();
  function take(name: string) {
    fields.add(name);
    for (const group of groupsAbove(name)) groups.add(group);
    return name;
  }
  for (const name of taken) take(name);

  const inTheWay = (name: string) =>
    fields.has(name) || groups.has(name) ? name : groupsAbove(name).find(group => fields.has(group));
  const isFree = (name: string) => inTheWay(name) === undefined;

  function free(wanted: string) {
    const name = withoutGaps(wanted) || t('Champ');
    const head = inTheWay(name);
    if (head === undefined) return take(name);
    let number = 2;
    const numbered = () => `${head} ${number}${name.slice(head.length)}`;
    while (!isFree(numbered())) number++;
    return take(numbered());
  }
  return { isFree, free };
}

/** `taken` are the full names in use. Gives "Nom 2" beside "Nom". */
export const freeName = (wanted: string, taken: Iterable<string>) => fieldNamer(taken).free(wanted);

/** What speaks against a new name, for its user; `taken` are those of the other fields. */
export function nameFault(name: string, taken: Iterable<string>): string | undefined {
  if (!name.trim()) return t('Donnez un nom au champ.');
  const free = freeName(name, taken);
  if (free === name.trim()) return undefined;
  return withoutGaps(name) === name.trim()
    ? t('Un autre champ ou groupe s’appelle déjà « {name} ». « {free} » est libre.', { name: name.trim(), free })
    : t('Un point sépare un groupe de ses champs : écrivez plutôt « {free} ».', { free });
}

const firstNames = (): Record<Exclude<FieldKind, 'radio'>, string> => ({
  text: t('Texte'),
  listbox: t('Zone de liste'),
  checkbox: 'Case',
  dropdown: 'Liste',
  signature: 'Signature',
  button: 'Bouton',
});

/** Of a new field. New radio buttons join one group. */
export function suggestName(kind: FieldKind, taken: Iterable<string>): string {
  if (kind === 'radio') return 'Groupe 1';
  const { isFree } = fieldNamer(taken);
  let number = 1;
  while (!isFree(`${firstNames()[kind]} ${number}`)) number++;
  return `${firstNames()[kind]} ${number}`;
}
