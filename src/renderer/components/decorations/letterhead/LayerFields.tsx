/*
 * Form for one layer that keeps no state of its own: it shows what `layer` holds and reports the
 * changed fields through `onChange`, for the caller to merge. Scale and opacity are both shown as
 * percentages but stored differently, scale as a percentage and opacity as a fraction, and both
 * pass through a core function on the way out.
 */
import type { OverlayLayer } from '../../../../core/decorations/overlays';
import { layerOpacity, layerScale } from '../../../../core/decorations/settleOverlay';
import { t } from '../../../i18n';
import { Checkbox, Field, FieldGroup, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { Section } from '../../kit/dialogs/Section';

interface LayerFieldsProps {
  layer: OverlayLayer;
  /** Of the layers that the document has. */
  names: readonly string[];
  onChange(part: Partial<OverlayLayer>): void;
}

/** How a page is imported as a layer. */
export function LayerFields({ layer, names, onChange }: LayerFieldsProps) {
  // The defaults only fill the inputs. Nothing is reported until a control changes, so a layer
  // without `scale` shows 100 and still has none.
  const { name, group = '', existing = false, scale = 100, offset, rotation, opacity, keepLayers } = layer;
  // The offset is stored as one pair, so each length input sends both numbers: setting the
  // horizontal one to 10 while `up` is 5 gives [10, 5].
  const [right, up] = offset;
  // An existing layer must be one the document has, so ticking the box replaces an unknown name
  // with the first one listed. With names ['A', 'B'] and the name 'C', it sends { existing: true,
  // name: 'A' }; with the name 'B' it sends only `existing`. Unticking leaves the name alone. The
  // cast holds because the box is rendered only when `names` has an entry.
  const join = (existing: boolean) =>
    onChange({ existing, ...(existing && !names.includes(name) && { name: names[0] as string }) });
  return (
    <Section icon="duplex" title={t('Calque')}>
      <Row>
        <Field label={t('Nom du calque')}>
          <input value={name} onChange={event => onChange({ name: event.target.value })} />
        </Field>
        <Field label={t('Groupe')}>
          <input value={group} placeholder={t('(aucun)')} onChange={event => onChange({ group: event.target.value })} />
        </Field>
      </Row>
      {names.length > 0 && (
        <Row>
          <Checkbox label={t('Ajouter à un calque existant')} checked={existing} onChange={join} />
          <Select
            aria-label={t('Ajouter à un calque existant')}
            value={name}
            options={names.map(name => ({ value: name, label: name }))}
            disabled={!existing}
            onChange={name => onChange({ name })}
          />
        </Row>
      )}
      <Row className="overlay-measures">
        <FieldGroup label={t('Taille')}>
          <NumberField
            aria-label={t('Taille')}
            aria-valuemin={5}
            aria-valuemax={400}
            step={5}
            value={scale}
            onChange={percent => onChange({ scale: layerScale(percent) })}
          />
          %
        </FieldGroup>
        <FieldGroup label={t('Décalage')}>
          <LengthInput
            base="mm"
            suffix={false}
            aria-label={t('Décalage horizontal')}
            value={right}
            onChange={right => onChange({ offset: [right, up] })}
          />
          <LengthInput
            base="mm"
            aria-label={t('Décalage vertical')}
            value={up}
            onChange={up => onChange({ offset: [right, up] })}
          />
        </FieldGroup>
        <FieldGroup label={t('Rotation')}>
          <NumberField
            aria-label={t('Rotation')}
            min={-360}
            max={360}
            value={rotation}
            onChange={rotation => onChange({ rotation })}
          />
          °
        </FieldGroup>
        <FieldGroup label={t('Opacité')}>
          <NumberField
            aria-label={t('Opacité')}
            aria-valuemin={5}
            aria-valuemax={100}
            step={5}
            value={opacity * 100}
            onChange={percent => onChange({ opacity: layerOpacity(percent) })}
          />
          %
        </FieldGroup>
      </Row>
      <Checkbox
        label={t('Importer aussi les calques de la page (rangés sous ce calque)')}
        checked={keepLayers}
        onChange={keepLayers => onChange({ keepLayers })}
      />
    </Section>
  );
}
