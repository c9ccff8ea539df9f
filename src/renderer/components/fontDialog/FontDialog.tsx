import { useEffect, useRef, useState } from 'react';
import { loadFaces, textWidth } from '../../../core/addedObjects/textRuns';
import { PALETTE } from '../../../core/comments/palette';
import { type Rgb, sameColor } from '../../../core/geometry/color';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import type { FontQuestion } from '../../state/typing/fontDialog';
import { MoreColors, Swatches } from '../kit/controls/ColorPicker';
import { Checkbox, Field, FieldGroup, optionsOf, RadioGroup, Row, Select } from '../kit/controls/fields';
import { numberText } from '../kit/controls/listOptions';
import { NumberField } from '../kit/controls/NumberField';
import { Proposals } from '../kit/controls/Proposals';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { PROPOSING, selectOnEntry } from '../kit/keys/focus';
import { whenFound } from '../kit/whenFound';
import { fontChanges, matchFamily } from './fontChanges';

const UNDERLINES = optionsOf({
  single: t('trait simple'),
  double: t('double'),
  thick: t('épais'),
  dotted: t('pointillé'),
  dashed: t('tirets'),
});

const SCRIPTS = [
  { value: undefined, label: t('Normal') },
  { value: 'super' as const, label: t('Exposant') },
  { value: 'sub' as const, label: t('Indice') },
];

const MOST_SIZE = 500;

type Change = (part: { [Key in keyof TextStyle]?: TextStyle[Key] | undefined }) => void;

interface FontDialogProps extends FontQuestion {
  onClose(): void;
}

/** All that letters can look like. Nothing changes before it is applied. */
export default function FontDialog({ style: before, families, apply, onClose }: FontDialogProps) {
  const [style, setStyle] = useState(before);
  const change: Change = part => setStyle(style => compact({ ...style, ...part }) as TextStyle);

  // The text may have a font that this computer doesn't: it can keep it.
  const entries = families.some(({ id }) => id === before.family)
    ? families
    : [...families, { id: before.family, label: before.family }];
  const labelOf = (family: string) => entries.find(({ id }) => id === family)?.label ?? family;
  const [typedFamily, typeFamily] = useState(() => labelOf(before.family));
  const family = matchFamily(typedFamily, entries);
  const field = useRef<HTMLInputElement>(null);

  function give() {
    const patch = fontChanges(before, { ...style, family: family ?? before.family });
    onClose();
    if (Object.keys(patch).length) apply(patch);
  }

  return (
    <Dialog title={t('Police')} onClose={onClose} answer={{ label: t('Appliquer'), give, disabled: !family }}>
      <Row>
        <Field
          label={t('Police')}
          error={family ? null : t('Police inconnue sur ce poste : choisissez-la dans la liste.')}
        >
          <input
            {...PROPOSING}
            ref={field}
            value={typedFamily}
            onFocus={selectOnEntry}
            onChange={event => typeFamily(event.target.value)}
          />
        </Field>
        <Proposals
          field={field}
          text={typedFamily}
          write={typeFamily}
          entries={entries.map(({ label }) => label)}
          byClick
        />
        <Field label={t('Taille')}>
          <Row>
            <NumberField
              aria-label={t('Taille')}
              value={style.size}
              step={0.5}
              decimals={1}
              aria-valuemin={1}
              aria-valuemax={MOST_SIZE}
              onChange={size => size >= 1 && size <= MOST_SIZE && change({ size })}
            />
            pt
          </Row>
        </Field>
      </Row>
      <Effects style={style} change={change} />
      <Section icon="text" title={t('Espacement')}>
        <Row>
          <FieldGroup
            label={t('Espacement des caractères')}
            title={t('Écart ajouté entre deux caractères ; négatif : texte resserré.')}
          >
            <NumberField
              aria-label={t('Espacement des caractères')}
              value={style.charSpacing ?? 0}
              min={-5}
              max={20}
              step={0.1}
              decimals={1}
              precision={2}
              onChange={spacing => change({ charSpacing: spacing || undefined })}
            />
            pt
          </FieldGroup>
          <FieldGroup label={t('Échelle')} title={t('Largeur des caractères, sans changer leur hauteur.')}>
            <NumberField
              aria-label={t('Échelle')}
              value={style.hScale ?? 100}
              min={25}
              max={400}
              step={5}
              onChange={scale => change({ hScale: scale === 100 ? undefined : scale })}
            />
            %
          </FieldGroup>
        </Row>
      </Section>
      <SampleWidth style={family ? { ...style, family } : style} />
      <p className="hint">
        {t(
          'S’applique au texte sélectionné dans la saisie ; sinon à tout le texte du cadre ou du paragraphe sélectionné, ou au prochain texte ajouté.',
        )}
      </p>
    </Dialog>
  );
}

