import { copyLanguage } from '../accessibility/mergeStructure';
import { freeNames } from '../attachments/attachment';
import {
  asBytes,
  asDict,
  asList,
  asText,
  deleteEntries,
  dictAt,
  ensureDict,
  entriesOf,
  nameText,
  setEntry,
} from '../pdf/objects';
import type { PDFDocument } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { keyBytes, keyLike, namePairs, type TreePair, writeNameTree } from '../pdf/trees';
import { type Build, copiesOf } from './build';

/** What vouches for the bytes of the file as it was, and what only the settings write. */
const NEVER_CARRIED = ['Type', 'Pages', 'Perms', 'DSS', 'Search', 'OPdfReview'];
/** Other programs' records of all the pages, which can't be cut to those that are left. */
const OF_ALL_PAGES = { catalogue: ['PieceInfo', 'SpiderInfo', 'DPartRoot'], names: ['IDS', 'URLS'] };
/** These name trees have stages of their own. */
const OWN_STAGES = ['Dests', 'EmbeddedFiles'];

/** The output starts as the main file, whole: the later stages change what was edited, joined or left out. */
export function carryCatalogue(build: Build) {
  const { out, main, sources } = build;
  const { catalog, info, source } = main.copy;
  const copies = copiesOf(build);
  for (const copy of copies.filter(copy => copy.isCut)) {
    deleteEntries(copy.catalog, ...OF_ALL_PAGES.catalogue);
    deleteEntries(dictAt(copy.catalog, 'Names'), ...OF_ALL_PAGES.names);
  }

  for (const [key, value] of catalog.entries()) if (!NEVER_CARRIED.includes(nameText(key))) out.catalog.set(key, value);
  // The stages still read the main file's trees after they have written the output's.
  setEntry(out.catalog, 'Names', dictAt(catalog, 'Names')?.clone());
  if (copies.length > 1 || main.copy.isCut) joinNameTrees(out, copies);
  for (const { copy } of sources) copyLanguage(out, copy);

  out.context.trailerInfo.Info = info && out.context.register(info);
  const [id] = asList(source.context.lookup(source.context.trailerInfo.ID)) ?? [];
  out.context.trailerInfo.ID = asBytes(id) && out.context.obj([id, id]);
}

/** All scripts are kept, since each file's fields may call its own. In the other trees the first file has the say. */
function joinNameTrees(out: PDFDocument, copies: readonly SourceCopy[]) {
  const trees = new Map<string, Map<string, TreePair>>();
  const freeScriptName = freeNames();
  for (const [name, tree] of copies.flatMap(copy => entriesOf(dictAt(copy.catalog, 'Names')))) {
    if (OWN_STAGES.includes(name)) continue;
    const pairs = trees.get(name) ?? new Map<string, TreePair>();
    trees.set(name, pairs);
    for (const [stored, value] of namePairs(asDict(tree))) {
      const text = asText(stored) ?? '';
      const free = name === 'JavaScript' ? freeScriptName(text) : text;
      const key = keyLike(stored, free);
      if (out.context.lookup(value) && !pairs.has(keyBytes(key))) pairs.set(keyBytes(key), [key, value]);
    }
  }
  for (const [name, pairs] of trees) writeNameTree(ensureDict(out.catalog, 'Names'), name, [...pairs.values()]);
}
