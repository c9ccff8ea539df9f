import './LayoutSections.css';
import { isTwoSided } from '../../../../core/printing/settings/layoutFrom';
import { t } from '../../../i18n';
import { Checkbox, Field, optionsOf, Select } from '../../kit/fields';
import { Section } from '../../kit/Section';
import { ArrangementSection } from './ArrangementSection';
import { MarksSection } from './MarksSection';
import { loadFormats, saveFormats } from './printSettings';
import { SavedSettings } from './SavedSettings';
import { SheetSection } from './SheetSection';
import { type SettingsProps, settingFields } from './settingFields';
import { useStoredMap } from './useStoredMap';

export interface LayoutSectionsProps extends SettingsProps {
  /** The displayed size of the first page to print, in points. */
  firstPage: readonly [width: number, height: number] | undefined;
}

/** How the pages come onto sheets. */
export function LayoutSections({ settings, change }: LayoutSectionsProps) {
  const [formats, editFormats] = useStoredMap(loadFormats, saveFormats);
  const props = { settings, change, formats, editFormats };
  return (
    <>
      <ArrangementSection {...props} posterSheets={0} />
      {settings.layout !== 'single' && (
        <>
          <SheetSection {...props} />
          <MarksSection {...props} />
          {isTwoSided(settings) && <FacesSection {...props} />}
          <SavedSettings {...props} />
        </>
      )}
    </>
  );
}

const FACE_ORDERS = optionsOf({
  interleaved: t('recto, verso, feuille par feuille'),
  frontsFirst: t('tous les rectos, puis tous les versos'),
  frontsFirstReversed: t('tous les rectos, puis les versos à l’envers'),
});

function FacesSection(props: SettingsProps) {
  const { choice, tick } = settingFields(props);
  return (
    <Section title={t('Recto verso')}>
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
