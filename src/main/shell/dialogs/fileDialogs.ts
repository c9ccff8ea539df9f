import { mkdir } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, isAbsolute, resolve, win32 } from 'node:path';
import {
  type FileDialogTexts,
  type FileQuestion,
  type FolderContents,
  fileDialogMembers,
} from '../../../bridge/dialogs';
import { coreLocale } from '../../../core/i18n';
import { inTime } from '../../files/inTime';
import { mayPageWrite, openToPages } from '../../files/pageAccess';
import { t } from '../../i18n';
import { serve } from '../serve';
import type { Dialogs, PickFolder, ShellWindow, View } from '../shell';
import { createDialogPages } from './dialogPages';
import type { Desk, DialogWindow, OpenDialog } from './dialogWindows';
import { findTarget, findTyped, refuseWindowsName, typedPath } from './fileChoice';
import { folderTrouble, readFacts, readFolder, readNearestFolder } from './folderContents';
import { documentsFolder, findPlaces } from './places';
import { createTypedBefore } from './typedBefore';

interface FileDialog {
  question: FileQuestion;
  /** The folder asked for. */
  folder?: string;
  dialog: DialogWindow<string[]>;
  /** In which the user was when the dialog was asked for. */
  page: View | null;
  isOpenToPage(path: string): Promise<boolean>;
}
type FileAsk = Partial<FileQuestion> & Pick<FileQuestion, 'purpose'> & PickFolder;

export function createFileDialogs(desk: Desk, openDialog: OpenDialog, message: Dialogs['message']) {
  const dialogs = createDialogPages<FileDialog>();
  /** Where the last file of each kind was chosen in this run: what is signed doesn't belong beside the certificate. */
  const lastFolders = new Map<string, string>();
  const typedBefore = createTypedBefore(desk);

  serve(desk, fileDialogMembers, {
    fileQuestion: caller => dialogs.of(caller).question,
    async typedBefore(caller) {
      const asked = dialogs.of(caller);
      const typed = asked.page && (await typedBefore(asked.page));
      asked.dialog.block();
      return typed;
    },
    filePlaces(caller) {
      dialogs.of(caller);
      return findPlaces();
    },
    async startFolder(caller) {
      const { folder, question } = dialogs.of(caller);
      const last = lastFolders.get(kindOf(question));
      // Certificates and the like lie together, wherever the open document is.
      const isElsewhere = question.purpose === 'open' && kindOf(question) !== DOCUMENTS;
      const known = (isElsewhere && last) || folder || last || lastFolders.get(DOCUMENTS);
      return readStart(known);
    },
    enterFolder(caller, folder, typed) {
      dialogs.of(caller);
      return readFolder(typedPath(folder, typed));
    },
    entryFacts(caller, folder, names) {
      dialogs.of(caller);
      return readFacts(folder, textsIn(names));
    },
    createFolder(caller, folder, name) {
      dialogs.of(caller);
      return createFolder(typedPath(folder, name));
    },
    chooseFiles: (caller, folder, names, filter, isByPage) =>
      choose(dialogs.of(caller), folder, textsIn(names), filter, isByPage),
  });

  async function ask(
    owner: ShellWindow | null,
    { folder, isOpenToPage = async () => true, ...asked }: FileAsk,
  ): Promise<string[]> {
    const texts = textsFor(asked.purpose);
    const question = { several: false, name: '', filters: [], ...asked, texts, locale: coreLocale() };
    const dialog = openDialog<string[]>(owner, asked.title, 'shell/dialogs/files');
    const page = owner?.shown ?? null;
    dialogs.add(dialog.view, {
      question,
      dialog,
      page,
      isOpenToPage,
      ...(folder && isAbsolute(folder) && { folder: resolve(folder) }),
    });
    return (await dialog.answered) ?? [];
  }

  /** Answers the dialog, or gives the folder that it shall show instead. */
  async function choose(
    { question, dialog, isOpenToPage }: FileDialog,
    folder: string,
    names: string[],
    filterIndex: number,
    /** Only the page tells what was typed there before, and could choose for its user: he may have to press Enter again. */
    isByPage: boolean,
  ) {
    const { purpose, filters } = question;
    const filter = filters[filterIndex];
    const answer = (paths: string[], chosenIn: string) => {
      lastFolders.set(kindOf(question), chosenIn);
      if (!isByPage) openToPages(...paths);
      dialog.answer(paths);
      return null;
    };

    if (purpose === 'folder') {
      const { path } = await readFolder(typedPath(folder, names[0] ?? ''));
      return isByPage && !(await isOpenToPage(path)) ? null : answer([path], path);
    }
    if (purpose === 'open') {
      const wanted = question.several ? names : names.slice(0, 1);
      const found = await Promise.all(wanted.map(name => findTyped(typedPath(folder, name), filter)));
      const inside = found.find(({ kind }) => kind === 'folder');
      if (inside) return readFolder(inside.path);
      const paths = found.map(({ path }) => path);
      return paths[0] === undefined ? null : answer(paths, dirname(paths[0]));
    }
    const target = await findTarget(typedPath(folder, names[0] ?? ''), filters, filter);
    if (target.kind === 'folder') return readFolder(target.path);
    if (isByPage && !(await isOpenToPage(target.path))) return null;
    if (target.kind === 'file' && !(await mayReplace(dialog.window, target.path))) return null;
    return answer([target.path], dirname(target.path));
  }

  async function mayReplace(window: ShellWindow, path: string): Promise<boolean> {
    const pressed = await message(window, {
      kind: 'warning',
      title: t('Fichier déjà présent'),
      message: t('« {name} » existe déjà dans ce dossier. Voulez-vous le remplacer ?', { name: basename(path) }),
      buttons: [t('Remplacer'), t('Annuler')],
      main: 1,
      cancel: 1,
    });
    return pressed === 0;
  }

  const first = ([path]: string[]) => path ?? null;
  const fileDialogs: Omit<Dialogs, 'message'> = {
    openFiles: (owner, asked) => ask(owner, { ...asked, purpose: 'open' }),
    async saveFile(owner, { title, proposed, filters }) {
      // Paths of Windows are proposed on every system: documents carry them.
      const name = win32.basename(proposed);
      const folder = isAbsolute(proposed) ? dirname(proposed) : undefined;
      return first(
        await ask(owner, {
          purpose: 'save',
          title: title ?? t('Enregistrer sous'),
          name,
          folder,
          filters,
          isOpenToPage: mayPageWrite,
        }),
      );
    },
    pickFolder: async (owner, asked) => first(await ask(owner, { ...asked, purpose: 'folder' })),
  };
  return fileDialogs;
}

