import { useState } from 'react';
import { type RotationScope, rotationTargets } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Field, optionsOf, RadioGroup, Select } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { Heading } from '../../kit/Section';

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
  /** That of the selected zone, from 0; null when none is selected. */
  zonePage: number | null;
  onApply(choice: RedactPagesChoice): void;
  onClose(): void;
}

const PARITIES = optionsOf<RotationScope['parity']>({
  all: t('toutes'),
  odd: t('les impaires'),
  even: t('les paires'),
});

export function RedactPagesDialog(props: RedactPagesDialogProps) {
  const { pageCount, current, selectedPages, zonePage, onApply, onClose } = props;
  const hasZone = zonePage !== null;
  const [mode, setMode] = useState<RedactPagesChoice['mode']>(hasZone ? 'zone' : 'page');
  const [which, setWhich] = useState<RotationScope['pages']>(
    hasZone ? 'all' : selectedPages.length > 1 ? 'selected' : 'current',
  );
  const [parity, setParity] = useState<RotationScope['parity']>('all');
  const [range, setRange] = useState(`1-${pageCount}`);
  const [text, setText] = useState('');

  const scope = {
    pages: which,
    current: current + 1,
    selected: selectedPages,
    range,
    parity,
    orientation: 'any',
  } as const;
  const chosen = (rotationTargets(scope, pageCount, () => false) ?? []).map(number => number - 1);
  // The zone's own page has it already.
  const pages = mode === 'zone' ? chosen.filter(index => index !== zonePage) : chosen;
  const n = pages.length;
  const apply = () => n > 0 && onApply({ pages, mode, text });

  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" autoFocus disabled={n === 0} onClick={apply}>
        {t('Marquer {n} page(s)', { n })}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Caviarder des pages')} size="small" footer={footer} onClose={onClose} onEnter={apply}>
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
      <RadioGroup<RotationScope['pages']>
        label={t('Sur quelles pages ?')}
        value={which}
        options={[
          { value: 'current', label: t('Page affichée ({x})', { x: current + 1 }) },
          {
            value: 'selected',
            disabled: selectedPages.length === 0,
            label: t('Pages sélectionnées ({x})', { x: selectedPages.length }),
          },
          { value: 'all', label: t('Toutes ({pageCount})', { pageCount }) },
          {
            value: 'range',
            label: (
              <span className="labelled">
                {t('Pages')}
                <input
                  type="text"
                  aria-label={t('Pages à caviarder')}
                  value={range}
                  onClick={() => setWhich('range')}
                  onChange={({ target }) => {
                    setRange(target.value);
                    setWhich('range');
                  }}
                  onKeyDown={onEnter(apply)}
                />
              </span>
            ),
          },
        ]}
        onChange={setWhich}
      />
      <Select label={t('Parmi elles')} value={parity} options={PARITIES} onChange={setParity} />
      <Field label={t('Texte écrit sur les caches (facultatif)')}>
        <input
          type="text"
          placeholder={t('ex. Page non communicable — art. L311-5 du CRPA')}
          value={text}
          onChange={({ target }) => setText(target.value)}
          onKeyDown={onEnter(apply)}
        />
      </Field>
    </Dialog>
  );
}
