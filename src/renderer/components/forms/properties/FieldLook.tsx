import { type FieldAppearance, USUAL_BORDER } from '../../../../core/forms/fields/formField';
import { hexOf, type NamedColor, type Rgb } from '../../../../core/geometry/color';
import { french } from '../../../../core/i18n';
import { t } from '../../../i18n';
import { Field, type Option, optionsOf, Select } from '../../kit/controls/fields';
import { pointOptions } from '../../kit/controls/listOptions';

const LOOK_COLORS: readonly NamedColor[] = [
  { name: french('Gris'), color: USUAL_BORDER },
  { name: french('Noir'), color: [0, 0, 0] },
  { name: french('Bleu'), color: [0.13, 0.33, 0.7] },
  { name: french('Rouge'), color: [0.75, 0.13, 0.1] },
  { name: french('Vert'), color: [0.15, 0.5, 0.2] },
];

const BACKGROUNDS: readonly NamedColor[] = [
  { name: french('Blanc'), color: [1, 1, 1] },
  { name: french('Gris clair'), color: [0.93, 0.93, 0.93] },
  { name: french('Bleu clair'), color: [0.88, 0.92, 1] },
  { name: french('Jaune clair'), color: [1, 0.98, 0.8] },
];

const STYLES = optionsOf<NonNullable<FieldAppearance['borderStyle']>>({
  solid: t('Plein'),
  dashed: t('Pointillés'),
  beveled: t('Biseauté'),
  inset: t('Incrusté'),
  underline: t('Souligné'),
});

const FONTS = optionsOf<NonNullable<FieldAppearance['font']>>({
  Helvetica: 'Helvetica (Arial)',
  Times: 'Times',
  Courier: 'Courier',
});

interface ColorListProps {
  label: string;
  /** Before the colours: such as none. */
  first?: readonly { value: null | undefined; label: string }[];
  colors: readonly NamedColor[];
  value: Rgb | null | undefined;
  /** In the file: it stays among the choices. */
  inFile: Rgb | null | undefined;
  onChange(color: Rgb | null | undefined): void;
}

const colorKey = (color: Rgb | null | undefined) => (color ? hexOf(color) : color);

function ColorList({ label, first = [], colors, value, inFile, onChange }: ColorListProps) {
  const isNamed = (color: Rgb) => colors.some(named => colorKey(named.color) === colorKey(color));
  const own = inFile && !isNamed(inFile) ? [{ name: french('Celle du fichier'), color: inFile }] : [];
  const all = [...colors, ...own];
  const options: Option<string | null | undefined>[] = [
    ...first,
    ...all.map(({ name, color }) => ({ value: colorKey(color), label: t(name) })),
  ];
  return (
    <Field label={label}>
      <Select
        value={colorKey(value)}
        options={options}
        onChange={key =>
          onChange(
            key
              ? [inFile, ...all.map(({ color }) => color)].find(color => colorKey(color) === key)
              : (key as null | undefined),
          )
        }
      />
    </Field>
  );
}

interface FieldLookProps {
  /** What is ticked writes nothing. */
  isTicked: boolean;
  look: FieldAppearance;
  /** What the file says, of one of its fields. */
  inFile: FieldAppearance | undefined;
  onChange(look: FieldAppearance): void;
}

export function FieldLook({ isTicked, look, inFile, onChange }: FieldLookProps) {
  const change = (changed: { [Key in keyof FieldAppearance]?: FieldAppearance[Key] | undefined }) =>
    onChange({ ...look, ...changed } as FieldAppearance);
  const { borderWidth = 1, borderStyle = 'solid', textColor = [0, 0, 0] } = look;
  const ownFont = !!inFile && !inFile.font;
  const fonts: Option<FieldAppearance['font']>[] = ownFont
    ? [{ value: undefined, label: t('Celle du fichier (gardée)') }, ...FONTS]
    : FONTS;
  return (
    <div className="field-look">
      <ColorList
        label={t('Bordure')}
        first={[
          ...(inFile ? [] : [{ value: undefined, label: t('Grise (par défaut)') }]),
          { value: null, label: t('Aucune') },
        ]}
        colors={LOOK_COLORS}
        value={look.border}
        inFile={inFile?.border}
        onChange={border => change({ border, ...(border && !borderWidth && { borderWidth: 1 }) })}
      />
      <Field label={t('Épaisseur')}>
        <Select
          value={borderWidth}
          options={pointOptions([1, 2, 3], borderWidth)}
          onChange={borderWidth => change({ borderWidth })}
        />
      </Field>
      <Field label={t('Style')}>
        <Select value={borderStyle} options={STYLES} onChange={borderStyle => change({ borderStyle })} />
      </Field>
      <ColorList
        label={t('Fond')}
        first={[{ value: null, label: t('Transparent') }]}
        colors={BACKGROUNDS}
        value={look.background ?? null}
        inFile={inFile?.background}
        onChange={background => change({ background })}
      />
      {!isTicked && (
        <Field label={t('Police')}>
          <Select
            value={look.font ?? (ownFont ? undefined : 'Helvetica')}
            options={fonts}
            onChange={font => change({ font })}
          />
        </Field>
      )}
      <ColorList
        label={t('Couleur du texte')}
        colors={LOOK_COLORS}
        value={textColor}
        inFile={inFile?.textColor}
        onChange={textColor => textColor && change({ textColor })}
      />
    </div>
  );
}
