import { PLACEMENTS, type Placement } from '../../../core/printProfiles/printProfile';
import { Select } from '../../components/kit/controls/fields';
import { translated } from '../../components/kit/controls/listOptions';
import { t } from '../../i18n';

interface PlacementSelectProps {
  value: Placement;
  onChange(placement: Placement): void;
}

const OPTIONS = translated(PLACEMENTS);

export const PlacementSelect = (props: PlacementSelectProps) => (
  <Select label={t('Position')} options={OPTIONS} {...props} />
);