function Effects({ style, change }: { style: TextStyle; change: Change }) {
  const { bold, italic, underline, underlineStyle, strike, outline, script } = style;
  return (
    <Section icon="text" title={t('Effets')}>
      <Row>
        <Checkbox label={t('Gras')} checked={bold} onChange={bold => change({ bold })} />
        <Checkbox label={t('Italique')} checked={italic} onChange={italic => change({ italic })} />
        <Checkbox label={t('Barré')} checked={!!strike} onChange={strike => change({ strike })} />
      </Row>
      <Row>
        <Checkbox label={t('Souligné')} checked={!!underline} onChange={underline => change({ underline })} />
        {underline && (
          <Select
            aria-label={t('Style du soulignement')}
            value={underlineStyle ?? 'single'}
            options={UNDERLINES}
            onChange={kind => change({ underlineStyle: kind === 'single' ? undefined : kind })}
          />
        )}
      </Row>
      <Row>
        <Checkbox
          label={t('Contour')}
          checked={!!outline}
          onChange={outline => change({ outline, ...(!outline && { outlineColor: undefined }) })}
        />
        {outline && <OutlineColor style={style} onChange={outlineColor => change({ outlineColor })} />}
      </Row>
      <RadioGroup label={t('Position')} value={script} options={SCRIPTS} onChange={script => change({ script })} />
    </Section>
  );
}

interface OutlineColorProps {
  style: TextStyle;
  onChange(color: Rgb | undefined): void;
}

function OutlineColor({ style: { outlineColor, color }, onChange }: OutlineColorProps) {
  const inPalette = !outlineColor || PALETTE.some(({ color }) => sameColor(color, outlineColor));
  return (
    <FieldGroup label={t('Couleur du trait')} title={t('Couleur du trait du contour')}>
      <button
        type="button"
        className="plain"
        aria-pressed={!outlineColor}
        title={t('Celle du texte : lettres creuses')}
        onClick={() => onChange(undefined)}
      >
        ∅
      </button>
      <Swatches
        label={t('Couleur du trait du contour')}
        swatches={PALETTE}
        titleOf={name => t('{name} : lettres remplies de la couleur du texte, tour de cette couleur', { name })}
        value={outlineColor as Rgb}
        onChange={onChange}
      />
      <MoreColors
        label={t('Autre couleur du trait…')}
        value={outlineColor ?? color}
        inPalette={inPalette}
        onChange={onChange}
      />
    </FieldGroup>
  );
}

/** As it will be written: an installed font is read before its letters are measured. */
function SampleWidth({ style }: { style: TextStyle }) {
  const [width, setWidth] = useState<number>();
  const sample = t('Délibération du conseil municipal');
  useEffect(
    () =>
      whenFound(
        loadFaces(style).then(() => textWidth(sample, style)),
        setWidth,
      ),
    [style, sample],
  );
  return (
    <p className="hint">
      {width !== undefined &&
        t('Aperçu : largeur de « {sample} » {width} pt.', { sample, width: numberText(Math.round(width)) })}
    </p>
  );
}
