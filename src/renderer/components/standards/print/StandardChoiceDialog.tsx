/*
 * Asks for a print standard and, where the standard embeds one, an output profile. The picked
 * profile outlives a change of standard, while `used` is the part of it that counts for the
 * present one. A profile is checked twice: when it is picked, to see whether it is a printer's at
 * all, and at each render against the chosen standard. Only the second check disables the save
 * button, and `onChoose` receives the standard with the profile in use.
 */
import { useState } from 'react';
import { PRINT_STANDARDS, type PrintStandard, STANDARD_INFO } from '../../../../core/metadata/standard';
import { checkOutputProfile } from '../../../../core/standards/copies/checkOutputProfile';
import { embedsProfile, type OutputProfile, type PrintCopy } from '../../../../core/standards/copies/printCopy';
import { t } from '../../../i18n';
import { pickImageFile } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { RadioGroup, Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

interface StandardChoiceDialogProps {
  onChoose(standard: PrintStandard, options: Pick<PrintCopy, 'profile'>): void;
  onClose(): void;
}

/**
 * The record is keyed by `PrintStandard`, so a standard added to that type does not compile until
 * it has a sentence here. The texts are translated once, when the module loads.
 */
const PURPOSE: Readonly<Record<PrintStandard, string>> = {
  'X-1a': t('Impression : CMJN et tons directs seulement, sans transparence'),
  'X-3': t('Impression : couleurs caractérisées (CMJN, RVB avec profil), sans transparence'),
  'X-4': t('Impression moderne : transparence et calques permis, profil incorporé'),
  'X-4p': t('Comme PDF/X-4, profil de sortie désigné sans être incorporé'),
  'X-5g': t('Comme PDF/X-4, contenus graphiques externes permis'),
  'X-5pg': t('Comme PDF/X-5g, profil de sortie désigné sans être incorporé'),
  'E-1': t('Documents techniques et d’ingénierie (plans, notices)'),
  USPTO: t(
    'Dépôt à l’office américain des brevets : Lettre US ou A4, polices incorporées, sans commentaire ni pièce jointe',
  ),
};

const STANDARDS = PRINT_STANDARDS.map(value => ({
  value,
  label: (
    <>
      <strong>{STANDARD_INFO[value].label}</strong> — {PURPOSE[value]}
    </>
  ),
}));

export default function StandardChoiceDialog({ onChoose, onClose }: StandardChoiceDialogProps) {
  const { platform } = useAppWindow();
  const [standard, setStandard] = useState<PrintStandard>('X-4');
  const [profile, setProfile] = useState<OutputProfile>();
  const [error, setError] = useState('');
  // Set aside, not forgotten: with a picked profile, X-4 uses it, X-4p gives undefined, and going
  // back to X-4 uses it again.
  const used = embedsProfile(standard) ? profile : undefined;
  // A profile accepted on picking may still not suit this standard. An RGB printer profile passes
  // for X-4 but is refused for X-1a, and the message then blocks saving.
  const invalid = used ? refusalOf(() => checkOutputProfile(used.bytes, standard)) : '';

  async function pickProfile() {
    const file = await pickImageFile(platform, t('Profil de couleur ICC du poste'), ['icc', 'icm']);
    // Without a file, the former profile and its message stay as they were.
    if (!file) return;
    // The check is evaluated before `setProfile` is called. When it throws, the state is not
    // touched and the former profile remains.
    const { bytes } = file;
    // PDF/X-4 takes any profile of a printer.
    const refusal = refusalOf(() => setProfile({ bytes, name: checkOutputProfile(bytes, 'X-4').description }));
    // Empty after a success, which also clears the message left by an earlier refused file.
    setError(refusal);
  }

  function dropProfile() {
    setProfile(undefined);
    setError('');
  }

  return (
    <Dialog
      title={t('Enregistrer une copie aux normes')}
      size="medium"
      onClose={onClose}
      answer={{
        label: t('Enregistrer la copie…'),
        // Without a profile in use the key is left out altogether.
        give: () => onChoose(standard, used ? { profile: used } : {}),
        disabled: !!invalid,
      }}
    >
      <p className="hint">
        {t(
          'Une copie est enregistrée : scripts et éléments interdits retirés, polices incorporées, profil de sortie et déclarations ajoutés. Le rapport dit ce qui reste à corriger à la source.',
        )}
      </p>
      <RadioGroup label={t('Norme')} value={standard} options={STANDARDS} onChange={setStandard} />
      {standard.startsWith('X-') && (
        <Select
          label={t('Profil de sortie')}
          title={
            embedsProfile(standard)
              ? t('Profil d’impression incorporé comme profil de sortie (condition d’impression de l’imprimeur)')
              : t('PDF/X-4p et X-5pg désignent la condition FOGRA39 sans incorporer de profil.')
          }
          disabled={!embedsProfile(standard)}
          value={!!used}
          options={[
            {
              value: false,
              label: embedsProfile(standard) ? t('CMJN d’impression (Ostrel PDF)') : t('FOGRA39 désigné'),
            },
            { value: true, label: profile?.name ?? t('Profil ICC du poste…') },
          ]}
          onChange={isOfWorkstation => (isOfWorkstation ? pickProfile() : dropProfile())}
        />
      )}
      <Trouble>{error || invalid}</Trouble>
    </Dialog>
  );
}

/**
 * Runs the check and turns what it throws into a sentence to show. An empty string means that it
 * passed, and callers test for just that. The check may have an effect of its own, as in
 * `pickProfile`, where it stores the profile.
 */
function refusalOf(check: () => void): string {
  try {
    check();
    return '';
  } catch (error) {
    return (error as Error).message;
  }
}
