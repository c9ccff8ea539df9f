/*
 * Lists the known indexes with a tick for those that are searched and a button that shows one, and
 * offers to make, open or drop an index. Which index is shown belongs to the parent, which hears
 * of a change through onShow. Making, opening, dropping and ticking go through the parent's
 * attempt, so a failure is told in one place. The contents come from the map of indexes that were
 * read, the list itself from useIndexList.
 */
import { useState } from 'react';
import { WORKSTATION_INDEX } from '../../../../core/search/textIndex/indexPaths';
import { t } from '../../../i18n';
import { useIndexList } from '../../../state/search/indexList';
import { textIndexState } from '../../../state/search/textIndexes';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Field } from '../../kit/controls/fields';
import { Heading } from '../../kit/dialogs/Section';
import { createIndex, forgetIndex, nameOfIndex, openIndex, selectIndex } from './knownIndexes';

interface IndexListProps {
  /** A location. */
  shown: string;
  onShow(location: string): void;
  /**
   * Takes the failure of the action upon itself, so the functions below may simply throw.
   */
  attempt(action: () => unknown): Promise<void>;
  /** An index is being updated. */
  isBusy: boolean;
}

/** The indexes that the user knows, with those that the search looks into. */
export function IndexList({ shown, onShow, attempt, isBusy }: IndexListProps) {
  const app = useAppWindow();
  const list = useIndexList();
  const { read } = useSlice(textIndexState);
  const [title, setTitle] = useState('');
  // The workstation's index can't be taken off the list.
  const isWorkstation = shown === WORKSTATION_INDEX;

  async function create() {
    const location = await createIndex(app, title.trim());
    // Null means that no index was made. The typed title then stays in the field for another try.
    if (location === null) return;
    onShow(location);
    setTitle('');
  }
  async function open() {
    const location = await openIndex(app);
    if (location !== null) onShow(location);
  }
  function forget() {
    forgetIndex(app, shown);
    // The dropped location has no entry any more, so the one that stays in the list is shown
    // instead.
    onShow(WORKSTATION_INDEX);
  }

  // During an update no index can be made, opened or dropped, while ticking one and showing
  // another remain possible.
  return (
    <section aria-label={t('Index connus')}>
      <Heading icon="search">{t('Index')}</Heading>
      <ul className="index-list">
        {list.map(({ location, selected }) => {
          // Undefined until the index has been read, and null when it could not be. Both give a
          // question mark for the count, whereas an index without files gives 0.
          const index = read.get(location);
          return (
            <li key={location}>
              <input
                type="checkbox"
                aria-label={t('Chercher dans cet index')}
                title={t('Chercher dans cet index')}
                checked={selected}
                onChange={({ target }) => attempt(() => selectIndex(app, location, target.checked))}
              />
              <Button kind="plain" aria-current={location === shown} title={location} onClick={() => onShow(location)}>
                <span>{nameOfIndex(location, index)}</span>
                <span className="hint">{index ? index.fileCount : '?'}</span>
              </Button>
            </li>
          );
        })}
      </ul>
      <Field label={t('Titre du nouvel index')}>
        <input
          type="text"
          placeholder={t('Archives du conseil municipal')}
          value={title}
          onChange={({ target }) => setTitle(target.value)}
        />
      </Field>
      <Button disabled={isBusy} onClick={() => attempt(create)}>
        {t('Nouvel index…')}
      </Button>
      <Button disabled={isBusy} onClick={() => attempt(open)}>
        {t('Ouvrir un index…')}
      </Button>
      <Button
        disabled={isBusy || isWorkstation}
        title={
          isWorkstation
            ? t('L’index du poste reste dans la liste')
            : t('Retirer de la liste (le fichier de l’index reste sur le disque)')
        }
        onClick={() => attempt(forget)}
      >
        {t('Retirer de la liste')}
      </Button>
    </section>
  );
}
