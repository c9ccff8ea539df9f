import type { NamedTemplates } from '../../../state/namedTemplates';

/** The saved templates, and what a `TemplatePicker` does to them. Both changes fail when they can't be kept. */
export function useTemplates({ useEntries, change }: NamedTemplates) {
  return {
    list: useEntries(),
    /** In the place of one of that name, but as the last of the list. */
    onSave: (name: string, value: unknown) =>
      change(entries => [...entries.filter(entry => entry.name !== name), { name, value }]),
    onDelete: (name: string) => change(entries => entries.filter(entry => entry.name !== name)),
  };
}
