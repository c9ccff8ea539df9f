/*
 * Lets the user pick a ready-made format or keep the current options under a name. Picking hands
 * the format's options to `onChoose`; saving and deleting go straight to `tocFormats`, whose
 * entries fill the list.
 */
import { type TocOptions, tocPresets } from '../../../../core/pages/toc/tocOptions';
import { t } from '../../../i18n';
import { ShelfPicker } from '../../kit/controls/ShelfPicker';
import { type TocFormat, tocFormats } from './tocFormats';

const PRESETS: readonly TocFormat[] = tocPresets();

const TEXTS = {
  name: t('Nom du format à enregistrer'),
  placeholder: t('Nom du format'),
  save: t('Enregistrer le format'),
  remove: t('Supprimer le format'),
  nameless: t('Donnez un nom au format à enregistrer.'),
};

interface FormatFieldsProps {
  /**
   * The current options, which saving stores as they are.
   */
  options: TocOptions;
  onChoose(options: TocOptions): void;
}

/** The ready-made looks, and those that the user keeps under names of his own. */
export function FormatFields({ options, onChoose }: FormatFieldsProps) {
  function save(name: string) {
    // Checked before anything is kept, so no format of the user's can share a name with a ready
    // one. The comparison is exact, case included.
    if (PRESETS.some(preset => preset.name === name))
      throw new Error(t('Ce nom est celui d’un format prêt : choisissez-en un autre.'));
    tocFormats.keep({ name, options });
  }
  return (
    <ShelfPicker
      label={t('Format')}
      entries={tocFormats.useEntries()}
      ready={{ entries: PRESETS, heading: t('Formats prêts'), ownHeading: t('Mes formats') }}
      texts={TEXTS}
      onPick={format => onChoose(format.options)}
      onSave={save}
      onDelete={tocFormats.remove}
    />
  );
}
