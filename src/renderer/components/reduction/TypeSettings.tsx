/*
 * Edits how one kind of picture is reduced: whether at all, to which resolution, above which
 * threshold, and by which method and compression. The values belong to the caller, and each edit
 * sends back a complete new settings object. Unticking the box hides the fields but keeps their
 * values, so ticking it again brings them back. Quality adds a slider for the compressions that
 * lose some.
 */
import { jpxRatio } from '../../../core/reduction/images/presets';
import type { ImageTypeSettings } from '../../../core/reduction/levels';
import { COMPRESSIONS, METHODS, readType } from '../../../core/reduction/optimizeChoice';
import { t } from '../../i18n';
import { Checkbox, Field, Row, Select } from '../kit/controls/fields';
import { translated } from '../kit/controls/listOptions';
import { NumberField } from '../kit/controls/NumberField';

interface TypeSettingsProps {
  title: string;
  value: ImageTypeSettings;
  onChange(value: ImageTypeSettings): void;
}

/** How one kind of pictures is reduced. */
export function TypeSettings({ title, value, onChange }: TypeSettingsProps) {
  const { on, dpi, above, method, compression } = value;
  // Merges without checking. That suits the fields whose control already limits them; the
  // resolution goes through readType instead, because changing it can also move the threshold: 500
  // typed beside a threshold of 300 gives 500 for both.
  const change = (changed: Partial<ImageTypeSettings>) => onChange({ ...value, ...changed });
  return (
    <fieldset className="section">
      <legend>
        <Checkbox label={<strong>{title}</strong>} checked={on} onChange={on => change({ on })} />
      </legend>
      {on ? (
        <>
          <Row
            title={t('Seules les images plus fines que le seuil sont réduites ; les autres restent telles quelles.')}
          >
            <label className="labelled">
              {t('Réduire à')}
              <NumberField
                // Without a `min`, an empty field counts as none and not as the least.
                aria-valuemin={50}
                max={600}
                step={10}
                value={dpi}
                onChange={dpi => onChange(readType({ ...value, dpi }))}
              />
              {t('ppp')}
            </label>
            <label className="labelled">
              {t('les images plus fines que')}
              <NumberField min={dpi} max={2400} step={10} value={above} onChange={above => change({ above })} />
              {t('ppp')}
            </label>
          </Row>
          <Field label={t('Méthode')}>
            <Select value={method} options={translated(METHODS)} onChange={method => change({ method })} />
          </Field>
          <Field label={t('Compression')}>
            <Select
              value={compression}
              options={translated(COMPRESSIONS)}
              onChange={compression => change({ compression })}
            />
          </Field>
          <Quality value={value} onChange={quality => change({ quality })} />
        </>
      ) : (
        <p className="hint">{t('Non coché : ces images restent telles quelles.')}</p>
      )}
    </fieldset>
  );
}

/**
 * quality is a fraction, from 0.1 to 1 on the slider, and onChange gives it back on the same
 * scale; percent serves for display alone.
 */
interface QualityProps {
  value: ImageTypeSettings;
  onChange(quality: number): void;
}

/** Nothing where no quality is lost. */
function Quality({ value: { compression, quality }, onChange }: QualityProps) {
  // With these two there is no quality to set, so the slider goes away, while the value stays in
  // the settings for when another compression is chosen.
  if (compression === 'jpx' || compression === 'zip') return null;
  // Rounding hides the binary remainder: 0.55 * 100 gives 55.00000000000001, which would otherwise
  // be shown.
  const percent = Math.round(quality * 100);
  // "jpx" has already left above, so this tells the lossy JPEG 2000 from what remains, which is
  // labelled as JPEG.
  const isJpx = compression === 'jpxlossy';
  const label = isJpx ? t('Qualité JPEG 2000') : t('Qualité JPEG');
  // The same text stands beside the slider and is read out through aria-valuetext, in place of the
  // bare fraction. For JPEG 2000 it adds the ratio that jpxRatio works out from the quality.
  const shown = isJpx
    ? t('{quality} % (taux 1:{ratio})', { quality: percent, ratio: Math.round(jpxRatio(quality)) })
    : `${percent} %`;
  return (
    <Row
      title={
        isJpx
          ? t(
              'Plus la qualité est basse, plus l’image est compressée (taille visée : pixels bruts divisés par le taux).',
            )
          : undefined
      }
    >
      <label className="labelled">
        {label}
        <input
          type="range"
          min={0.1}
          max={1}
          step={0.05}
          value={quality}
          aria-valuetext={shown}
          onChange={({ target }) => onChange(Number(target.value))}
        />
      </label>
      {shown}
    </Row>
  );
}
