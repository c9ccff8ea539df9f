import { useState } from 'react';
import { t } from '../../i18n';
import { saveWordExportSettings, settingsFor, type WordExportSettings } from '../../state/exports/wordExport';
import { Checkbox, Field, FieldGroup, RadioGroup, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { COLOR_OPTIONS } from './colorOptions';
import { exportAnswer, refuseNone } from './exportAnswer';
import { PageChoice } from './PageChoice';
import { ScannedChoice } from './ScannedChoice';

export interface WordExportChoice extends WordExportSettings {
  pages: readonly number[];
}

interface WordExportDialogProps {
  kind: 'word' | 'text';
  pageCount: number;
  /** Pages count from 1 here. */
  selected: readonly number[];
  onExport(choice: WordExportChoice): void;
  onClose(): void;
  settingsOnly: boolean;
}

export function WordExportDialog({
  kind,
  pageCount,
  selected,
  onExport,
  onClose,
  settingsOnly,
}: WordExportDialogProps) {
  const isWord = kind === 'word';
  const [settings, setSettings] = useState(() => settingsFor(kind));
  const [pages, setPages] = useState<readonly number[]>([]);
  const change = (changed: Partial<WordExportSettings>) => setSettings({ ...settings, ...changed });
  const isExact = isWord && settings.layout === 'exact';

  function give() {
    saveWordExportSettings(settings);
    onClose();
    if (!settingsOnly) onExport({ ...settings, pages });
  }

  return (
    <Dialog
      title={isWord ? t('Convertir en document Word') : t('Convertir en texte')}
      onClose={onClose}
      answer={exportAnswer(settingsOnly, { give, refusal: refuseNone(pages) })}
    >
      {isWord && (
        <p>
          {t(
            'Le document Word reprend les paragraphes, les tailles et le gras, les tableaux, la mise en page sur deux colonnes, les images à leur place, les liens, et les en-têtes et pieds de page répétés.',
          )}
        </p>
      )}
      {isWord ? (
        <WordFields settings={settings} onChange={change} />
      ) : (
        <TextFields settings={settings} onChange={change} />
      )}
      {!settingsOnly && <PageChoice pageCount={pageCount} selected={selected} onChange={setPages} />}
      {!isExact && (
        <ScannedChoice value={settings} onChange={change} keepLabel={isWord ? t('Garder en image') : undefined} />
      )}
      <Checkbox
        label={isWord ? t('Ouvrir le fichier produit dans Word') : t('Ouvrir le fichier produit')}
        checked={settings.open}
        onChange={open => change({ open })}
      />
    </Dialog>
  );
}

interface FieldsProps {
  settings: WordExportSettings;
  onChange(change: Partial<WordExportSettings>): void;
}

function WordFields({ settings, onChange }: FieldsProps) {
  const { layout, legal, legalNumbers, colors, images } = settings;
  const flowing = (
    <>
      <Checkbox
        label={t('Document juridique (lignes numérotées)')}
        title={t(
          'Actes, conclusions : les numéros de ligne imprimés dans la marge deviennent la numérotation des lignes de Word ; filets verticaux de marge.',
        )}
        checked={legal}
        onChange={legal => onChange({ legal })}
      />
      {legal && (
        <div className="choice-details">
          <RadioGroup<WordExportSettings['legalNumbers']>
            label={t('Numéros de ligne')}
            value={legalNumbers}
            options={[
              {
                value: 'word',
                label: t('Numéros de ligne repris par Word'),
                title: t(
                  'Les numéros imprimés dans la marge sont retirés du texte et remplacés par la numérotation des lignes de Word, avec les filets de marge.',
                ),
              },
              {
                value: 'ignore',
                label: t('Numéros de ligne ignorés (retirés)'),
                title: t(
                  'Les numéros imprimés dans la marge sont retirés du texte, sans numérotation des lignes ni filets de marge.',
                ),
              },
            ]}
            onChange={legalNumbers => onChange({ legalNumbers })}
          />
        </div>
      )}
      <Select label={t('Couleurs')} value={colors} options={COLOR_OPTIONS} onChange={colors => onChange({ colors })} />
      <Checkbox label={t('Garder les images')} checked={images} onChange={images => onChange({ images })} />
    </>
  );
  return (
    <FieldGroup label={t('Mise en page')}>
      <RadioGroup<WordExportSettings['layout']>
        label={t('Mise en page')}
        value={layout}
        options={[
          {
            value: 'flow',
            label: t('Texte enchaîné (modifiable)'),
            title: t('Paragraphes, tableaux et images qui s’enchaînent : le plus simple à modifier.'),
            details: flowing,
          },
          {
            value: 'exact',
            label: t('Mise en page exacte'),
            title: t(
              'Mise en page identique au PDF : fond de page, images à leur place, texte dans des cadres (Formulaire Word).',
            ),
          },
        ]}
        onChange={layout => onChange({ layout })}
      />
    </FieldGroup>
  );
}

const TextFields = ({ settings: { stripEdges, encoding }, onChange }: FieldsProps) => (
  <>
    <Checkbox
      label={t('Retirer les en-têtes et pieds de page répétés')}
      title={t('Titre courant et numéro de page répétés en haut ou en bas des pages : retirés du texte.')}
      checked={stripEdges}
      onChange={stripEdges => onChange({ stripEdges })}
    />
    <Field label={t('Codage')}>
      <Select<WordExportSettings['encoding']>
        title={t('ANSI (Windows-1252) : pour les anciens logiciels ; les caractères hors de ce jeu deviennent « ? ».')}
        value={encoding}
        options={[
          { value: 'utf8', label: t('Unicode (UTF-8)') },
          { value: 'ansi', label: t('ANSI (Windows-1252)') },
        ]}
        onChange={encoding => onChange({ encoding })}
      />
    </Field>
  </>
);
