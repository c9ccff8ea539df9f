import { type CustomStamp, newStampId } from '../../../core/comments/customStamp';
import { STAMP_MODELS, type StampModel } from '../../../core/comments/stampModels';
import { STAMP_COLORS } from '../../../core/comments/stampPresets';
import { stampLine } from '../../../core/comments/stamps';
import { type Rgb, sameColor } from '../../../core/geometry/color';
import { t } from '../../i18n';
import { authorState } from '../../state/comments/author';
import { loadIdentity } from '../../state/comments/identity';
import { useSlice } from '../../window/hooks';
import { MoreColors, Swatches } from '../kit/controls/ColorPicker';
import { Field, FieldGroup, Select } from '../kit/controls/fields';
import { StampPreview } from '../kit/pages/StampPreview';

interface TypedStamp {
  text: string;
  color: Rgb;
  model: StampModel | 'none';
}

export const NEW_TEXT_STAMP: TypedStamp = { text: '', color: STAMP_COLORS[0].color, model: 'dateTimeAuthor' };

/** The stamp's label is empty while nothing is typed. */
export const textStamp = ({ text, color, model }: TypedStamp): CustomStamp => ({
  id: newStampId(),
  label: text.trim().toUpperCase(),
  color,
  ...(model !== 'none' && { dynamic: true, model }),
});

const MODELS = [
  { value: 'none' as const, label: t('Aucune') },
  ...STAMP_MODELS.map(({ id, label }) => ({ value: id, label: t(label) })),
];

interface TextStampFieldsProps {
  typed: TypedStamp;
  onChange(typed: TypedStamp): void;
}

export function TextStampFields({ typed, onChange }: TextStampFieldsProps) {
  const { author } = useSlice(authorState);
  const { text, color, model } = typed;
  const changeColor = (color: Rgb) => onChange({ ...typed, color });
  const sample = textStamp(typed);
  return (
    <>
      <Field label={t('Texte du tampon')}>
        <input
          // biome-ignore lint/a11y/noAutofocus: one types at once
          autoFocus
          spellCheck
          placeholder={t('Ex. : VALIDÉ COMPTABILITÉ')}
          value={text}
          onChange={({ target }) => onChange({ ...typed, text: target.value })}
        />
      </Field>
      <FieldGroup label={t('Couleur')}>
        <Swatches label={t('Couleur')} swatches={STAMP_COLORS} value={color} onChange={changeColor} />
        <MoreColors
          value={color}
          inPalette={STAMP_COLORS.some(swatch => sameColor(swatch.color, color))}
          onChange={changeColor}
        />
      </FieldGroup>
      <Field
        label={t('Ligne ajoutée')}
        hint={
          model === 'none'
            ? undefined
            : t('Exemple : {line}', { line: stampLine(author, new Date(), loadIdentity(), model) })
        }
      >
        <Select
          title={t("Reprise de votre fiche d'identité (Fichier › Options › Général › Identité)")}
          value={model}
          options={MODELS}
          onChange={model => onChange({ ...typed, model })}
        />
      </Field>
      <div className="stamp-sample stamp-paper">
        {sample.label ? <StampPreview stamp={sample} /> : t('Aperçu du tampon')}
      </div>
    </>
  );
}
