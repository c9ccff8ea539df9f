import { Fragment } from 'react';
import { ARRANGE_LABELS, type ArrangeOperation } from '../../../core/placed/arrangeLabels';
import { t } from '../../i18n';
import { MenuHeading } from '../kit/menus/Menu';
import { MenuItem } from '../ribbon/RibbonMenu';
import { group, Menu, useInputs } from './controls';

interface ArrangeItemsProps {
  distributeHeading: string;
  /** Of the selected things. */
  count: number;
  onArrange?(operation: ArrangeOperation): void;
}

function ArrangeItems({ distributeHeading, count, onArrange }: ArrangeItemsProps) {
  const sections: [heading: string, least: number, ...ArrangeOperation[]][] = [
    [t('Aligner'), 2, 'left', 'right', 'top', 'bottom'],
    [t('Centrer'), 2, 'centerHorizontal', 'centerVertical'],
    [distributeHeading, 3, 'distributeHorizontal', 'distributeVertical'],
    [t('Taille'), 2, 'sameWidth', 'sameHeight', 'sameSize'],
  ];
  return sections.map(([heading, least, ...operations]) => (
    <Fragment key={heading}>
      <MenuHeading>{heading}</MenuHeading>
      {operations.map(operation => (
        <MenuItem key={operation} disabled={count < least} onClick={() => onArrange?.(operation)}>
          {t(ARRANGE_LABELS[operation])}
        </MenuItem>
      ))}
    </Fragment>
  ));
}

function CommentItems() {
  const { commentCount = 0, selectPageComments, arrangeComments } = useInputs();
  return (
    <>
      <MenuItem onClick={selectPageComments}>{t('Sélectionner tous les commentaires de la page')}</MenuItem>
      <ArrangeItems
        distributeHeading={t('Répartir (3 commentaires ou plus)')}
        count={commentCount}
        onArrange={arrangeComments}
      />
    </>
  );
}

export const commentArrange = group(
  t('Disposer'),
  <Menu
    icon="alignLeft"
    label={t('Disposer')}
    title={t(
      'Aligner, centrer, répartir les commentaires sélectionnés (Ctrl + clic sur chacun ; le premier sert de référence)',
    )}
  >
    <CommentItems />
  </Menu>,
);

const CENTRINGS = [
  ['horizontal', t('Centrer horizontalement sur la page')],
  ['vertical', t('Centrer verticalement sur la page')],
  ['both', t('Centrer sur la page (les deux)')],
] as const;

function FieldItems() {
  const { selectedFieldCount: count = 0, selectPageFields, centerFields, arrangeFields } = useInputs();
  return (
    <>
      <MenuHeading>{t('Sélection')}</MenuHeading>
      <MenuItem onClick={() => selectPageFields?.(false)}>
        {t('Sélectionner tous les champs de la page (Ctrl + A)')}
      </MenuItem>
      <MenuItem disabled={!count} onClick={() => selectPageFields?.(true)}>
        {t('Sélectionner les champs du même type sur la page')}
      </MenuItem>
      <MenuHeading>{t('Centrer sur la page')}</MenuHeading>
      {CENTRINGS.map(([direction, label]) => (
        <MenuItem key={direction} disabled={!count} onClick={() => centerFields?.(direction)}>
          {label}
        </MenuItem>
      ))}
      <ArrangeItems distributeHeading={t('Répartir (3 champs ou plus)')} count={count} onArrange={arrangeFields} />
    </>
  );
}

export const fieldArrangeMenu = (
  <Menu
    icon="alignLeft"
    label={t('Aligner')}
    title={t(
      'Sélectionner, centrer sur la page, aligner, répartir les champs (Ctrl + clic sur chacun ; le premier sert de référence)',
    )}
  >
    <FieldItems />
  </Menu>
);
