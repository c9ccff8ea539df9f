import type { NamedTemplate } from '../../core/decorations/namedTemplate';
import { isRecord } from '../../shared/json';
import { storedList } from './storedList';

/** The templates of a dialog, on this workstation. */
export const namedTemplates = (key: string) =>
  storedList(
    key,
    (stored): NamedTemplate | undefined =>
      isRecord(stored) && typeof stored.name === 'string' && isRecord(stored.value)
        ? { name: stored.name, value: stored.value }
        : undefined,
    entries => [...new Map(entries.map(entry => [entry.name, entry])).values()],
  );

export type NamedTemplates = ReturnType<typeof namedTemplates>;

export const HEADER_FOOTER_TEMPLATES_KEY = 'quorvin-pdf.headerFooterTemplates';
/** They are the plans of the Bates numbering of files as well. */
export const headerFooterTemplates = namedTemplates(HEADER_FOOTER_TEMPLATES_KEY);
