import { useRef, useState } from 'react';
import type { IndexQuery } from '../../../../core/search/textIndex/indexQuery';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { ChosenIndexes, IndexingProgress } from '../../../state/search/folderSearch';
import { Button } from '../../kit/controls/Button';
import { Checkbox, optionsOf, Row, Select } from '../../kit/controls/fields';

type IndexMode = IndexQuery['mode'];

const INDEX_MODES = optionsOf<IndexMode>({
  exact: t('Expression exacte'),
  any: t('L’un des mots'),
  all: t('Tous les mots'),
  boolean: t('Requête booléenne'),
});

type IndexUpdate = ReturnType<typeof useIndexUpdate>;

/** An update goes on while the dialog is hidden, so whoever stays has to hold it. */
export function useIndexUpdate(indexes: ChosenIndexes | null, onError: (message: string) => void) {
  const [progress, setProgress] = useState<IndexingProgress | null>(null);
  const updating = useRef<AbortController | null>(null);

  async function start() {
    const current = new AbortController();
    updating.current = current;
    setProgress({ done: 0, total: 0 });
    try {
      const notDone = await indexes?.update(setProgress, current.signal);
      if (notDone) onError(notDone);
    } catch (error) {
      if (!current.signal.aborted) onError(describeLoadError(error));
    } finally {
      setProgress(null);
    }
  }
  return { progress, start, stop: () => updating.current?.abort() };
}

interface IndexChoicesProps {
  indexes: ChosenIndexes;
  /** Null while files are searched. */
  mode: IndexMode | null;
  onMode(mode: IndexMode | null): void;
  update: IndexUpdate;
}

/** The search of indexes in place of the files. */
export function IndexChoices({ indexes, mode, onMode, update }: IndexChoicesProps) {
  const { names, fileCount, manage } = indexes;
  const { progress } = update;
  const [lastMode, setLastMode] = useState<IndexMode>('exact');
  function choose(mode: IndexMode) {
    setLastMode(mode);
    onMode(mode);
  }
  const searched = names.length
    ? t('Recherche dans : {names}.', { names: names.join(', ') })
    : t('Aucun index choisi : bouton « Index… ».');

  return (
    <>
      <Row>
        <Checkbox
          label={t('Dans les index choisis ({count} PDF)', { count: fileCount })}
          title={t('Chercher dans le texte déjà lu des dossiers indexés : bien plus rapide, sans rouvrir les fichiers')}
          checked={mode !== null}
          onChange={on => onMode(on ? lastMode : null)}
        />
        {mode && <Select label={t('Type')} value={mode} options={INDEX_MODES} onChange={choose} />}
      </Row>
      <Row>
        <Button
          title={t('Créer, ouvrir, choisir et régler les index (dossiers, mots à ignorer, contenu)')}
          onClick={manage}
        >
          {t('Index…')}
        </Button>
        <Button disabled={names.length === 0} onClick={() => (progress ? update.stop() : void update.start())}>
          {progress ? t('Arrêter l’indexation') : t('Mettre l’index à jour')}
        </Button>
        {progress && <span className="hint">{t('Indexation : {done}/{total}…', { ...progress })}</span>}
      </Row>
      {mode && (
        <p className="hint">
          {mode === 'boolean' ? `${searched} ${t('Évaluée sur chaque document de l’index.')}` : searched}
        </p>
      )}
    </>
  );
}
