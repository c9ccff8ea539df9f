/*
 * Edits the settings that do not depend on the selected section. Each control sends only its own
 * property to `change`, which has `changeSettings` work it into the draft and passes the result
 * on. Where an optional setting is absent, the control shows the value used in its place, and
 * nothing is written until the user changes it.
 */
import { changeSettings } from '../../../../core/decorations/draft/draft';
import type { HeaderFooterSettings } from '../../../../core/decorations/headerFooter';
import { DATE_FORMATS } from '../../../../core/document/dates';
import { t } from '../../../i18n';
import { ColorPicker } from '../../kit/controls/ColorPicker';
import { Checkbox, optionsOf, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import type { EditingProps } from './editing';

const FONTS = optionsOf({ helvetica: t('Helvetica (Arial)'), times: t('Times'), courier: t('Courier') });
/**
 * Formats are listed by their sample dates, not by their ids.
 */
const DATES = DATE_FORMATS.map(({ id, sample }) => ({ value: id, label: sample }));

/** Font, margins and dates: the same for all sections. */
export function LookFields({ draft, onChange }: EditingProps) {
  const { settings } = draft;
  // `margin` must come before the two defaults that read it. With a margin of 30 and no others,
  // top and bottom also show 30 and follow it; a top margin set to 50 stays 50 when the margin
  // changes. Defaults replace only undefined, so a margin of 0 stays 0.
  const { size, margin, marginTop = margin, marginBottom = margin, font = 'helvetica' } = settings;
  // Bold and italic are turned off with undefined, not false, so they read as never set. A size of
  // 0 is replaced by 9 before it gets here.
  const change = (part: Partial<HeaderFooterSettings>) => onChange(changeSettings(draft, part));
  return (
    <Row>
      <Select label={t('Police')} value={font} options={FONTS} onChange={font => change({ font })} />
      <label>
        {t('Taille')}
        <NumberField min={0} decimals={1} value={size} onChange={size => change({ size: size || 9 })} />
        pt
      </label>
      <Checkbox label={t('Gras')} checked={!!settings.bold} onChange={on => change({ bold: on || undefined })} />
      <Checkbox
        label={t('Italique')}
        checked={!!settings.italic}
        onChange={on => change({ italic: on || undefined })}
      />
      <ColorPicker value={settings.color} onChange={color => change({ color })} />
      <Select
        label={t('Dates')}
        value={settings.dateFormat ?? 'dd/mm/yyyy'}
        options={DATES}
        onChange={dateFormat => change({ dateFormat })}
      />
      <label title={t("Distance aux bords gauche et droit (et haut et bas, s'ils ne sont pas réglés à part).")}>
        {t('Marge')}
        <LengthInput base="pt" min={0} max={200} value={margin} onChange={margin => change({ margin })} />
      </label>
      <label title={t("Distance de l'en-tête au bord haut de la page.")}>
        {t('Haut')}
        <LengthInput base="pt" min={0} max={300} value={marginTop} onChange={marginTop => change({ marginTop })} />
      </label>
      <label title={t('Distance du pied de page au bord bas de la page.')}>
        {t('Bas')}
        <LengthInput
          base="pt"
          min={0}
          max={300}
          value={marginBottom}
          onChange={marginBottom => change({ marginBottom })}
        />
      </label>
    </Row>
  );
}
