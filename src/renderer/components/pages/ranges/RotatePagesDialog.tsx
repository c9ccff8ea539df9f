import { useState } from 'react';
import { type RotationScope, rotationTargets } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Field, optionsOf, RadioGroup, Row, Select, Trouble } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { Heading } from '../../kit/Section';

type Turn = 90 | -90 | 180;

interface RotatePagesDialogProps {
  pageCount: number;
  /** Pages count from 1 here. */
  current: number;
  selected: readonly number[];
  /** Whether this page is wider than high as it is shown. */
  landscape(page: number): boolean;
  onRotate(pages: readonly number[], angle: Turn): void;
  onClose(): void;
}

const TURNS: { value: Turn; label: string }[] = [
  { value: 90, label: t('90° dans le sens horaire') },
  { value: -90, label: t('90° dans le sens antihoraire') },
  { value: 180, label: '180°' },
];
const PARITIES = optionsOf<RotationScope['parity']>({
  all: t('Toutes les pages'),
  even: t('Pages paires seulement'),
  odd: t('Pages impaires seulement'),
});
const ORIENTATIONS = optionsOf<RotationScope['orientation']>({
  any: t('Portrait et paysage'),
  portrait: t('Pages en portrait seulement'),
  landscape: t('Pages en paysage seulement'),
});

export function RotatePagesDialog(props: RotatePagesDialogProps) {
  const { pageCount, current, selected, landscape, onRotate, onClose } = props;
  const [angle, setAngle] = useState<Turn>(90);
  const [scope, setScope] = useState<RotationScope>({
    pages: selected.length > 1 ? 'selected' : 'all',
    current,
    selected,
    range: '',
    parity: 'all',
    orientation: 'any',
  });
  const change = (part: Partial<RotationScope>) => setScope({ ...scope, ...part });

  const targets = rotationTargets(scope, pageCount, landscape);
  const pages = targets ?? [];
  const apply = () => pages.length > 0 && onRotate(pages, angle);

  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" autoFocus disabled={pages.length === 0} onClick={apply}>
        {t('OK')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Faire pivoter les pages')} size="small" footer={footer} onClose={onClose} onEnter={apply}>
      <Heading>{t('Sens')}</Heading>
      <RadioGroup label={t('Sens')} value={angle} options={TURNS} onChange={setAngle} />
      <Heading>{t('Pages')}</Heading>
      <RadioGroup<RotationScope['pages']>
        label={t('Pages')}
        value={scope.pages}
        options={[
          { value: 'all', label: t('Toutes') },
          { value: 'current', label: t('Page affichée ({x})', { x: current }) },
          {
            value: 'selected',
            disabled: selected.length === 0,
            label: t('Pages sélectionnées ({x})', { x: selected.length }),
          },
          {
            value: 'range',
            label: t('Pages :'),
            beside: (
              <input
                type="text"
                style={{ width: '14em' }}
                aria-label={t('Pages à faire pivoter')}
                placeholder={t('ex. 3-7, 12, 20-')}
                value={scope.range}
                onClick={() => change({ pages: 'range' })}
                onChange={({ target }) => change({ pages: 'range', range: target.value })}
                onKeyDown={onEnter(apply)}
              />
            ),
          },
        ]}
        onChange={pages => change({ pages })}
      />
      <Row>
        <Field label={t('Parmi elles')}>
          <Select value={scope.parity} options={PARITIES} onChange={parity => change({ parity })} />
        </Field>
        <Field label={t('Orientation')}>
          <Select value={scope.orientation} options={ORIENTATIONS} onChange={orientation => change({ orientation })} />
        </Field>
      </Row>
      {!targets && scope.range.trim() ? (
        <Trouble>{t('Pages 1 à {pageCount}, par exemple : 3-7, 12, 20-', { pageCount })}</Trouble>
      ) : (
        <p className="hint">{t('{count} page(s) concernée(s).', { count: pages.length })}</p>
      )}
    </Dialog>
  );
}
