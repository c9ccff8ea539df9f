import { useEffect, useEffectEvent, useRef, useState } from 'react';
import type { FileVersion } from '../../../../core/saving/fileVersion';
import { isNamedPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { isPdf } from '../../../pdf/asPdf';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { DocumentFile } from '../../../pdf/opening/source';
import { setNotice } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { useAppWindow } from '../../../window/hooks';
import { agreedPdfs, convertEach } from '../../files/incoming/convertFiles';
import { factsInWorker } from '../../files/incoming/factsInWorker';
import type { FileFacts } from '../../files/incoming/fileFacts';
import { takeable } from '../../files/incoming/takeable';
import type { CombineItem } from './combineChoice';
import { type FileList, type ListedFile, type NewFile, troubleOf, withChange, withFacts, withFiles } from './fileList';

export const fileOf = async (app: AppWindow, { file, location = '' }: CombineItem): Promise<DocumentFile> =>
  file ?? app.platform.readFile(location);

/** By what both tell: a file that was written a moment ago has no certain date. */
const isOther = (before?: FileVersion, now?: FileVersion) =>
  before?.size !== now?.size ||
  (['stamp', 'checksum'] as const).some(key => before?.[key] && now?.[key] && before[key] !== now[key]);

/** While one file is on its way from the disk, the worker reads another. */
const MOST_AT_ONCE = 3;

/** The files of the dialog. They are read as soon as they are added, and no longer once it is gone. */
export function useFileList() {
  const app = useAppWindow();
  const [list, change] = useState<FileList>({ files: [] });
  /** The portfolios that have given their place to their files, since files were added last. */
  const [portfolios, setPortfolios] = useState<readonly string[]>([]);
  const reader = useRef<ReturnType<typeof factsInWorker>>(undefined);
  const underWay = useRef(new Set<string>());
  const isGone = useRef(false);
  useEffect(
    () => () => {
      isGone.current = true;
      reader.current?.end();
    },
    [],
  );

  async function factsOf(item: CombineItem): Promise<FileFacts & Pick<ListedFile, 'version' | 'toConvert'>> {
    try {
      // A long one would be read twice.
      if (!isNamedPdf(item.file ?? item)) return { toConvert: true };
      const file = await fileOf(app, item);
      if (!isPdf(file)) return { toConvert: true };
      // Nobody would end a worker that starts now.
      if (isGone.current) return {};
      reader.current ??= factsInWorker();
      return { ...(await reader.current.read(file)), version: file.version };
    } catch (error) {
      return { damage: describeLoadError(error) };
    }
  }

  async function read(item: ListedFile) {
    underWay.current.add(item.key);
    const facts = await factsOf(item);
    underWay.current.delete(item.key);
    const { parts } = facts;
    if (parts) {
      const expanded = t('« {name} » ({n} PDF)', { name: item.name, n: parts.length });
      setPortfolios(portfolios => [...portfolios, expanded]);
    }
    change(list => withFacts(list, item.key, facts));
  }
  const readNext = useEffectEvent(() => {
    const isSelected = ({ key }: ListedFile) => Number(key === list.selected);
    const unread = list.files.filter(file => !file.isRead && !underWay.current.has(file.key));
    // What the user looks at comes first.
    const next = unread.toSorted((a, b) => isSelected(b) - isSelected(a));
    for (const file of next.slice(0, MOST_AT_ONCE - underWay.current.size)) void read(file);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each file that has been read changes the list
  useEffect(() => readNext(), [list]);

  /** From now on the list holds this of a file. */
  async function keep(item: ListedFile, file: DocumentFile, known?: Pick<ListedFile, 'lock'>): Promise<ListedFile> {
    const learnt = { toConvert: false, ...(await factsOf({ ...item, file })), ...known, file, isRead: true };
    change(list => withChange(list, item.key, learnt));
    return { ...item, ...learnt };
  }

  function markDamage(item: ListedFile, { message: damage }: Error): ListedFile {
    change(list => withChange(list, item.key, { damage }));
    return { ...item, damage };
  }

  /** Asks for the password that a file lacks. Null when the user gives none. */
  async function unlock(app: AppWindow, item: ListedFile, signal?: AbortSignal): Promise<ListedFile | null> {
    const file = await takeable(app, await fileOf(app, item), signal);
    return file && keep(item, file, { lock: undefined });
  }

  /** What is converted stays in the list, and a file that can't be is marked there. */
  async function convertAll(app: ActionWindow) {
    const files = [...list.files];
    const places = files.flatMap(({ toConvert }, index) => (toConvert ? index : []));
    const wanted = places.flatMap(place => files[place] ?? []);
    const toRead = wanted.map(({ file, name, location = '' }) => file ?? { name, location });
    const pdfs: DocumentFile[] = [];
    for await (const [index, converted] of convertEach(app, toRead)) {
      if (!(converted instanceof Error)) pdfs.push(converted);
      const [item, place] = [wanted[index], places[index]];
      if (!item || place === undefined) continue;
      files[place] = converted instanceof Error ? markDamage(item, converted) : await keep(item, converted);
    }
    await agreedPdfs({ pdfs, failures: new Map() });
    return files;
  }

  /** With the content of which the user has chosen pages. Null when another one has taken its place: it is shown now. */
  async function asChosen(app: AppWindow, item: ListedFile): Promise<ListedFile | null> {
    const { key, name, version, range } = item;
    if (item.file || !range.trim()) return item;
    const file = await fileOf(app, item);
    if (!isOther(version, file.version)) return { ...item, file };
    const facts = await factsOf(item);
    change(list => withFacts(list, key, facts));
    setNotice(app, t('« {name} » a changé depuis que vous en avez choisi des pages : vérifiez-les.', { name }));
    return null;
  }

  return {
    ...list,
    portfolios,
    isReading: list.files.some(file => !file.isRead),
    change,
    add(files: readonly NewFile[]) {
      if (files.length === 0) return;
      setPortfolios([]);
      change(list => withFiles(list, files));
    },
    unlock,
    /** All files as PDFs, with the passwords that they need. Null when one of them can't be taken: it is then selected. */
    async openAll(app: ActionWindow, signal: AbortSignal): Promise<ListedFile[] | null> {
      const opened: ListedFile[] = [];
      for (const file of await convertAll(app)) {
        const open = await (file.lock ? unlock(app, file, signal) : asChosen(app, file));
        signal.throwIfAborted();
        if (!open || troubleOf(open)) {
          change(list => ({ ...list, selected: file.key }));
          return null;
        }
        opened.push(open);
      }
      return opened;
    },
  };
}
