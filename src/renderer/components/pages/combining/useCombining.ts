import { useMemo, useRef, useState } from 'react';
import { combinedFileName } from '../../../../core/build/combinedFileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { setStatus, status } from '../../../state/frame/status';
import type { ActionWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { takesSaved } from '../../files/incoming/takesSaved';
import { askConfirm } from '../../kit/dialogs/prompts';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import { type Added, withStale } from './addFrom';
import { combine } from './combine';
import type { CombineChoice } from './combineChoice';
import { type FileList, type ListedFile, movedBefore, namesOf, refusalOf, withChange, without } from './fileList';
import { useFileList } from './useFileList';
import { usePlaceChoice } from './usePlaceChoice';

/** What the dialog knows and does: its files in their order, where their pages go, and the work itself. */
export function useCombining(onClose: () => void) {
  const app = useAppWindow();
  const list = useFileList();
  const { files, selected, isReading, portfolios, change } = list;
  const place = usePlaceChoice(files);
  const [message, setMessage] = useState('');
  /** The user has put the files into an order of his own. */
  const isArranged = useRef(false);
  const work = useDialogWork(t('assemblage'), onClose);
  const refusal = refusalOf(files, { isReading, isPlaced: place.isPlaced });

  async function add(adding: Promise<Added>) {
    const { files, message = '' } = await adding
      .then(added => withStale(app, added))
      .catch((error): Added => ({ files: [], message: describeLoadError(error) }));
    setMessage(message);
    list.add(files);
  }

  /** Why it stays locked is said in the status bar, which lies behind the dialog: it is repeated here. */
  async function unlock(file: ListedFile) {
    setStatus(app, '');
    setMessage('');
    try {
      if (!(await list.unlock(app, file))) setMessage(app.get(status).message);
    } catch (error) {
      setMessage(describeLoadError(error));
    }
  }

  const setRange = (key: string, range: string) => change(list => withChange(list, key, { range }));
  const remove = () => change(list => without(list, ({ key }) => key === list.selected));
  /** Who combines hundreds of files has to know which ones his document lacks. */
  function removeDamaged() {
    change(list => without(list, file => !!file.damage));
    setMessage(t('Laissé(s) de côté : {list}.', { list: namesOf(files.filter(({ damage }) => damage)) }));
  }
  function arrange(next: (list: FileList) => FileList) {
    isArranged.current = true;
    change(next);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: all that they use stays the same
  const rowActions = useMemo(
    () => ({
      onSelect: (selected: string) => change(list => ({ ...list, selected })),
      onRange: setRange,
      onRemove: remove,
      onMove: (key: string, targetKey?: string) => arrange(list => movedBefore(list, key, targetKey)),
    }),
    [],
  );

  async function combineFiles(app: ActionWindow, signal: AbortSignal) {
    if (!(await takesSaved(app, files))) return false;
    const items = await list.openAll(app, signal);
    if (!items) return false;
    const { choice, folder } = place;
    const { place: where, page, bookmarks, keepExtension, fileName, profileId } = choice;
    const combined: CombineChoice = { items, place: where, page, bookmarks, keepExtension };
    if (where === 'new') combined.profileId = profileId;
    if (where === 'new' && folder) combined.destination = { folder, name: combinedFileName(fileName) };
    return combine(app, combined, signal);
  }
  function start() {
    if (refusal) return;
    setMessage('');
    void work.start(combineFiles);
  }

  async function leave() {
    const tookWork = files.length > 1 && (isArranged.current || files.some(({ range }) => range.trim()));
    const question = {
      title: t('Abandonner cette combinaison ?'),
      message: t('L’ordre des fichiers et les pages choisies seront perdus.'),
      confirm: t('Abandonner'),
      cancel: t('Continuer'),
    };
    if (!tookWork || (await askConfirm(question))) onClose();
  }

  return {
    files,
    selected,
    portfolios,
    place,
    message,
    work,
    refusal,
    add,
    unlock,
    setRange,
    remove,
    removeDamaged,
    arrange,
    rowActions,
    start,
    leave,
  };
}

export type Combining = ReturnType<typeof useCombining>;
