/*
 * Offers the places as toggle buttons of which the one equal to `value` is pressed. The choice is
 * held by the caller: a click only reports a position, and the grid changes when the new value
 * comes back.
 */
import './PositionGrid.css';
import type { Position } from '../../../core/decorations/position';
import { t } from '../../i18n';

/**
 * Rows from the top, each from left to right; the buttons, and so the Tab key, follow this order.
 * The buttons are empty, so the name serves as both tooltip and label.
 */
const POSITIONS: readonly (readonly [Position, string])[] = [
  ['tl', t('En haut à gauche')],
  ['tc', t('En haut, centré')],
  ['tr', t('En haut à droite')],
  ['ml', t('Au milieu à gauche')],
  ['mc', t('Au centre')],
  ['mr', t('Au milieu à droite')],
  ['bl', t('En bas à gauche')],
  ['bc', t('En bas, centré')],
  ['br', t('En bas à droite')],
];

interface PositionGridProps {
  label: string;
  value: Position;
  onChange(position: Position): void;
}

/** Nine places on the page as it is seen. */
export const PositionGrid = ({ label, value, onChange }: PositionGridProps) => (
  // biome-ignore lint/a11y/useSemanticElements: a frame is not wanted
  <div className="position-grid" role="group" aria-label={label}>
    {POSITIONS.map(([position, name]) => (
      <button
        key={position}
        type="button"
        title={name}
        aria-label={name}
        aria-pressed={position === value}
        onClick={() => onChange(position)}
      />
    ))}
  </div>
);
