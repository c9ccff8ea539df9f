/*
 * Offers a PDF's output colour profile as a list of four entries and turns the chosen one into a
 * `ColorProfileChoice`, or null for the empty entry. The two built-in kinds reach `onChange` at
 * once, while the file entry first goes through a picker and `readIcc`. Failures on that way go to
 * `onTrouble` as a sentence.
 */
import { type ColorProfileChoice, describeColorProfile } from '../../../../core/standards/colors/colorProfileChoice';
import { readIcc } from '../../../../core/standards/colors/readIcc';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { pickImageFile, toBase64 } from '../../../pdf/pictures/imageFiles';
import { useAppWindow } from '../../../window/hooks';
import { optionsOf, Select } from './fields';

interface ColorProfileSelectProps {
  /** In the same line. */
  label?: string;
  value: ColorProfileChoice | null;
  /** A standard that was chosen has its own. */
  isFixed: boolean;
  onChange(value: ColorProfileChoice | null): void;
  /** Why the file that was picked can't serve; empty when one does. */
  onTrouble(sentence: string): void;
}

/** The profile by which a PDF's colours are meant, also one from a file. */
export function ColorProfileSelect({ label, value, isFixed, onChange, onTrouble }: ColorProfileSelectProps) {
  const { platform } = useAppWindow();
  // Once a file is chosen, its entry bears that profile's name instead of the invitation to pick
  // one.
  const options = optionsOf({
    '': t('inchangé'),
    srgb: describeColorProfile({ kind: 'srgb' }),
    cmyk: describeColorProfile({ kind: 'cmyk' }),
    file: value?.kind === 'file' ? value.name : t('Profil ICC du poste…'),
  });

  async function pickFile() {
    try {
      const file = await pickImageFile(platform, t('Profil de couleur ICC du poste'), ['icc', 'icm']);
      // Leaving the picker without a file calls neither callback, so the former choice stands.
      if (!file) return;
      // Read before `onChange`: if this throws, the value stays as it was and only the trouble is
      // told.
      const name = `${readIcc(file.bytes).description} (${file.name})`;
      onChange({ kind: 'file', name, base64: toBase64(file.bytes) });
      onTrouble('');
    } catch (error) {
      onTrouble(describeLoadError(error));
    }
  }
  function choose(kind: (typeof options)[number]['value']) {
    // `pickFile` catches its own errors, so its promise can be dropped here.
    if (kind === 'file') void pickFile();
    else onChange(kind ? { kind } : null);
  }

  return (
    <Select
      label={label}
      title={
        isFixed
          ? t('Le PDF/A ou la norme choisie fixe déjà le profil de couleur.')
          : t(
              'Profil de couleur incorporé comme profil de sortie ; les couleurs du même espace (RVB, CMJN ou gris) y sont rattachées, sans changer leurs valeurs.',
            )
      }
      disabled={isFixed}
      value={(!isFixed && value?.kind) || ''}
      options={options}
      onChange={choose}
    />
  );
}
