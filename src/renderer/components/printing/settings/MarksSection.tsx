/*
 * Renders the choices for crop marks, registration marks, colour bars and the description, all of
 * which are printed outside the pages. Values and edits pass through settingFields, as in the
 * other sections. Below the fields up to two hints appear: one when marks are wanted but the
 * narrowest margin is too small for them, and one that explains double crop marks. Both lengths
 * are kept in millimetres and converted for display only.
 */
import { wantsMarks } from '../../../../core/printing/printLayout';
import type { PrintLayoutSettings } from '../../../../core/printing/settings/layoutSettings';
import { t, ts } from '../../../i18n';
import { formatMeasure } from '../../../state/viewer/viewAids';
import { Checkbox, Field, optionsOf, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { useMeasureUnit } from '../../kit/useMeasureUnit';
import { Pairs } from './Pairs';
import { type SettingsProps, settingFields } from './settingFields';

const CROP_MARKS = optionsOf({
  // In Spanish, marks are feminine.
  none: ts('aucun', 'aucune'),
  simple: t('simples'),
  double: t('doubles (avec repères de fonds perdus)'),
});
const REGISTRATION_STYLES = optionsOf({
  circle: t('croix cerclée'),
  cross: t('croix'),
  target: t('cible'),
  star: t('étoile'),
});

/** In millimetres: with less, the marks are cut off. */
const ROOM_FOR_MARKS = 10;
/**
 * In millimetres too. It serves the text of the hint alone; changing it does not change where a
 * mark is drawn.
 */
const USUAL_BLEED = 3;

/** What helps a printer to cut and to check the sheets. */
export function MarksSection(props: SettingsProps) {
  const { settings } = props;
  const { choice, tick } = settingFields(props);
  // The unit in which the hints show their lengths; the comparison with the margins does not
  // depend on it.
  const unit = useMeasureUnit();
  // Without crop marks the box for inner marks is disabled but keeps its tick, and the style of
  // registration marks is shown only while these are on.
  const { cropMarks, registrationMarks } = settings;
  return (
    <Section icon="print" title={t('Repères d’imprimeur')}>
      <Pairs>
        <Field label={t('Traits de coupe')}>
          <Select {...choice('cropMarks')} options={CROP_MARKS} />
        </Field>
        <Checkbox
          label={t('Repères intérieurs')}
          title={t(
            'Traits de coupe aussi dans les blancs entre les pages (gouttières, près du dos), à chaque coin de page.',
          )}
          disabled={cropMarks === 'none'}
          {...tick('innerMarks')}
        />
      </Pairs>
      <Pairs>
        <Checkbox
          label={t('Description')}
          title={t('Document, numéro de feuille, recto ou verso et date, dans la marge du bas.')}
          {...tick('description')}
        />
        <Checkbox
          label={t('Barres de couleurs')}
          title={t(
            'Plages de gris (0 à 100 %) et d’encres cyan, magenta, jaune, noir et leurs mélanges, dans la marge du haut, pour contrôler le tirage.',
          )}
          {...tick('colorBars')}
        />
        <Checkbox
          label={t('Repères de montage')}
          title={t('Au milieu de chaque bord de la feuille, pour aligner recto, verso et couleurs.')}
          {...tick('registrationMarks')}
        />
        {registrationMarks && (
          <Select label={t('Style')} {...choice('registrationStyle')} options={REGISTRATION_STYLES} />
        )}
      </Pairs>
      {wantsMarks(settings) && leastMargin(settings) < ROOM_FOR_MARKS && (
        <p className="hint">
          {t('Les repères se placent dans les marges : prévoyez au moins {length}.', {
            length: formatMeasure(ROOM_FOR_MARKS, 'mm', unit),
          })}
        </p>
      )}
      {cropMarks === 'double' && (
        <p className="hint">
          {t(
            'Traits doubles : le second marque les fonds perdus, à {length}, ou à leur largeur dans le document (« Fonds perdus du document »).',
            { length: formatMeasure(USUAL_BLEED, 'mm', unit) },
          )}
        </p>
      )}
    </Section>
  );
}

/**
 * The result is compared with ROOM_FOR_MARKS and so has to be in millimetres. With separate edges
 * a single narrow one is enough for the hint: 15, 12, 5 and 15 give 5, which is below 10, whereas
 * a margin of exactly 10 gives no hint. Without marginEdges the four edge values are ignored,
 * whatever they still hold.
 */
function leastMargin(settings: PrintLayoutSettings) {
  const { marginEdges, margin, marginTop, marginRight, marginBottom, marginLeft } = settings;
  return marginEdges ? Math.min(marginTop, marginRight, marginBottom, marginLeft) : margin;
}
