import type { NamedColor } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';
import type { LinkStyle } from '../../../../core/links/newLink';
import { t } from '../../../i18n';
import { Swatches } from '../../kit/controls/ColorPicker';
import { Checkbox, optionsOf, Row, Select } from '../../kit/controls/fields';

const LINK_COLORS: readonly NamedColor[] = [
  { name: french('Bleu'), color: [0, 0, 1] },
  { name: french('Noir'), color: [0, 0, 0] },
  { name: french('Rouge'), color: [0.85, 0.1, 0.1] },
  { name: french('Vert'), color: [0.1, 0.55, 0.2] },
  { name: french('Orange'), color: [0.9, 0.5, 0] },
];

const WIDTHS = [
  { value: 1, label: t('trait fin') },
  { value: 2, label: t('trait moyen') },
  { value: 3, label: t('trait épais') },
] as const;

const DASHES = optionsOf<LinkStyle['dash']>({
  solid: t('plein'),
  dashed: t('pointillés'),
  underline: t('souligné'),
});

const HIGHLIGHTS = optionsOf<LinkStyle['highlight']>({
  invert: t('inverser'),
  outline: t('contour'),
  push: t('incrustation'),
  none: t('aucune surbrillance'),
});

interface LookFieldsProps {
  style: LinkStyle;
  onChange(style: LinkStyle): void;
}

export function LookFields({ style, onChange }: LookFieldsProps) {
  const change = (changed: Partial<LinkStyle>) => onChange({ ...style, ...changed });
  return (
    <>
      <Row>
        <Checkbox label={t('Cadre visible')} checked={style.visible} onChange={visible => change({ visible })} />
        <fieldset className="unframed" disabled={!style.visible}>
          <Swatches
            label={t('Couleur du cadre')}
            swatches={LINK_COLORS}
            value={style.color}
            onChange={color => change({ color })}
          />
          <Select
            aria-label={t('Épaisseur')}
            value={style.width}
            options={WIDTHS}
            onChange={width => change({ width })}
          />
          <Select
            aria-label={t('Style du trait')}
            value={style.dash}
            options={DASHES}
            onChange={dash => change({ dash })}
          />
        </fieldset>
      </Row>
      <Select
        label={t('Au clic')}
        value={style.highlight}
        options={HIGHLIGHTS}
        onChange={highlight => change({ highlight })}
      />
    </>
  );
}