/** Another folder where the server doesn't answer: what came from there can at least be saved elsewhere. */
async function readStart(known: string | undefined) {
  const read = (folder: string) => inTime(readNearestFolder(folder)).catch(() => undefined);
  return (known && (await read(known))) || (await read(await documentsFolder())) || readNearestFolder(homedir());
}

const DOCUMENTS = 'pdf';
/** By the extension that comes first. What is saved next doesn't belong into a folder that was named for something else. */
const kindOf = ({ purpose, filters }: FileQuestion) =>
  purpose === 'folder' ? purpose : (filters[0]?.extensions[0] ?? DOCUMENTS);

const textsIn = (values: unknown) => (Array.isArray(values) ? values.map(String) : []);

async function createFolder(path: string): Promise<FolderContents> {
  refuseWindowsName(path);
  await mkdir(path).catch(error => {
    if (error.code === 'EEXIST') throw new Error(t('Ce nom est déjà pris dans ce dossier.'), { cause: error });
    throw folderTrouble(dirname(path), error);
  });
  return readFolder(path);
}

const textsFor = (purpose: FileQuestion['purpose']): FileDialogTexts => ({
  accept: { open: t('Ouvrir'), save: t('Enregistrer'), folder: t('Choisir ce dossier') }[purpose],
  enter: t('Ouvrir'),
  cancel: t('Annuler'),
  back: t('Dossier précédent'),
  up: t('Dossier parent'),
  path: t('Chemin du dossier'),
  places: t('Emplacements'),
  nameLabel: purpose === 'folder' ? t('Dossier :') : t('Nom du fichier :'),
  filterLabel: t('Type de fichier'),
  nameColumn: t('Nom'),
  dateColumn: t('Modifié le'),
  sizeColumn: t('Taille'),
  newFolder: t('Nouveau dossier'),
  newFolderName: t('Nom du nouveau dossier :'),
  create: t('Créer'),
  empty: t('Ce dossier est vide.'),
  noMatch:
    purpose === 'folder'
      ? t('Aucun sous-dossier ici. Les fichiers ne sont pas affichés.')
      : t('Aucun fichier de ce type dans ce dossier.'),
  reading: t('Lecture du dossier…'),
  sizeUnits: [t('o'), t('Ko'), t('Mo'), t('Go'), t('To')],
});
