/*
 * Asks how pages become an RTF or WordPerfect file: plain or rich content, images, what to do with
 * scanned pages, and which pages. The settings are loaded from storage and stored again when the
 * answer is given, while the page choice lives only as long as the dialog. One component serves
 * both commands: `only` changes the title and drops the paragraph about choosing the type when
 * saving.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import {
  loadWordPerfectSettings,
  saveWordPerfectSettings,
  type WordPerfectSettings,
} from '../../../state/exports/wordPerfect';
import { Checkbox, FieldGroup, RadioGroup } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { exportAnswer, refuseNone } from '../exportAnswer';
import { PageChoice } from '../PageChoice';
import { ScannedChoice } from '../ScannedChoice';

interface WordPerfectDialogProps {
  /** Without it, the type is chosen with the place of the file. */
  only: 'rtf' | undefined;
  pageCount: number;
  /** Pages count from 1 here. */
  selected: readonly number[];
  /**
   * Gets the stored settings and the pages in one object, such as rich: true with pages [2, 3].
   */
  onExport(choice: WordPerfectSettings & { pages: readonly number[] }): void;
  onClose(): void;
  settingsOnly: boolean;
}

export function WordPerfectDialog(props: WordPerfectDialogProps) {
  const { only, pageCount, selected, onExport, onClose, settingsOnly } = props;
  const [settings, setSettings] = useState(loadWordPerfectSettings);
  // Kept apart from the settings, so the pages are not stored with them. It starts empty and is
  // filled by PageChoice, which is not drawn with settingsOnly.
  const [pages, setPages] = useState<readonly number[]>([]);
  // Also given to ScannedChoice, which can hand back several settings in one call; they are merged
  // together into those of this render.
  const change = (changed: Partial<WordPerfectSettings>) => setSettings({ ...settings, ...changed });

  function give() {
    // Comes before the settingsOnly check, so the choices are kept whether or not an export
    // follows.
    saveWordPerfectSettings(settings);
    onClose();
    if (!settingsOnly) onExport({ ...settings, pages });
  }

  return (
    <Dialog
      title={only ? t('Convertir en document RTF') : t('Convertir en document WordPerfect')}
      onClose={onClose}
      answer={exportAnswer(settingsOnly, { give, refusal: refuseNone(pages) })}
    >
      <FieldGroup label={t('Contenu')}>
        <RadioGroup
          label={t('Contenu')}
          value={settings.rich}
          options={[
            {
              value: false,
              label: t('Texte simple'),
              title: t('Paragraphes, tailles et gras, une page par page du PDF.'),
            },
            {
              value: true,
              label: t('Mise en forme complète'),
              title: t(
                'Tableaux modifiables, couleurs et polices, en-têtes et pieds de page avec le numéro de page, listes ; en RTF aussi les images, les colonnes et les liens web.',
              ),
              details: (
                <Checkbox
                  label={t('Garder les images')}
                  title={t('En RTF ; le format WordPerfect 5.1 n’en garde pas.')}
                  checked={settings.images}
                  onChange={images => change({ images })}
                />
              ),
            },
          ]}
          onChange={rich => change({ rich })}
        />
      </FieldGroup>
      {!only && (
        <p>
          {t(
            'Le type se choisit à l’enregistrement : RTF (ouvert par WordPerfect, Word et LibreOffice) ou WordPerfect 5.1 (.wpd : sans images, colonnes ni liens web, que ce format n’écrit pas ici).',
          )}
        </p>
      )}
      {!settingsOnly && <PageChoice pageCount={pageCount} selected={selected} onChange={setPages} />}
      <ScannedChoice value={settings} onChange={change} keepLabel={t('Les convertir telles quelles (sans texte)')} />
      <Checkbox label={t('Ouvrir le fichier produit')} checked={settings.open} onChange={open => change({ open })} />
    </Dialog>
  );
}
