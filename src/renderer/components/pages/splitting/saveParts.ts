import type { Part } from '../../../../core/build/buildParts';
import type { PageRef } from '../../../../core/document/pageRef';
import { writeFailureText } from '../../../../core/saving/saveFailure';
import { pathIn, withoutPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { buildDocumentParts } from '../../../pdf/building/buildDocument';
import type { TakePart } from '../../../pdf/building/buildInWorker';
import type { OpenedSource } from '../../../pdf/opening/openSource';
import { baseName, documentState } from '../../../state/document/document';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { joinLosses, type Losses } from '../../files/saving/leftOut';

export interface PartToSave {
  /** With its ".pdf", and perhaps with folders: "Partie I/Chapitre 2.pdf". */
  name: string;
  pages: readonly PageRef[];
  /** In place of the document's. */
  title?: string | undefined;
}

export interface SavePartsOptions {
  /** Of the question for the folder. */
  title: string;
  parts: readonly PartToSave[];
  /** Further files, such as an index. */
  more?: readonly { name: string; bytes: Uint8Array }[];
  /** Another opened file instead of the document. Its parts are not protected. */
  from?: Pick<OpenedSource, 'source' | 'pages' | 'extras'>;
  signal?: AbortSignal;
}

/** Thousands of small parts come faster than the window can be drawn anew. */
const TELL_MS = 250;

interface SavedParts {
  folder: string;
  /** What the parts lack. */
  losses: Losses;
}

/** Though the user has agreed to replace what is there: the rest of the document would be on no disk any more. */
function refuseOwnFile(app: AppWindow, folder: string, names: readonly string[]) {
  const { file } = app.get(documentState);
  const own = names.find(name => pathIn(folder, name) === file?.location);
  if (own !== undefined)
    throw new Error(
      t('« {own} » est le fichier du document ouvert : choisissez un autre dossier, ou un autre nom.', { own }),
    );
}

/**
 * Writes many files of the document's pages into a folder that the user picks first; null when he picks none. Until all
 * are made, nothing is seen in the folder; when one can't be made or put there, it stays as it was.
 */
export async function saveParts(
  app: ActionWindow,
  { title, parts, more = [], from, signal }: SavePartsOptions,
): Promise<SavedParts | null> {
  const names = [...parts, ...more].map(({ name }) => name);
  const files = await app.platform.prepareFiles(title, names);
  if (!files) return null;
  const { folder, free } = files;
  const step = app.track(t('Création des fichiers'));
  let toldAt = 0;
  let length = 0;
  async function add(index: number, bytes: Uint8Array) {
    length += bytes.length;
    if (free !== null && length > free)
      throw new Error(writeFailureText({ cause: 'diskFull', path: `${folder}/${names[index]}` }));
    await files?.add(index, bytes);
  }

  try {
    refuseOwnFile(app, folder, names);
    step(0, parts.length);
    const losses: Losses[] = [];
    const take: TakePart = async ({ bytes, ...rest }, index) => {
      losses.push(rest);
      if (performance.now() - toldAt > TELL_MS) {
        toldAt = performance.now();
        step(index, parts.length);
      }
      await add(index, bytes);
    };
    const wanted: Part[] = parts.map(({ pages, title }) => ({ pages, ...(title && { title }) }));
    if (from) {
      const extras = { ...from.extras, security: null, portfolio: null };
      await buildDocumentParts([from.source], wanted, extras, take, {
        title: withoutPdf(from.source.name),
        isExtract: true,
        signal,
      });
    } else await app.doc.buildParts(wanted, take, { title: app.get(baseName), signal });
    for (const [index, { bytes }] of more.entries()) await add(parts.length + index, bytes);
    step(parts.length, parts.length);
    signal?.throwIfAborted();
    await files.place();
    return { folder, losses: joinLosses(losses) };
  } catch (error) {
    await files.drop().catch(() => {});
    throw error;
  }
}
