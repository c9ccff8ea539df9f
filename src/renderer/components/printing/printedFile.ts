/*
 * Chooses between two ways to get the bytes that are printed. When a source already holds exactly
 * the chosen pages, its bytes are copied and handed over with its password and layer states.
 * Otherwise the pages are built into a new file, and those reported as unread go through
 * withoutPictured first.
 */
import type { Pages } from '../../../core/document/pageList';
import { layerStatesOf, passwordsOf } from '../../pdf/building/buildDocument';
import { copyOf } from '../../pdf/opening/engine';
import type { PrintedFile } from '../../pdf/printing/sheetMaker';
import { unreadPages, withoutPictured } from '../../pdf/printing/unreadPages';
import { baseName } from '../../state/document/document';
import type { AppWindow } from '../../window/appWindow';
import type { PrintedDocument } from './printChoice';

/** A file with the chosen pages of a document, for printing only. */
export async function printedFile(
  app: AppWindow,
  document: PrintedDocument,
  chosen: Pages,
  signal: AbortSignal,
): Promise<PrintedFile> {
  const source = fileOf(document, chosen);
  if (!source) {
    const title = app.get(baseName);
    const { extras, sources } = document;
    const unread = await unreadPages(chosen, sources);
    // The index is the position among the chosen pages, not in the document: with pages 2 and 5
    // chosen, page 5 is looked up as 1.
    const written = chosen.map((page, index) => (unread?.pages.has(index) ? withoutPictured(page) : page));
    const choices = { plain: true, isPrint: true };
    const { bytes, removedTexts } = await app.doc.build(written, { ...choices, extras, title, signal });
    return { bytes, unread, removedTexts };
  }
  const layers = await layerStatesOf([source]);
  return {
    bytes: await copyOf(source.bytes),
    password: passwordsOf([source]).get(source.id),
    layers: layers.get(source.id),
  };
}

/** The file that holds exactly these pages: nothing has to be built. */
function fileOf({ pristine, pages, sources }: PrintedDocument, chosen: Pages) {
  const [source] = sources;
  // Pages are compared by identity and in order, so the same pages in another order lead to a
  // build.
  const isWhole = chosen.length === pages.length && chosen.every((page, index) => page === pages[index]);
  // Only a build takes out what is marked for redaction.
  const isMarked = pages.some(page => page.redactions.length > 0);
  return pristine && isWhole && !isMarked && source && !source.damaged ? source : undefined;
}
