/*
 * Draws the options for recent documents, the folder proposed by the file dialogs and automatic
 * recovery copies. The folder and recovery settings are saved as soon as they change. The number
 * of recent documents is held locally until the field is left, since applying it shortens the
 * list. A folder must have been picked before the fixed mode can be chosen.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { t } from '../../i18n';
import { loadSaveFolder, saveSaveFolder } from '../../platform/saveFolder';
import { changeRecent, recentsLimit, setRecentsLimit } from '../../state/files/recents';
import { MOST_MINUTES, saveAutoSave, useAutoSaveSetting } from '../../state/files/recovery';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, RadioGroup, Row } from '../kit/controls/fields';
import { NumberField } from '../kit/controls/NumberField';
import { useStoredFields } from '../kit/controls/optionControls';
import { Section } from '../kit/dialogs/Section';
import { onEnter } from '../kit/keys/onEnter';

/** What is cut from the list does not come back: the number counts once it is left, not at the 3 of 30. */
function RecentsLimit() {
  const app = useAppWindow();
  // The function itself is passed, so the stored limit is read for the first render only; later
  // typing changes just this local value.
  const [limit, setLimit] = useState(recentsLimit);
  // May run several times for one edit: on Enter, on blur and when the component goes. The
  // comparison makes the later calls do nothing once the limit is stored.
  function apply() {
    if (limit === recentsLimit()) return;
    // Must come before the trim, which is given no number and so depends on the limit already
    // stored.
    setRecentsLimit(limit);
    changeRecent(app, { kind: 'trim' });
  }
  // Sees the limit of the latest render. The effect below runs once, and a plain apply captured
  // there would compare and store the number from the first render.
  const applyAtLast = useEffectEvent(apply);
  // Covers leaving the page while the field still has the focus, when a blur may not come in time.
  useEffect(() => () => applyAtLast(), []);

  const label = t('Documents récents gardés');
  return (
    <Row>
      {label}
      <NumberField
        aria-label={label}
        value={limit}
        min={5}
        max={50}
        onChange={setLimit}
        onBlur={apply}
        onKeyDown={onEnter(apply)}
      />
      <span className="hint">{t('(les documents épinglés s’y ajoutent)')}</span>
    </Row>
  );
}

export function FilesOption() {
  const { batch } = useAppWindow().platform;
  const [{ mode, folder }, change] = useStoredFields(loadSaveFolder, saveSaveFolder);
  // The fixed folder cannot be chosen while there is none; its label then says so instead of
  // showing a path.
  const modes = [
    { value: 'windows', label: t('Le dernier utilisé') },
    { value: 'document', label: t('Celui du document ouvert') },
    { value: 'fixed', label: `${t('Toujours ce dossier :')} ${folder || t('aucun choisi')}`, disabled: !folder },
  ] as const;
  // Picking a folder also selects the fixed mode, both in one change. Cancelling and failing end
  // alike: without a folder the earlier mode and path stay.
  async function pickFolder() {
    const picked = await batch.pickFolder(t('Dossier proposé pour ouvrir et enregistrer')).catch(() => null);
    if (picked) change({ mode: 'fixed', folder: picked });
  }
  const proposed = t('Dossier proposé par les boîtes Ouvrir et Enregistrer :');
  return (
    <Section icon="file" title={t('Documents et dossiers')}>
      <RecentsLimit />
      <p>{proposed}</p>
      <RadioGroup label={proposed} value={mode} options={modes} onChange={mode => change({ mode })} />
      <Button onClick={pickFolder}>{t('Choisir le dossier…')}</Button>
    </Section>
  );
}

/**
 * saveAutoSave is given both fields by each control, so the untouched one is passed along.
 * Unticking at 10 minutes saves enabled false with minutes 10, and the interval is there again
 * when the box is ticked.
 */
export function AutoSaveOption() {
  const { enabled, minutes } = useAutoSaveSetting();
  return (
    <Section icon="save" title={t('Enregistrement automatique')}>
      <Row>
        <Checkbox
          label={t('Garder une copie de récupération toutes les')}
          checked={enabled}
          onChange={enabled => saveAutoSave({ enabled, minutes })}
        />
        <NumberField
          aria-label={t('Minutes entre deux copies')}
          value={minutes}
          min={1}
          max={MOST_MINUTES}
          disabled={!enabled}
          onChange={minutes => saveAutoSave({ enabled, minutes })}
        />
        {t('minutes')}
      </Row>
      <p className="hint">
        {t(
          'Les documents modifiés et pas encore enregistrés sont copiés dans les données du logiciel, jamais à la place de vos fichiers. Après un plantage ou une coupure de courant, Ostrel PDF propose de les récupérer au démarrage.',
        )}
      </p>
    </Section>
  );
}
