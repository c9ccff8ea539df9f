import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { type RotationScope, rotationTargets } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import { Field, optionsOf, RadioGroup, Select } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Heading } from '../../kit/dialogs/Section';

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
const PARITIES = {
  label: t('Parmi elles'),
  all: t('Toutes les pages'),
  odd: t('Pages impaires seulement'),
  even: t('Pages paires seulement'),
};
const ORIENTATIONS = optionsOf<RotationScope['orientation']>({
  any: t('Portrait et paysage'),
  portrait: t('Pages en portrait seulement'),
  landscape: t('Pages en paysage seulement'),
});

export function RotatePagesDialog(props: RotatePagesDialogProps) {
  const { pageCount, current, selected, landscape, onRotate, onClose } = props;
  const [angle, setAngle] = useState<Turn>(90);
  const [choice, setChoice] = useState<PageChoice>({
    which: selected.length > 1 ? 'selected' : 'all',
    range: '',
    parity: 'all',
  });
  const [orientation, setOrientation] = useState<RotationScope['orientation']>('any');

  const { which, range, parity } = choice;
  const offer = { pageCount, current, selected };
  const scope = { pages: which, current, selected, range, parity, orientation };
  const pages = rotationTargets(scope, pageCount, landscape) ?? [];
  const { refusal } = chosenPages(choice, offer);
  const none = pages.length === 0 && t('Aucune page n’est choisie.');
  return (
    <Dialog
      title={t('Faire pivoter les pages')}
      size="small"
      onClose={onClose}
      answer={{ label: t('OK'), give: () => onRotate(pages, angle), refusal: refusal ?? none }}
    >
      <Heading icon="turn">{t('Sens')}</Heading>
      <RadioGroup label={t('Sens')} value={angle} options={TURNS} onChange={setAngle} />
      <Heading icon="pages">{t('Pages')}</Heading>
      <PageFields
        label={t('Pages')}
        offer={offer}
        value={choice}
        onChange={change => setChoice({ ...choice, ...change })}
        choices={{ all: t('Toutes'), current: true, selected: true, range: t('Pages :') }}
        parity={PARITIES}
        outcome={t('{count} page(s) concernée(s).', { count: pages.length })}
      />
      <Field label={t('Orientation')}>
        <Select value={orientation} options={ORIENTATIONS} onChange={setOrientation} />
      </Field>
    </Dialog>
  );
}
