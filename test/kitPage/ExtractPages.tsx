/*
 * Asks which pages to extract and hands their numbers to its caller. The choice is the only state:
 * the pages and the reason for a refusal are worked out from it at each drawing, so the answer
 * button cannot lag behind the fields.
 */
import { useState } from 'react';
import { chosenPages, type PageChoice, type PageOffer } from '../../src/core/pages/pageChoice';
import { PageFields } from '../../src/renderer/components/kit/controls/PageFields';
import { Dialog } from '../../src/renderer/components/kit/dialogs/Dialog';
import { t } from '../../src/renderer/i18n';

interface ExtractPagesProps {
  offer: PageOffer;
  onExtract(pages: readonly number[]): void;
  onClose(): void;
}

/** A whole dialog: the kit's README shows it. */
export function ExtractPages({ offer, onExtract, onClose }: ExtractPagesProps) {
  const [choice, setChoice] = useState<PageChoice>({ which: 'all', range: '', parity: 'all' });
  const { pages, refusal } = chosenPages(choice, offer);
  const answer = { label: t('Extraire'), give: () => onExtract(pages), refusal };
  // PageFields reports only what has changed, so the rest of the choice is carried over. Without
  // that, picking a range would lose the parity.
  const change = (changed: Partial<PageChoice>) => setChoice({ ...choice, ...changed });
  return (
    <Dialog title={t('Extraire des pages')} size="small" onClose={onClose} answer={answer}>
      <PageFields
        label={t('Pages')}
        offer={offer}
        value={choice}
        onChange={change}
        choices={{ all: true, range: true }}
      />
    </Dialog>
  );
}
