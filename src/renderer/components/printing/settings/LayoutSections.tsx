/*
 * Puts the sections on layout together and shows those that the current settings call for. At each
 * render layoutFrom derives a poster and an imposition from the settings. The arrangement is shown
 * in any case, the sections on sheets, marks and saved settings need an imposition, and the order
 * of faces needs a two-sided one. All sections share the same settings and change, so an edit in
 * one can make another appear or go.
 */
import './LayoutSections.css';
import { isTwoSided } from '../../../../core/printing/imposition/backs';
import { posterGrid } from '../../../../core/printing/posterGrid';
import type { PosterOptions } from '../../../../core/printing/printLayout';
import { layoutFrom } from '../../../../core/printing/settings/layoutFrom';
import { t } from '../../../i18n';
import { Checkbox, Field, optionsOf, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { ArrangementSection } from './ArrangementSection';
import { MarksSection } from './MarksSection';
import { SavedSettings } from './SavedSettings';
import { SheetSection } from './SheetSection';
import { type SettingsProps, settingFields } from './settingFields';

export interface LayoutSectionsProps extends SettingsProps {
  /** The size of the first page to print, or of its part, in points. */
  firstPage: readonly [width: number, height: number] | undefined;
}

/** How the pages come onto sheets. */
export function LayoutSections({ settings, change, firstPage }: LayoutSectionsProps) {
  const { poster, imposition } = layoutFrom(settings, { title: '' });
  const props = { settings, change };
  return (
    <>
      <ArrangementSection {...props} posterSheets={poster && firstPage ? posterSheets(firstPage, poster) : 0} />
      {imposition && (
        <>
          <SheetSection {...props} />
          <MarksSection {...props} />
          {isTwoSided(imposition) && <FacesSection {...props} />}
          <SavedSettings {...props} />
        </>
      )}
    </>
  );
}

/** How many sheets a poster takes; none where the sheet has no room left, which the preview tells. */
function posterSheets([width, height]: readonly [number, number], poster: PosterOptions) {
  // A grid of 3 columns and 2 rows gives 6 sheets. An error from posterGrid is caught because this
  // runs while rendering, where it would take the dialog down; the 0 hides the hint instead.
  try {
    const { columns, rows } = posterGrid(width, height, poster);
    return columns * rows;
  } catch {
    return 0;
  }
}

/**
 * For two sheets the orders are front 1, back 1, front 2, back 2; then fronts 1 and 2, backs 1 and
 * 2; and last fronts 1 and 2, backs 2 and 1.
 */
const FACE_ORDERS = optionsOf({
  interleaved: t('recto, verso, feuille par feuille'),
  frontsFirst: t('tous les rectos, puis tous les versos'),
  frontsFirstReversed: t('tous les rectos, puis les versos à l’envers'),
});

function FacesSection(props: SettingsProps) {
  const { choice, tick } = settingFields(props);
  return (
    <Section icon="duplex" title={t('Recto verso')}>
      <Field label={t('Ordre des faces')}>
        <Select {...choice('faceOrder')} options={FACE_ORDERS} />
      </Field>
      <Checkbox
        label={t('Retourner le verso')}
        title={t("Verso tourné d'un demi-tour (retournement de la feuille par le petit côté).")}
        {...tick('flipBack')}
      />
    </Section>
  );
}
