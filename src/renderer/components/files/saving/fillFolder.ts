import { writeFailureText } from '../../../../core/saving/saveFailure';
import { pathIn } from '../../../../shared/fileName';
import { samePath } from '../../../../shared/recentFolders';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { askAboutFailure } from './askAboutFailure';
import { ownFile } from './target';

interface Files {
  /** Of the question for the folder. */
  title: string;
  /** Perhaps with folders: "Partie I/Chapitre 2.pdf". */
  names: string[];
  /** Gives all files, each by its position among the names. */
  make(add: (index: number, bytes: Uint8Array) => Promise<void>): Promise<unknown>;
}

/**
 * Writes many files into a folder that the user picks first, and answers which; null when he picks none. Until all are
 * made, nothing is seen in the folder; when one can't be made or put there, it stays as it was.
 */
export async function fillFolder(app: ActionWindow, { title, names, make }: Files) {
  const files = await app.platform.prepareFiles(title, names);
  if (!files) return null;
  const { folder, free } = files;
  let length = 0;
  async function add(index: number, bytes: Uint8Array) {
    length += bytes.length;
    if (free !== null && length > free)
      throw new Error(writeFailureText({ cause: 'diskFull', path: `${folder}/${names[index]}` }));
    await files?.add(index, bytes);
  }

  try {
    refuseOwnFile(app, folder, names);
    await make(add);
    app.signal.throwIfAborted();
    await untilDone(files.place);
    return folder;
  } catch (error) {
    await files.drop().catch(() => {});
    throw error;
  }
}

/** Though the user has agreed to replace what is there: the rest of the document would be on no disk any more. */
function refuseOwnFile(app: AppWindow, folder: string, names: readonly string[]) {
  const location = ownFile(app)?.location ?? '';
  const own = names.find(name => samePath(name.split('/').reduce(pathIn, folder), location));
  if (own !== undefined)
    throw new Error(
      t('« {own} » est le fichier du document ouvert : choisissez un autre dossier, ou un autre nom.', { own }),
    );
}

/** The files are made, and wait until the one that could not be replaced is free. */
async function untilDone(place: () => Promise<void>) {
  for (;;) {
    try {
      return await place();
    } catch (error) {
      if ((await askAboutFailure({ message: describeLoadError(error) }, ['here'])) === null) throw error;
    }
  }
}
