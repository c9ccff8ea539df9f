import type { Build } from '../build/build';
import { asBytes, asList, dictAt, nameText, setEntry } from '../pdf/objects';
import { copyLanguage } from '../structure/mergeStructure';

/** What vouches for the bytes of the file as it was, and what only the settings write. */
const NEVER_CARRIED = ['Type', 'Pages', 'Perms', 'DSS', 'Search', 'OPdfReview'];
/** All else may be other programs' records of all the pages, which can't be cut to those that are left. */
export const KEPT_OF_CUT =
  `Version Extensions PageLabels Names Dests ViewerPreferences PageLayout PageMode Outlines Threads OpenAction AA URI
  AcroForm Metadata StructTreeRoot MarkInfo Lang OutputIntents OCProperties Legal Requirements Collection NeedsRendering
  AF OPdfDoc OPdfDocFiles`.split(/\s+/);

/** The output starts as the main file, whole: the later stages change what was edited, joined or left out. */
export function carryCatalogue(build: Build) {
  const { out, main, sources } = build;
  const { catalog, info, source, isCut } = main.copy;
  for (const [key, value] of catalog.entries()) {
    const name = nameText(key);
    if (isCut ? KEPT_OF_CUT.includes(name) : !NEVER_CARRIED.includes(name)) out.catalog.set(key, value);
  }
  // The stages still read the main file's trees after they have written the output's.
  setEntry(out.catalog, 'Names', dictAt(catalog, 'Names')?.clone());
  for (const { copy } of sources) copyLanguage(out, copy);

  out.context.trailerInfo.Info = info && out.context.register(info);
  const [id] = asList(source.context.lookup(source.context.trailerInfo.ID)) ?? [];
  out.context.trailerInfo.ID = asBytes(id) && out.context.obj([id, id]);
}
