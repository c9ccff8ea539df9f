import { type CalculatedField, dependencies } from './fieldCalculation';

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
  const begin = (field: Field) => {
    const reads = dependencies(field.calculation).flatMap(name => meant(name));
    return { field, rest: reads.filter(name => name !== field.name).reverse(), isClear: !reads.includes(field.name) };
  };

  // No recursion: files may have thousands of fields that each read the one before.
  const onPath = new Set<string>();
  for (const name of new Set([...preferred, ...byName.keys()])) {
    const field = byName.get(name);
    if (!field || finished.has(name)) continue;
    const path = [begin(field)];
    onPath.add(name);
    for (let step = path.at(-1); step; step = path.at(-1)) {
      const next = step.rest.pop();
      const found = next === undefined ? undefined : byName.get(next);
      if (found && onPath.has(found.name)) step.isClear = false;
      else if (found && !finished.has(found.name)) {
        onPath.add(found.name);
        path.push(begin(found));
      } else if (next === undefined) {
        path.pop();
        onPath.delete(step.field.name);
        finished.add(step.field.name);
        if (step.isClear) ordered.push(step.field);
        else for (const above of path.slice(-1)) above.isClear = false;
      }
    }
  }
  return ordered;
}
