/*
 * Edits how a web page is laid on its sheets: orientation, margins, fit to the width, turn to
 * landscape, one long page. It keeps no options itself: the controls read them from the props and
 * report the changed keys, which the caller merges. Whether the page may turn is derived anew at
 * each render from three other options.
 */
import { webMargins } from '../../../../core/creation/webSheet';
import { UNIT_SHORT } from '../../../../core/geometry/lengths';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { Checkbox, FieldGroup, RadioGroup, Row } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import type { OptionFieldsProps } from './LinkFields';

const ORIENTATIONS = [
  { value: false, label: t('Portrait') },
  { value: true, label: t('Paysage') },
];
const SIDES = [
  { side: 'top', label: t('Haut') },
  { side: 'bottom', label: t('Bas') },
  { side: 'left', label: t('Gauche') },
  { side: 'right', label: t('Droite') },
] as const;
/** In per cent. */
const USUAL_THRESHOLD = 70;

/** How the page lies on its sheets. */
export function SheetFields({ options, onChange }: OptionFieldsProps) {
  const { landscape = false, fitWidth = false, singlePage = false, landscapeBelow } = options;
  const unit = useMeasureUnit();
  // These are the margins in force, one number for each side, and both the fields and `setMargin`
  // start from them.
  const margins = webMargins(options);
  // The turn needs an upright sheet, a page fitted to its width and a cut into sheets. If one of
  // these goes, the box is disabled and shown without its tick, but `landscapeBelow` stays in the
  // options, so the threshold is there again when the condition returns.
  const mayTurn = !landscape && fitWidth && !singlePage;
  // There is no default for the threshold, as its absence means that the page doesn't turn.
  // Ticking the box sets 70 and unticking sets undefined. In the number field a typed 5 becomes
  // 10, and a typed 0 becomes 70.
  const turns = mayTurn && !!landscapeBelow;

  // Reports all four margins even though one was typed, so the other sides are fixed at what is
  // shown. With 10 on all sides, a left margin of 25 gives 10, 10, 25, 10 for top, bottom, left
  // and right.
  function setMargin(side: keyof typeof margins, typed: number) {
    const changed = { ...margins };
    changed[side] = typed;
    const { top, bottom, left, right } = changed;
    onChange({ marginTop: top, marginBottom: bottom, marginLeft: left, marginRight: right });
  }

  return (
    <>
      <RadioGroup
        label={t('Orientation')}
        value={landscape}
        options={ORIENTATIONS}
        onChange={landscape => onChange({ landscape })}
      />
      <FieldGroup label={t('Marges ({unit})', { unit: UNIT_SHORT[unit] })}>
        {SIDES.map(({ side, label }) => (
          <label key={side}>
            {label}
            <LengthInput
              base="mm"
              suffix={false}
              style={{ width: 64 }}
              value={margins[side]}
              min={0}
              max={40}
              onChange={typed => setMargin(side, typed)}
            />
          </label>
        ))}
      </FieldGroup>
      <Checkbox
        label={t('Adapter à la largeur de la feuille')}
        checked={fitWidth}
        onChange={fitWidth => onChange({ fitWidth })}
      />
      <Row>
        <Checkbox
          label={t('Passer en paysage si la page doit être réduite sous')}
          disabled={!mayTurn}
          checked={turns}
          onChange={turns => onChange({ landscapeBelow: turns ? USUAL_THRESHOLD : undefined })}
        />
        <NumberField
          aria-label={t('Passer en paysage si la page doit être réduite sous')}
          style={{ width: 64 }}
          disabled={!turns}
          value={landscapeBelow || USUAL_THRESHOLD}
          min={0}
          max={99}
          aria-valuemin={10}
          onChange={typed => onChange({ landscapeBelow: typed ? clamp(typed, 10, 99) : USUAL_THRESHOLD })}
        />
        %
      </Row>
      <Checkbox
        label={t('Une seule longue page (sans coupure)')}
        checked={singlePage}
        onChange={singlePage => onChange({ singlePage })}
      />
    </>
  );
}
