import { useEffect, useEffectEvent, useState } from 'react';
import { type PageChoice as Choice, chosenPages } from '../../../core/pages/pageChoice';
import { parseExcludedPages } from '../../../core/pages/parsePageRange';
import { t } from '../../i18n';
import { FieldGroup, Trouble } from '../kit/controls/fields';
import { PageFields } from '../kit/controls/PageFields';

interface PageChoiceProps {
  pageCount: number;
  /** Pages count from 1 here. */
  selected: readonly number[];
  /** Called at first, too. There are none while something typed can't be read. */
  onChange(pages: readonly number[]): void;
}

/** Which pages are exported, in which order. */
export function PageChoice({ pageCount, selected, onChange }: PageChoiceProps) {
  const [choice, setChoice] = useState<Choice>({
    which: selected.length > 1 ? 'selected' : 'all',
    range: `1-${pageCount}`,
    parity: 'all',
  });
  const [excluded, setExcluded] = useState('');
  const offer = { pageCount, current: 1, selected };
  const left = parseExcludedPages(excluded, pageCount);
  const pages = left ? chosenPages(choice, offer).pages.filter(page => !left.includes(page)) : [];
  const give = useEffectEvent(onChange);
  const key = pages.join();
  useEffect(() => void give(key ? key.split(',').map(Number) : []), [key]);

  return (
    <FieldGroup label={t('Pages')}>
      <PageFields
        label={t('Pages')}
        offer={offer}
        value={choice}
        onChange={change => setChoice({ ...choice, ...change })}
        choices={{ all: true, selected: true, range: true }}
        rangeLabel={t('Étendue de pages')}
        outcome={t('{count} page(s).', { count: pages.length })}
      />
      <div className="field">
        <label className="labelled">
          {t('Sauf les pages')}
          <input
            type="text"
            className="page-range"
            aria-label={t('Pages exclues')}
            placeholder={t('ex. 1, 8-10')}
            title={t('Pages laissées de côté, par exemple une page de garde ou des annexes : 1, 8-10.')}
            value={excluded}
            onChange={({ target }) => setExcluded(target.value)}
          />
        </label>
        <Trouble>{!left && t('Pages exclues incompréhensibles (exemple : 1, 8-10).')}</Trouble>
      </div>
    </FieldGroup>
  );
}
