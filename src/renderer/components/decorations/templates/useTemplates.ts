import type { NamedTemplates } from '../../../state/decorations/namedTemplates';

/** The saved templates, and what a `ShelfPicker` does to them. Both changes fail when they can't be kept. */
export const useTemplates = <Value>({ useEntries, change }: NamedTemplates<Value>) => ({
  list: useEntries(),
  /** It replaces one of that name, and comes last. */
  onSave: (name: string, value: Value) =>
    change(entries => [...entries.filter(entry => entry.name !== name), { name, value }]),
  onDelete: (name: string) => change(entries => entries.filter(entry => entry.name !== name)),
});
