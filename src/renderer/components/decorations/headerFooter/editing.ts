import type { HeaderFooterDraft } from '../../../../core/decorations/draft/draft';

/** What each part of the dialog gets. */
export interface EditingProps {
  draft: HeaderFooterDraft;
  onChange(draft: HeaderFooterDraft): void;
}
