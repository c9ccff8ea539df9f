/*
 * Turns a permissions object into boxes and reports each change as a new object, leaving the one
 * it was given untouched. The main rights are plain booleans, while print resolution and
 * accessibility count as granted unless they are explicitly false. The state belongs to the
 * caller, which must pass the new object back as `value` for the boxes to follow.
 */
import { assemblyOf, type Permissions } from '../../../core/pdf/encryption/permissions';
import { PERMISSION_LABELS } from '../../../core/protection/plans/labels';
import { t } from '../../i18n';
import { Checkbox, Row, Select } from '../kit/controls/fields';

interface PermissionChecksProps {
  value: Permissions;
  onChange(permissions: Permissions): void;
}

/**
 * `Object.keys` is typed as plain strings, hence the cast. The order of the labels is the order of
 * the boxes.
 */
const MAIN_RIGHTS = Object.keys(PERMISSION_LABELS) as (keyof typeof PERMISSION_LABELS)[];

/** What is granted, as boxes to tick. Every dialog that sets rights has them. */
export function PermissionChecks({ value, onChange }: PermissionChecksProps) {
  // High resolution is stored by leaving the field out. From `{ printing: true, highResolution:
  // false }`, choosing high gives `{ printing: true }`, and choosing low puts the false back.
  function setResolution(isHigh: boolean) {
    const { highResolution, ...others } = value;
    onChange(isHigh ? others : { ...others, highResolution: false });
  }
  // Same rule as for the resolution: granted means absent, and only a refusal is written down.
  function setAccessibility(isGranted: boolean) {
    const { accessibility, ...others } = value;
    onChange(isGranted ? others : { ...others, accessibility: false });
  }
  // Compared with false so that an absent field selects high resolution.
  const resolution = (
    <Select
      aria-label={t('Résolution d’impression')}
      title={t("Basse résolution : le document s'imprime à 150 ppp au plus (copie de qualité impossible).")}
      value={value.highResolution !== false}
      options={[
        { value: true, label: t('haute résolution') },
        { value: false, label: t('basse résolution seulement') },
      ]}
      onChange={setResolution}
    />
  );

  // The resolution list is shown only in the row of `printing`, and only while printing is
  // granted. Clearing that box keeps `highResolution` in the object, so the earlier choice is back
  // when printing is ticked again. Assembly, unlike resolution and accessibility, is stored as an
  // explicit boolean at the first click.
  return (
    <div className="choices">
      {MAIN_RIGHTS.map(right => (
        <Row key={right}>
          <Checkbox
            label={t(PERMISSION_LABELS[right])}
            checked={value[right]}
            onChange={isGranted => onChange({ ...value, [right]: isGranted })}
          />
          {right === 'printing' && value.printing && resolution}
        </Row>
      ))}
      <Checkbox
        label={t('Assemblage des pages (insérer, supprimer, faire pivoter, extraire)')}
        title={t(
          'Insérer, supprimer, faire pivoter, extraire ou réordonner des pages, créer des signets. Par défaut, suit la modification.',
        )}
        checked={assemblyOf(value)}
        onChange={assembly => onChange({ ...value, assembly })}
      />
      <Checkbox
        label={t('Accès des lecteurs d’écran (accessibilité)')}
        title={t(
          "Lecture du texte par les lecteurs d'écran des personnes malvoyantes. À laisser permis sauf raison particulière.",
        )}
        checked={value.accessibility !== false}
        onChange={setAccessibility}
      />
    </div>
  );
}
