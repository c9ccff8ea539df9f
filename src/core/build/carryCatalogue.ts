import { copyLanguage } from '../accessibility/mergeStructure';
import { asBytes, asList, deleteEntries, dictAt, nameText, setEntry } from '../pdf/objects';
import { type Build, copiesOf } from './build';

/** What vouches for the bytes of the file as it was, and what only the settings write. */
const NEVER_CARRIED = ['Type', 'Pages', 'Perms', 'DSS', 'Search', 'OPdfReview'];
/** Other programs' records of all the pages, which can't be cut to those that are left. */
const OF_ALL_PAGES = ['PieceInfo', 'SpiderInfo', 'DPartRoot'];

/** The output starts as the main file, whole: the later stages change what was edited, joined or left out. */
export function carryCatalogue(build: Build) {
  const { out, main, sources } = build;
  const { catalog, info, source } = main.copy;
  for (const copy of copiesOf(build)) if (copy.isCut) deleteEntries(copy.catalog, ...OF_ALL_PAGES);

  for (const [key, value] of catalog.entries()) if (!NEVER_CARRIED.includes(nameText(key))) out.catalog.set(key, value);
  // The stages still read the main file's trees after they have written the output's.
  setEntry(out.catalog, 'Names', dictAt(catalog, 'Names')?.clone());
  for (const { copy } of sources) copyLanguage(out, copy);

  out.context.trailerInfo.Info = info && out.context.register(info);
  const [id] = asList(source.context.lookup(source.context.trailerInfo.ID)) ?? [];
  out.context.trailerInfo.ID = asBytes(id) && out.context.obj([id, id]);
}
