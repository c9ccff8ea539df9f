import { useEffect, useState } from 'react';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { batchRun } from '../../state/batch/batch';
import { saveFolder } from '../../state/batch/batchSettings';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row } from '../kit/controls/fields';
import { sizeText } from '../kit/sizeText';
import { useSettings } from './useSettings';

/** Where results go. A choice that is set hides those below it. */
export function DestinationFields() {
  const { settings, change } = useSettings();
  const { mail, askEach, sameFolder } = settings;
  return (
    <>
      <Checkbox
        label={t('Joindre les résultats à un nouvel e-mail, sans les enregistrer')}
        title={t(
          'Tous les fichiers produits sont joints ensemble à un nouveau message de votre messagerie ; rien n’est enregistré sur le disque',
        )}
        checked={mail}
        onChange={mail => change({ mail })}
      />
      {!mail && (
        <Checkbox
          label={t('Demander où enregistrer chaque fichier (boîte Enregistrer sous)')}
          checked={askEach}
          onChange={askEach => change({ askEach })}
        />
      )}
      {!mail && !askEach && (
        <Checkbox
          label={t('Enregistrer chaque résultat dans le dossier de son fichier')}
          checked={sameFolder}
          onChange={sameFolder => change({ sameFolder })}
        />
      )}
      {!mail && !askEach && !sameFolder && <FolderField />}
    </>
  );
}

function FolderField() {
  const { platform, set } = useAppWindow();
  const { settings, change } = useSettings();
  const { folder } = settings;
  const free = useFreeSpace(folder);
  async function pick() {
    try {
      const folder = await platform.batch.pickFolder(t('Dossier où enregistrer les résultats'));
      if (folder) change({ folder });
    } catch (error) {
      set(batchRun, { message: describeLoadError(error) });
    }
  }
  return (
    <Row className="batch-folder">
      <Button icon="folder" onClick={pick}>
        {t('Dossier de destination…')}
      </Button>
      <span className={folder ? 'copyable' : 'hint'} title={folder ?? undefined}>
        {folder ?? t('Aucun dossier choisi')}
      </span>
      {free !== null && <span className="hint">{t('{size} libres', { size: sizeText(free) })}</span>}
    </Row>
  );
}

/** On the disk of the folder, in bytes; null while it isn't known. */
function useFreeSpace(folder: string | null) {
  const { platform } = useAppWindow();
  const [free, setFree] = useState<number | null>(null);
  useEffect(() => {
    setFree(null);
    if (!folder) return;
    saveFolder(folder);
    let isOver = false;
    platform.batch.inspectTargets(folder, []).then(
      ({ free }) => isOver || setFree(free),
      () => {},
    );
    return () => {
      isOver = true;
    };
  }, [platform, folder]);
  return free;
}
