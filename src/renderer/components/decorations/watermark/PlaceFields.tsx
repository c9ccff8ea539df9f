/*
 * Shows the settings that text and image watermarks share: opacity, angle, position, offset,
 * pages, mirroring, jitter, layering and when it is shown. Each field reads the current item and
 * sends back a small change with just what it touches, and the caller merges it into the draft.
 * Nothing is kept here.
 */
import { pagesOf } from '../../../../core/decorations/watermarkDraft';
import { t, ts } from '../../../i18n';
import { Checkbox, FieldGroup, optionsOf, Row, Select } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { PositionGrid } from '../PositionGrid';
import { RangeChoice } from '../RangeChoice';
import type { ItemProps } from './WatermarkDialog';

/**
 * The null entry stands for any angle not listed: 30 selects it, and the exact value is in the
 * number field beside it. Picking it by hand changes nothing, because onChange ignores null. The
 * labels are translated once, when the module loads.
 */
const ANGLES = [
  { value: 45, label: t('Diagonale montante (45°)') },
  { value: -45, label: t('Diagonale descendante (−45°)') },
  { value: 0, label: t('Horizontal') },
  { value: 90, label: t('Vertical') },
  { value: null, label: t('Autre') },
];
/**
 * The keys are the values that show can take; settings without one are displayed as always.
 */
const SHOWN = optionsOf({
  always: t('À l’écran et à l’impression'),
  screen: t('À l’écran seulement'),
  print: t('À l’impression seulement'),
});

/** Where a watermark stands, when, and how strong it is. */
export function PlaceFields({ item, change, pageCount }: ItemProps & { pageCount: number | undefined }) {
  // These defaults serve the display alone and aren't written back. They match what the fields
  // store: an offset of 0 or an unticked mirror or jitter is sent as undefined, which reads here
  // as 0 or off again.
  const { opacity, angle, position = 'mc', dx = 0, dy = 0, mirrorEven, jitter, behind, show } = item.settings;
  // Rounding hides floating-point remains: 0.29 × 100 is 28.999999999999996, and the field must
  // show 29.
  const percent = Math.round(opacity * 100);
  const setPercent = (percent: number) => change({ opacity: percent / 100 });
  // Common to both offset inputs, so that they keep the same unit and limits. Negative values go
  // left or down.
  const offset = { base: 'mm', min: -300, max: 300 } as const;
  // For the page range, the change carries range only when RangeChoice gives one, but the page
  // choice goes along as the second argument either way.
  return (
    <>
      <Row>
        {t('Opacité')}
        <input
          type="range"
          aria-label={t('Opacité')}
          min={5}
          max={100}
          value={percent}
          onChange={({ target }) => setPercent(Number(target.value))}
        />
        <NumberField aria-label={t('Opacité en pour cent')} min={5} max={100} value={percent} onChange={setPercent} />%
      </Row>
      <Row>
        <Select
          label={t('Angle')}
          value={ANGLES.some(({ value }) => value === angle) ? angle : null}
          options={ANGLES}
          onChange={angle => angle !== null && change({ angle })}
        />
        <NumberField
          aria-label={t('Angle en degrés')}
          min={-90}
          max={90}
          value={angle}
          onChange={angle => change({ angle })}
        />
        °
      </Row>
      <Row className="watermark-place">
        <FieldGroup label={t('Position')}>
          <PositionGrid
            label={t('Position du filigrane')}
            value={position}
            onChange={position => change({ position })}
          />
        </FieldGroup>
        <FieldGroup label={t('Décalage')}>
          <LengthInput
            {...offset}
            aria-label={t('Décalage horizontal')}
            title={t('Vers la droite')}
            suffix={false}
            value={dx}
            onChange={dx => change({ dx: dx || undefined })}
          />
          {' × '}
          <LengthInput
            {...offset}
            aria-label={t('Décalage vertical')}
            title={t('Vers le haut')}
            value={dy}
            onChange={dy => change({ dy: dy || undefined })}
          />
        </FieldGroup>
        <RangeChoice
          pageCount={pageCount}
          value={pagesOf(item)}
          onChange={(pages, range) => change(range ? { range } : {}, pages)}
        />
      </Row>
      <Checkbox
        label={t('Pages en vis-à-vis (miroir sur les pages paires)')}
        title={t('Pages paires : position et décalage en miroir, pour un document relié lu en vis-à-vis.')}
        checked={!!mirrorEven}
        onChange={on => change({ mirrorEven: on || undefined })}
      />
      <Row>
        <Checkbox
          label={t('Effet de cachet manuel')}
          title={t('Léger décalage et angle différents à chaque page, comme un tampon posé à la main.')}
          checked={!!jitter}
          onChange={on => change({ jitter: on || undefined })}
        />
        <Checkbox
          label={t('Derrière le contenu de la page')}
          checked={behind}
          onChange={behind => change({ behind })}
        />
      </Row>
      <Row
        title={t(
          'Un filigrane « impression seulement » n’apparaît que sur le papier ; « écran seulement » ne s’imprime pas (calque du PDF, respecté par les lecteurs courants).',
        )}
      >
        <Select
          label={ts('Afficher', 'Afficher (à l’écran ou à l’impression)')}
          value={show ?? 'always'}
          options={SHOWN}
          onChange={show => change({ show })}
        />
      </Row>
    </>
  );
}
