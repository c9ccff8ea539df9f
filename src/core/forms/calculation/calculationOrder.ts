import { type CalculatedField, dependencies, type FormCalculations } from './fieldCalculation';

/** Gives the fields that a name means: itself, or as a group's name all fields below it. */
export function fieldsMeant(names: Iterable<string>) {
  const fields = new Set(names);
  let groups: Map<string, string[]> | undefined;
  function groupsOf() {
    const groups = new Map<string, string[]>();
    for (const name of fields) {
      for (let end = name.lastIndexOf('.'); end > 0; end = name.lastIndexOf('.', end - 1)) {
        const group = name.slice(0, end);
        const below = groups.get(group);
        if (below) below.push(name);
        else groups.set(group, [name]);
      }
    }
    return groups;
  }
  return (name: string): readonly string[] => {
    if (fields.has(name)) return [name];
    groups ??= groupsOf();
    return groups.get(name) ?? [];
  };
}

/**
 * Puts each field after those that it reads; where that leaves a choice, the preferred names come first. Fields that
 * read each other in a circle are left out.
 */
export function calculationOrder<Field extends Pick<CalculatedField, 'name' | 'calculation'>>(
  fields: readonly Field[],
  preferred: readonly string[] = [],
): Field[] {
  const byName = new Map(fields.map(field => [field.name, field]));
  const meant = fieldsMeant(byName.keys());
  const ordered: Field[] = [];
  const finished = new Set<string>();
  /** Groups are steps of their own: thousands of fields may each read all others. */
  function begin(name: string) {
    const field = byName.get(name);
    return { name, field, reads: field ? dependencies(field.calculation) : meant(name), at: 0, isClear: true };
  }

  // No recursion: files may have thousands of fields that each read the one before.
  const onPath = new Set<string>();
  for (const name of new Set([...preferred, ...byName.keys()])) {
    if (!byName.has(name) || finished.has(name)) continue;
    const path = [begin(name)];
    onPath.add(name);
    for (let step = path.at(-1); step; step = path.at(-1)) {
      const next = step.reads[step.at++];
      if (next === undefined) {
        path.pop();
        onPath.delete(step.name);
        finished.add(step.name);
        if (!step.isClear) for (const above of path.slice(-1)) above.isClear = false;
        else if (step.field) ordered.push(step.field);
      } else if (onPath.has(next)) step.isClear = false;
      else if (!finished.has(next)) {
        onPath.add(next);
        path.push(begin(next));
      }
    }
  }
  return ordered;
}

/**
 * All that readers calculate, to be put in order. What we don't understand may need any field: it keeps its place among
 * the others.
 */
export const allCalculated = (
  calculated: FormCalculations['fields'],
  unknown: readonly { name: string }[],
): readonly CalculatedField[] => [
  ...calculated,
  ...unknown.map(({ name }) => ({ name, calculation: { kind: 'script', steps: [] } }) as const),
];
