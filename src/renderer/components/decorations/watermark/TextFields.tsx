/*
 * Shows the fields of a text watermark: the text with its variables, font, size, style and color.
 * They hold no state: values come from the item's settings, and each edit goes back through
 * change.
 */
import { MOST_LETTERS } from '../../../../core/decorations/validWatermark';
import { t } from '../../../i18n';
import { ColorPicker } from '../../kit/controls/ColorPicker';
import { Checkbox, Field, Row, Select } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import type { ItemProps } from './WatermarkDialog';

/**
 * Helvetica is the absence of a font setting, hence undefined as its value.
 */
const FONTS = [
  { value: undefined, label: 'Helvetica' },
  { value: 'times', label: 'Times' },
  { value: 'courier', label: 'Courier' },
];
/**
 * In points. Stored when the size field gives 0 or nothing, so the size of a watermark can't
 * become 0 from here.
 */
const USUAL_SIZE = 72;

export function TextFields({ item: { settings }, change }: ItemProps) {
  // Bold is on unless the settings say otherwise, so unticking it has to store false. Italic and
  // outline are off by default, and unticking them stores undefined instead.
  const { text, font, size, bold = true, italic = false, outline = false, color } = settings;
  return (
    <>
      <Field label={t('Texte du filigrane')}>
        <input
          type="text"
          spellCheck
          maxLength={MOST_LETTERS}
          value={text}
          onChange={({ target }) => change({ text: target.value })}
        />
      </Field>
      <p className="hint">
        {t('Variables :')} {'{page}'} {t('numéro de page,')} {'{pages}'} {t('nombre de pages,')} {'{date}'}, {'{time}'},{' '}
        {'{title}'} {t('titre du document.')}
      </p>
      <Row>
        <Select label={t('Police')} value={font} options={FONTS} onChange={font => change({ font })} />
        <label>
          {t('Taille')}
          <NumberField min={0} max={300} value={size} onChange={size => change({ size: size || USUAL_SIZE })} />
          {' pt'}
        </label>
        <Checkbox label={t('Gras')} checked={bold} onChange={bold => change({ bold })} />
        <Checkbox label={t('Italique')} checked={italic} onChange={on => change({ italic: on || undefined })} />
        <Checkbox
          label={t('Contour seul')}
          title={t('Lettres creuses : seul leur contour est tracé.')}
          checked={outline}
          onChange={on => change({ outline: on || undefined })}
        />
        <ColorPicker value={color} onChange={color => change({ color })} />
      </Row>
    </>
  );
}
