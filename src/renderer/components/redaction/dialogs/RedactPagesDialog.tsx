import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { t } from '../../../i18n';
import { Field, RadioGroup } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';

export interface RedactPagesChoice {
  /** From 0. */
  pages: readonly number[];
  mode: 'page' | 'zone';
  text: string;
}

interface RedactPagesDialogProps {
  pageCount: number;
  /** From 0. */
  current: number;
  /** From 1. */
  selectedPages: readonly number[];
  /** The page of the selected zone, from 0; null when none is selected. */
  zonePage: number | null;
  onApply(choice: RedactPagesChoice): void;
  onClose(): void;
}

export function RedactPagesDialog(props: RedactPagesDialogProps) {
  const { pageCount, current, selectedPages, zonePage, onApply, onClose } = props;
  const hasZone = zonePage !== null;
  const [mode, setMode] = useState<RedactPagesChoice['mode']>(hasZone ? 'zone' : 'page');
  const [choice, setChoice] = useState<PageChoice>({
    which: hasZone ? 'all' : selectedPages.length > 1 ? 'selected' : 'current',
    range: `1-${pageCount}`,
    parity: 'all',
  });
  const [text, setText] = useState('');

  const offer = { pageCount, current: current + 1, selected: selectedPages };
  const chosen = chosenPages(choice, offer);
  // The zone's own page has it already.
  const pages = chosen.pages.map(number => number - 1).filter(index => mode === 'page' || index !== zonePage);
  const n = pages.length;

  return (
    <Dialog
      title={t('Caviarder des pages')}
      size="small"
      answer={{
        label: t('Marquer {n} page(s)', { n }),
        give: () => onApply({ pages, mode, text }),
        refusal: chosen.refusal ?? (n === 0 && t('Choisissez d’autres pages que celle de la zone.')),
      }}
      onClose={onClose}
    >
      <Heading icon="redact">{t('Que caviarder ?')}</Heading>
      <RadioGroup<RedactPagesChoice['mode']>
        label={t('Que caviarder ?')}
        value={mode}
        options={[
          { value: 'page', label: t('La page entière') },
          {
            value: 'zone',
            disabled: !hasZone,
            label: (
              <>
                {t('La zone sélectionnée, à la même place sur chaque page')}{' '}
                {!hasZone && <span className="hint">{t('— sélectionnez d’abord une zone marquée')}</span>}
              </>
            ),
          },
        ]}
        onChange={setMode}
      />
      <Heading icon="pages">{t('Sur quelles pages ?')}</Heading>
      <PageFields
        label={t('Sur quelles pages ?')}
        offer={offer}
        value={choice}
        onChange={change => setChoice({ ...choice, ...change })}
        choices={{ all: true, current: true, selected: true, range: true }}
        rangeLabel={t('Pages à caviarder')}
        parity
      />
      <Field label={t('Texte écrit sur les caches (facultatif)')}>
        <input
          type="text"
          placeholder={t('ex. Page non communicable — art. L311-5 du CRPA')}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </Field>
    </Dialog>
  );
}
