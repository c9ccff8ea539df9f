/**
 * The record without its undefined members: in the model, what says nothing is absent. Records are made by the thousand,
 * and those of `Object.fromEntries` are slow to make and to read.
 */
export function compact<Fields extends object>(record: Fields): Fields {
  const kept: Partial<Fields> = {};
  for (const key in record) {
    // A file can hold this name, which would give the record another prototype.
    if (record[key] !== undefined && key !== '__proto__') kept[key] = record[key];
  }
  return kept as Fields;
}

/** Nothing for an empty list. */
export const unlessEmpty = <List extends readonly unknown[]>(list: List) => (list.length ? list : undefined);
