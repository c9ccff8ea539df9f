/** The record without its undefined members: in the model, what says nothing is absent. */
export const compact = <Fields extends object>(record: Fields) =>
  Object.fromEntries(Object.entries(record).filter(([, value]) => value !== undefined)) as Fields;

/** Nothing for an empty list. */
export const unlessEmpty = <List extends readonly unknown[]>(list: List) => (list.length ? list : undefined);
