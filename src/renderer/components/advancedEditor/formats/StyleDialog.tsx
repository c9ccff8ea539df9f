/*
 * Edits one personal style, whether new or already saved. The style to start from is put in a
 * shared slice before the dialog opens, and the dialog works on its own copy from then on. Each
 * field writes into that copy, and an empty field writes undefined, by which the style leaves the
 * matter open. Only the answer button hands the copy on to be saved.
 */
import { useEffect, useState } from 'react';
import { type CustomStyle, MOST_NAME } from '../../../../core/advancedEditor/textRules/customStyles';
import { t } from '../../../i18n';
import { listFonts, textStyles } from '../../../state/typing/textStyles';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Swatches } from '../../kit/controls/ColorPicker';
import { Checkbox, Field, FieldGroup, type Option, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { STANDARD_FAMILIES } from '../../kit/controls/standardFamilies';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { selectOnEntry } from '../../kit/keys/focus';
import type { EditorDialogProps } from '../dialogs';
import { ALIGNS, lineHeights } from './choices';
import { saveStyle, styleEditing } from './customStyles';
import { PointsField } from './PointsField';
import { LETTER_COLORS } from './paragraphColors';
import { CM } from './paragraphValues';

/** What a field leaves as the paragraph has it is absent in the style. */
export function StyleDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  // The slice is read at the first render only, so later changes to it do not overwrite what the
  // user has entered.
  const [style, setStyle] = useState(() => app.get(styleEditing).style);
  const installed = useSlice(textStyles, ({ installed }) => installed);
  // Asks for the installed fonts when the dialog opens. The void matters: an effect may return
  // only a cleanup function or nothing, and the result of the call is neither of these to rely on.
  useEffect(() => void listFonts(app), [app]);
  // Nothing to edit means nothing to show. It stands after the hooks, whose order has to stay the
  // same at each render.
  if (!style) return null;

  // The type admits undefined for each key, so that a field can clear its setting. The spread then
  // overwrites the old value with undefined, which the cast lets pass as a style.
  const change = (changed: { [Key in keyof CustomStyle]?: CustomStyle[Key] | undefined }) =>
    setStyle({ ...style, ...changed } as CustomStyle);
  // Trimmed for the check and for saving only. The input shows the untrimmed name, otherwise a
  // space typed between two words would vanish at once.
  const name = style.name.trim();
  // Unticked becomes undefined and not false: the style then does not speak of bold at all, and
  // the printed letters of the paragraph decide.
  const flag = (key: 'bold' | 'italic' | 'underline', label: string) => (
    <Checkbox label={label} checked={!!style[key]} onChange={isOn => change({ [key]: isOn || undefined })} />
  );
  // Rounded to a tenth of a point, so 28.346 is kept as 28.3. A value such as 0.04 rounds to 0 and
  // becomes undefined, as an indent of zero does.
  const length = (key: 'indent' | 'rightIndent' | 'firstIndent', label: string, min = 0) => (
    <Field label={label}>
      <LengthInput
        base="pt"
        min={min}
        max={10 * CM}
        value={style[key] ?? 0}
        onChange={length => change({ [key]: Math.round(length * 10) / 10 || undefined })}
      />
    </Field>
  );
  // A space of 0 is stored as undefined. When the style is applied, that removes a space the
  // paragraph had.
  const space = (key: 'spaceBefore' | 'spaceAfter', label: string) => (
    <PointsField label={label} value={style[key] ?? 0} onChange={space => change({ [key]: space || undefined })} />
  );
  // The dialog closes without waiting for the save, which may go on to restyle many paragraphs and
  // reports its outcome by itself.
  const give = () => {
    onClose();
    void saveStyle(app, { ...style, name });
  };

  // The refusal is a message while the trimmed name is empty and false otherwise. The size field
  // shows 0 for a style without a size, and an entry below 1 clears the size again.
  return (
    <Dialog
      title={t('Style personnel')}
      onClose={onClose}
      answer={{ label: t('Enregistrer le style'), give, refusal: !name && t('Donnez un nom au style.') }}
    >
      <Field label={t('Nom')}>
        <input
          autoFocus
          maxLength={MOST_NAME}
          value={style.name}
          onFocus={selectOnEntry}
          onChange={event => change({ name: event.target.value })}
        />
      </Field>
      <Section icon="text" title={t('Police')}>
        <Row>
          <Field label={t('Police')}>
            <Select
              value={style.family}
              options={fontOptions(installed, style.family)}
              onChange={family => change({ family })}
            />
          </Field>
          <PointsField
            label={t('Taille')}
            max={500}
            step={0.5}
            decimals={1}
            value={style.size ?? 0}
            onChange={size => change({ size: size >= 1 ? size : undefined })}
          />
        </Row>
        <Row>
          {flag('bold', t('Gras'))}
          {flag('italic', t('Italique'))}
          {flag('underline', t('Souligné'))}
        </Row>
        <FieldGroup label={t('Couleur')}>
          <Swatches
            label={t('Couleur du texte')}
            swatches={LETTER_COLORS}
            value={style.color}
            onChange={color => change({ color })}
          />
        </FieldGroup>
      </Section>
      <Section icon="layout" title={t('Paragraphe')}>
        <Row>
          <Field label={t('Alignement')}>
            <Select
              value={style.align}
              options={[{ value: undefined, label: t('Celui du paragraphe') }, ...ALIGNS]}
              onChange={align => change({ align })}
            />
          </Field>
          <Field label={t('Interligne')}>
            <Select
              value={style.lineHeight}
              options={lineHeights(style.lineHeight)}
              onChange={lineHeight => change({ lineHeight })}
            />
          </Field>
        </Row>
        <Row>
          {length('indent', t('Retrait à gauche'))}
          {length('rightIndent', t('Retrait à droite'))}
        </Row>
        {length('firstIndent', t('Première ligne (négatif : retrait négatif)'), -5 * CM)}
        <Row>
          {space('spaceBefore', t('Espace avant'))}
          {space('spaceAfter', t('Espace après'))}
        </Row>
      </Section>
      <p className="hint">{t('Le style est gardé sur ce poste pour les prochaines sessions de l’éditeur avancé.')}</p>
    </Dialog>
  );
}

/**
 * The id is widened to string so that it can be compared with font names of any origin.
 */
const STANDARD = STANDARD_FAMILIES.map(({ id, label }) => ({ value: id as string, label }));

/** A family that is not installed here stays among them. */
function fontOptions(installed: readonly string[], present: string | undefined): Option<string | undefined>[] {
  // No family at all counts as listed, since the first option stands for it.
  const isListed = !present || installed.includes(present) || STANDARD.some(({ value }) => value === present);
  // An unlisted family goes between the standard ones and the installed ones. Without it the
  // select would have no option for the style's own value.
  return [
    { value: undefined, label: t('Celle du paragraphe') },
    ...STANDARD,
    ...[...(isListed ? [] : [present]), ...installed].map(value => ({ value, label: value })),
  ];
}
