/*
 * Offers the choices that make sense for PDF results: creation profile, colours, web, tags and
 * grey. Each control reports a single changed setting through `change`, and what is shown follows
 * from the settings that come back. The chosen standard can overrule two of them, the colour
 * profile and the removal of tags.
 */
import { needsTags } from '../../../../core/metadata/standard';
import { watchBatchOptions } from '../../../../core/watchFolder/watchBatchOptions';
import { t } from '../../../i18n';
import { ColorProfileSelect } from '../../kit/controls/ColorProfileSelect';
import { Checkbox, Field, Select } from '../../kit/controls/fields';
import { isChoiceGone, type Named, namedOptions, type WatchFieldsProps } from './watchFields';

interface PdfOptionsProps extends WatchFieldsProps {
  profiles: readonly Named[] | undefined;
  onTrouble(sentence: string): void;
}

/** Standards that have their own colours. */
const STANDARDS = ['pdfa', 'pdfx', 'pdfe'];

/**
 * Exported because a sequence hides the other options but may still need a new profile. It has no
 * trouble to report, hence the narrower props.
 */
export function ProfileChoice({ settings, change, profiles }: Omit<PdfOptionsProps, 'onTrouble'>) {
  // Undefined selects the first entry, the profile used for creations.
  const { profileId } = settings;
  return (
    <Field
      label={t('Profil de création (fichiers convertis)')}
      error={
        isChoiceGone(profileId, profiles)
          ? t(
              'Le profil choisi a été supprimé : aucun fichier n’est converti tant que vous n’en choisissez pas un autre, ou « celui des créations ».',
            )
          : null
      }
    >
      <Select
        value={profileId}
        options={namedOptions(t('celui des créations (ruban Conversion)'), profiles)}
        onChange={profileId => change({ profileId })}
      />
    </Field>
  );
}

export function PdfOptions({ settings, change, profiles, onTrouble }: PdfOptionsProps) {
  // The default matters for isFixed: 'pdf' is not among STANDARDS and leaves the colour profile
  // free, while 'pdfx' fixes it.
  const { format = 'pdf', colorProfile, web, removeTags, grayscale } = settings;
  // With tags required and removeTags true, the box is locked and shows unticked, though the
  // setting itself isn't touched here.
  const isTagged = needsTags(watchBatchOptions(settings));
  return (
    <>
      <ProfileChoice {...{ settings, change, profiles }} />
      <Field label={t('Profil de couleur')}>
        <ColorProfileSelect
          value={colorProfile ?? null}
          isFixed={STANDARDS.includes(format)}
          onChange={colorProfile => change({ colorProfile })}
          onTrouble={onTrouble}
        />
      </Field>
      <Checkbox label={t('Optimiser pour le Web')} checked={!!web} onChange={web => change({ web })} />
      <Checkbox
        label={t('Supprimer les balises')}
        title={isTagged ? t('La norme choisie demande ces balises') : undefined}
        disabled={isTagged}
        checked={!isTagged && !!removeTags}
        onChange={removeTags => change({ removeTags })}
      />
      <Checkbox
        label={t('Convertir en niveaux de gris')}
        checked={!!grayscale}
        onChange={grayscale => change({ grayscale })}
      />
    </>
  );
}
