import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../core/pages/pageChoice';
import { t } from '../../i18n';
import { PageFields } from '../kit/controls/PageFields';
import { Dialog } from '../kit/dialogs/Dialog';

interface OfficePagesDialogProps {
  /** Of the documents that will be converted. */
  names: readonly string[];
  /** The pages to keep of each document, such as "1-3, 8". How many there are is known only then. */
  onConvert(pages: string): void;
  onClose(): void;
}

const NOT_COUNTED = { pageCount: 0, current: 0, selected: [], grows: true };

export function OfficePagesDialog({ names, onConvert, onClose }: OfficePagesDialogProps) {
  const [choice, setChoice] = useState<PageChoice>({ which: 'range', range: '', parity: 'all' });
  const { range } = choice;
  // Whether a comma is missing: no count of pages tells that « 1 2 » is not page 12.
  const lacksComma = /\d\s+\d/.test(range);
  const { refusal } = chosenPages(choice, NOT_COUNTED);
  return (
    <Dialog
      title={t('Office → PDF, pages choisies')}
      size="small"
      onClose={onClose}
      answer={{
        label: t('Convertir'),
        give: () => onConvert(range),
        refusal: lacksComma ? t('Séparez les pages par des virgules.') : refusal,
      }}
    >
      <p className="hint">
        {names.length === 1 ? names[0] : t('{n} documents : {names}', { n: names.length, names: names.join(', ') })}
      </p>
      <PageFields
        label={t('Pages à garder')}
        rangeLabel={t('Pages à garder')}
        autoFocus
        offer={NOT_COUNTED}
        value={choice}
        onChange={change => setChoice({ ...choice, ...change })}
        choices={{ range: true }}
        outcome={t(
          'Le document est converti en entier, puis seules ces pages sont gardées (signets et propriétés compris). Pour Excel, une page est une page imprimée de la feuille.',
        )}
      />
    </Dialog>
  );
}
