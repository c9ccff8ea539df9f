/*
 * Asks how a PDF becomes a Word form: with or without fill-in fields, at which background
 * resolution, and whether fields are recognised first and in which OCR language. The choices start
 * from the stored settings, stay in local state while the dialog is open, and are stored only when
 * the answer is given. With settingsOnly the same dialog just edits the stored settings and
 * exports nothing.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { loadWordFormSettings, saveWordFormSettings, type WordFormSettings } from '../../../state/exports/wordForm';
import { Checkbox, Field, RadioGroup, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { OcrLanguageSelect } from '../../kit/ocrLanguages/OcrLanguageSelect';
import { exportAnswer } from '../exportAnswer';

interface WordFormDialogProps {
  onExport(settings: WordFormSettings): void;
  onClose(): void;
  settingsOnly: boolean;
}

export function WordFormDialog({ onExport, onClose, settingsOnly }: WordFormDialogProps) {
  // Passed as a function and not called here, so the stored settings are read at the first render
  // only.
  const [settings, setSettings] = useState(loadWordFormSettings);
  const { fields, dpi, detect, language } = settings;
  // Merges into the settings of this render, so of two calls in one event only the second would
  // last. Each control calls it once per change.
  const change = (changed: Partial<WordFormSettings>) => setSettings({ ...settings, ...changed });

  function give() {
    // Stored in both modes; settingsOnly only holds back the export below.
    saveWordFormSettings(settings);
    onClose();
    if (!settingsOnly) onExport(settings);
  }

  // Shown as the details of the choice with fields. The language is hidden while detect is off but
  // keeps its value. exportWordFormFile also asks for fields, so detect left on under the
  // layout-only choice has no effect.
  const detection = (
    <>
      <Checkbox
        label={t('Reconnaître les champs (cases, champs et traits de l’image)')}
        title={t(
          'Formulaire papier ou scanné : lignes ____ et cases ☐ du texte, traits, cases, ronds et cadres de l’image deviennent des champs Word, nommés d’après leur libellé (lu par l’OCR sur une page numérisée). Le document ouvert n’est pas modifié.',
        )}
        checked={detect}
        onChange={detect => change({ detect })}
      />
      {detect && (
        <div className="choice-details" title={t('Langue des libellés des pages numérisées')}>
          <Field label={t('Langue de l’OCR')}>
            <OcrLanguageSelect value={language} onChange={language => change({ language })} />
          </Field>
        </div>
      )}
    </>
  );
  return (
    <Dialog
      title={t('Convertir en Formulaire Word')}
      onClose={onClose}
      answer={exportAnswer(settingsOnly, { give, autoFocus: true })}
    >
      <p>{t('Mise en page exacte du PDF : fond de page, images déplaçables, texte dans des cadres.')}</p>
      <RadioGroup
        label={t('Champs du formulaire')}
        value={fields}
        options={[
          {
            value: true,
            label: t('Avec les champs du formulaire (champs Word à remplir)'),
            details: detection,
          },
          { value: false, label: t('Mise en page seule (champs dessinés dans le fond, avec leurs valeurs)') },
        ]}
        onChange={fields => change({ fields })}
      />
      <Field label={t('Résolution du fond')}>
        <Select<WordFormSettings['dpi']>
          value={dpi}
          options={[
            { value: 96, label: t('96 ppp (fichier léger)') },
            { value: 150, label: t('150 ppp (standard)') },
            { value: 200, label: t('200 ppp') },
            { value: 300, label: t('300 ppp (impression)') },
          ]}
          onChange={dpi => change({ dpi })}
        />
      </Field>
    </Dialog>
  );
}
