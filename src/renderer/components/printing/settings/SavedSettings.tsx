/*
 * Lists the presets held by printPresets, applies the chosen one through change, and keeps or
 * removes one under the typed name. Presets and named sheet formats also travel together, out to
 * one JSON file and back in from one. Saving, removing, export and import run through attempt,
 * which clears the previous texts and turns a failure into a line of trouble.
 */
import { useState } from 'react';
import { parseFormats, parsePresets, presetOf, settingsFile } from '../../../../core/printing/settings/presets';
import { capitalised } from '../../../../shared/capitalised';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { saveMade } from '../../files/saving/writeMade';
import { Button } from '../../kit/controls/Button';
import { Row, Select, Trouble } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { onEnter } from '../../kit/keys/onEnter';
import { printPresets, sheetFormats } from './printSettings';
import type { SettingsProps } from './settingFields';

const FILES = { name: t('Réglages d’imposition'), extensions: ['json'] };

/** Settings under names. What is changed in them is kept at once, whatever becomes of the dialog. */
export function SavedSettings({ settings, change }: SettingsProps) {
  const app = useAppWindow();
  const presets = printPresets.useValue();
  const formats = sheetFormats.useValue();
  const [typed, setTyped] = useState('');
  const [message, setMessage] = useState('');
  const [trouble, setTrouble] = useState('');
  // Trimmed in one place, so that saving, removing and the test for the delete button share one
  // key: " Cartes " is kept as "Cartes".
  const name = typed.trim();

  const save = () =>
    attempt(() => {
      // Enter in the name field comes here as well, whatever the state of the button, so a blank
      // name has to be stopped again.
      if (!name) return;
      // A name already in use gets the new preset in its old place in the list; a new name goes
      // last.
      printPresets.keep([name, presetOf(settings)]);
      // Reached only when keep has not thrown: after a failure the typed name is still there for
      // another try.
      setTyped('');
    });
  const remove = () =>
    attempt(() => {
      printPresets.remove(name);
      setTyped('');
    });

  async function takeFile() {
    const [file] = await app.platform.pickFiles(FILES.name, [FILES], false);
    if (!file) return;
    const text = new TextDecoder().decode(file.bytes);
    // Both parsers run before anything is kept. If either throws on a damaged file, the stored
    // presets and formats stay as they were.
    const [newPresets, newFormats] = [parsePresets(text), parseFormats(text)];
    printPresets.keep(...newPresets);
    if (newFormats.size) sheetFormats.keep(...newFormats);
    // These count the entries of the file, including those that replace one of the same name.
    const [length, count] = [newPresets.size, newFormats.size];
    setMessage(
      count
        ? t('{length} réglage(s) et {count} format(s) importé(s).', { length, count })
        : t('{length} réglage(s) importé(s).', { length }),
    );
  }
  const saveFile = () =>
    saveMade(app, new TextEncoder().encode(settingsFile(presets, formats)), `${FILES.name}.json`, FILES);

  /** The status bar lies under the veil. */
  async function attempt(action: () => unknown) {
    setMessage('');
    setTrouble('');
    try {
      // Called inside the try and awaited, so that a plain throw and a rejected promise both end
      // in the catch.
      await action();
    } catch (error) {
      setTrouble(capitalised(describeLoadError(error)));
    }
  }

  const names = Array.from(presets.keys(), value => ({ value, label: value }));
  // The list is held at this empty value, so the same preset can be chosen twice in a row. A value
  // without a preset passes {} to change, which names no field.
  const first = { value: '', label: names.length ? t('Charger…') : t('Aucun réglage enregistré') };
  return (
    <Section icon="save" title={t('Réglages enregistrés')}>
      <Select
        aria-label={t('Charger des réglages')}
        value=""
        options={[first, ...names]}
        onChange={chosen => change(presets.get(chosen) ?? {})}
      />
      <input
        aria-label={t('Nom')}
        placeholder={t('Nom (ex. Cartes de visite SRA3)')}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={onEnter(save)}
      />
      <Row>
        <Button disabled={!name} onClick={save}>
          {t('Enregistrer')}
        </Button>
        {presets.has(name) && <Button onClick={remove}>{t('Supprimer')}</Button>}
        <span className="spacer" />
        <Button
          title={t('Enregistrer tous les réglages et les formats nommés dans un fichier, pour un autre poste')}
          disabled={!presets.size && !formats.size}
          onClick={() => attempt(saveFile)}
        >
          {t('Exporter…')}
        </Button>
        <Button onClick={() => attempt(takeFile)}>{t('Importer…')}</Button>
      </Row>
      <Trouble>{trouble}</Trouble>
      <p role="status" hidden={!message}>
        {message}
      </p>
    </Section>
  );
}
