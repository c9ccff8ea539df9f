import { BUILTIN_ENVELOPES, type EnvelopeTemplate, readEnvelopeTemplate } from '../../../core/envelopes/template';
import { t } from '../../i18n';
import { largeShelf } from '../storage/largeShelf';
import { storedValue } from '../storage/shelf';

/** The user's own, with their backgrounds: too large for the storage of settings. */
export const ownEnvelopes = largeShelf<EnvelopeTemplate>({
  key: 'ostrel.enveloppes',
  record: 'enveloppes',
  reader: async () => stored => {
    const templates = (Array.isArray(stored) ? stored : []).flatMap(entry => readEnvelopeTemplate(entry) ?? []);
    return [...new Map(templates.map(template => [template.id, template])).values()];
  },
  notKept: reason => t('Enveloppe non enregistrée : {reason}', { reason }),
});

/** The ids of those that came with the program and that the user doesn't want to see. */
const hidden = storedValue('ostrel.enveloppes.masquees', stored =>
  (Array.isArray(stored) ? stored : []).filter(id => BUILTIN_ENVELOPES.some(template => template.id === id)),
);

const builtins = BUILTIN_ENVELOPES.map(template => ({
  ...template,
  name: t(template.name),
  description: t(template.description),
  fields: template.fields.map(label => t(label)),
}));

const shown = (own: readonly EnvelopeTemplate[], hiddenIds: readonly string[]): readonly EnvelopeTemplate[] => [
  ...builtins.filter(({ id }) => !hiddenIds.includes(id)),
  ...own,
];

export const allEnvelopeTemplates = async () => shown(await ownEnvelopes.load(), hidden.load());

/** For a component, which is drawn again when they change, also in another tab. */
export function useEnvelopeTemplates() {
  const hiddenIds = hidden.useValue();
  return { templates: shown(ownEnvelopes.useEntries(), hiddenIds), hasHidden: hiddenIds.length > 0 };
}

/** In the place of the one with its id, or last. */
export const keepEnvelopeTemplate = (kept: EnvelopeTemplate) =>
  ownEnvelopes.change(templates =>
    templates.some(({ id }) => id === kept.id)
      ? templates.map(template => (template.id === kept.id ? kept : template))
      : [...templates, kept],
  );

/** A template that came with the program is only hidden. */
export async function deleteEnvelopeTemplate({ id, builtin }: EnvelopeTemplate) {
  if (builtin) hidden.change(ids => [...new Set([...ids, id])]);
  else await ownEnvelopes.change(templates => templates.filter(template => template.id !== id));
}

export const restoreBuiltinEnvelopes = () => hidden.change(() => []);
