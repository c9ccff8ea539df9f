import { withStoredZones } from '../src/core/accessibility/zones/withStoredZones';
import { picturesBeside } from '../src/core/addedObjects/takenLayer';
import type { BuildOptions } from '../src/core/build/build';
import { buildParts, type Part } from '../src/core/build/buildParts';
import { buildPdfDetailed } from '../src/core/build/buildPdf';
import { binariesOf } from '../src/core/comments/file/binariesOf';
import { commentPlacer } from '../src/core/comments/placeComments';
import { createBinaries } from '../src/core/document/binaries';
import type { DocumentExtras } from '../src/core/document/extras';
import { type PageRef, pagesFromSource, placeOf } from '../src/core/document/pageRef';
import { chooseGroups } from '../src/core/forms/file/formGroups';
import { catalogueDataOf } from '../src/core/opening/catalogueData';
import { takeOver } from '../src/core/opening/takeOver';
import { takeOverPage } from '../src/core/opening/takeOverPage';
import { openPdf } from '../src/core/pdf/openPdf';
import { atOnce } from '../src/core/pdf/steps';
import { keptEncryption } from '../src/core/protection/keptEncryption';

/**
 * Files opened as a tab opens them, once it has read all their pages: the settings are the first one's, and the sources are
 * "s1", "s2"…
 */
export async function openDocument(files: readonly Uint8Array[], password = '') {
  const sources = new Map(files.map((bytes, index) => [`s${index + 1}`, bytes]));
  const binaries = createBinaries();
  const opened = [];
  for (const [id, bytes] of sources) {
    const editable = await openPdf(bytes, password);
    const data = await catalogueDataOf(editable, bytes);
    const pages = pagesFromSource(id, editable.getPageCount());
    opened.push({ ...data, editable, ...takeOver(id, pages, data) });
  }
  const security = await keptEncryption(files[0] as Uint8Array, password);
  const settings = { ...opened[0]?.extras, security } as DocumentExtras;
  const stored = new Map(opened.map(({ readingZones }, index) => [`s${index + 1}`, readingZones]));
  const all = { pages: opened.flatMap(file => file.pages), extras: settings };
  const { extras } = withStoredZones(all, id => stored.get(id));
  const found = new Map();
  for (const file of opened) {
    for (const page of file.pages) {
      found.set(placeOf(page), await takeOverPage(page, file, extras, binaries, () => undefined));
    }
  }
  const pages = commentPlacer(found, new Set())(all.pages);
  const groups = atOnce(chooseGroups(opened.map(({ editable: doc }) => ({ doc }))));
  const formGroups = new Map([...sources.keys()].flatMap((id, at) => (groups[at] ? [[id, groups[at]]] : [])));
  const passwords = new Map(Array.from(sources.keys(), id => [id, password]));

  const optionsFor = (chosen: readonly PageRef[], changed: Partial<DocumentExtras> = {}, more: BuildOptions = {}) => {
    const held = binaries.bytesOf([...binariesOf(chosen), ...picturesBeside(chosen)]);
    return {
      extras: { ...extras, ...changed },
      passwords,
      formGroups,
      ...more,
      binaries: new Map([...held, ...(more.binaries ?? [])]),
    };
  };

  return {
    docs: opened.map(file => file.editable),
    pages,
    extras,
    build: (chosen: readonly PageRef[] = pages, changed?: Partial<DocumentExtras>, options?: BuildOptions) =>
      buildPdfDetailed(sources, chosen, optionsFor(chosen, changed, options)),
    buildParts: (parts: readonly Part[], changed?: Partial<DocumentExtras>, options?: BuildOptions) =>
      buildParts(
        sources,
        parts,
        optionsFor(
          parts.flatMap(part => part.pages),
          changed,
          options,
        ),
      ),
  };
}
