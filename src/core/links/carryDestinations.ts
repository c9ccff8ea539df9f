// Named destinations, and all that jumps to a destination, in a document whose pages were copied.

import type { PageRefOf } from '../forms/actions/actionDict';
import { removeAnnotations } from '../pdf/annotations';
import { cloneDirect } from '../pdf/cloneDirect';
import { asDict, asNumber, deleteEntries, entryAt, nameAt, objectAt, setEntry } from '../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFObject, type PDFRef } from '../pdf/pdflib';
import { isOneFile, type SourceCopy } from '../pdf/sourceCopy';
import {
  destArray,
  destName,
  encodeName,
  NamedDestinations,
  type StoredDestination,
  writeNamedDests,
} from './destinations';
import { dropActions } from './dropActions';
import { type PlacedDestination, validDestName } from './namedDestinations';

interface CopiedFile {
  copy: SourceCopy;
  names: NamedDestinations;
  isCorrected: boolean;
}

/** A named destination of the output. Only the links of its owner go on using it. */
interface Written extends StoredDestination {
  owner: CopiedFile | undefined;
  /** The name by which they know it. */
  readAs: string;
}

/**
 * Writes the named destinations, the `edited` ones or those of the files, and takes out the jumps to pages that were
 * left out. A link that did nothing else goes; one whose destination never existed stays as it was. Where names
 * of a `corrected` file lead nowhere in it, they mean those of the document.
 */
export function carryDestinations(
  out: PDFDocument,
  copies: readonly SourceCopy[],
  edited: readonly PlacedDestination[] | undefined,
  pageRefOf: PageRefOf,
  corrected: ReadonlySet<SourceCopy> = new Set(),
) {
  const files = copies.map(copy => ({
    copy,
    names: new NamedDestinations(copy.catalog),
    isCorrected: corrected.has(copy),
  }));
  const carried = carriedNames(files);
  const list = edited ? editedNames(out, edited, pageRefOf, files, carried) : carried;
  const written = byName(list);
  const known = new Map(list.map(entry => [entry.readAs, entry]));

  /** The links and bookmarks that have lost their target. */
  const orphans = new Set<PDFDict>();
  if (edited || !isOneFile(copies)) {
    for (const file of files) settleJumps(file, written, known, orphans);
    writeNamedDests(out, list);
    for (const page of orphans.size ? out.getPages() : []) {
      removeAnnotations(page, ({ dict }) => orphans.has(dict) && nameAt(dict, 'Subtype') === 'Link');
    }
  }
  function destKeyOf(name: string, page?: PDFRef) {
    // A link that was read from the file after the renaming has the old name.
    const entry = written.get(name) ?? known.get(name);
    return entry && (!page || pageOf(entry) === page) ? entry.key : undefined;
  }
  return { orphans, destKeyOf };
}

const pageOf = ({ owner, value }: Written) =>
  (value instanceof PDFArray ? value : owner?.names.explicit(value))?.get(0);

/** Of several with one name, the first. */
const byName = (list: readonly Written[]) => new Map(list.toReversed().map(entry => [entry.name, entry]));

/** A name belongs to the first file in which it still leads somewhere. */
function carriedNames(files: readonly CopiedFile[]): Written[] {
  const alive = files.flatMap(owner =>
    owner.names.all
      .filter(({ value }) => !leadsToLeftOut(owner.names.explicit(value), owner.copy))
      .map(stored => ({ ...stored, owner, readAs: stored.name })),
  );
  const firsts = byName(alive);
  return alive.filter(({ name, owner }) => firsts.get(name)?.owner === owner);
}

/** A name that came with a file keeps its bytes: links from other files use them. */
function editedNames(
  out: PDFDocument,
  edited: readonly PlacedDestination[],
  pageRefOf: PageRefOf,
  files: readonly CopiedFile[],
  carried: readonly Written[],
): Written[] {
  const originals = byName(carried);
  const list = edited.flatMap(({ name, pageId, view, readAs = name }) => {
    const page = pageRefOf(pageId);
    const original = originals.get(readAs);
    const file = original?.owner ?? files.find(({ names }) => names.named(readAs));
    const spelt = readAs === name ? file?.names.named(name)?.key : undefined;
    const key = spelt ?? (validDestName(name) ? encodeName(name) : undefined);
    if (!page || !key) return [];
    // Another place that was given the name of a removed one is none that the file's links lead to.
    const owner = original && pageOf(original) !== page ? undefined : file;
    return [{ name, key, owner, readAs, value: out.context.obj(destArray(page, view)) }];
  });
  return [...byName(list).values()];
}

/** On the way, a page that is given by its index becomes a reference, and so follows its page. */
function leadsToLeftOut(dest: PDFArray | undefined, copy: SourceCopy): boolean {
  const numbered = copy.source.getPages()[asNumber(dest?.get(0)) ?? -1];
  if (numbered) dest?.set(0, copy.arrivalAt(numbered.ref));
  return dest?.get(0) === copy.gone;
}

function settleJumps(
  file: CopiedFile,
  written: ReadonlyMap<string, Written>,
  known: ReadonlyMap<string, Written>,
  orphans: Set<PDFDict>,
) {
  const { copy } = file;
  const dicts = copy.dicts();
  const deadActions = new Set<PDFObject | undefined>();
  const lost = new Set<PDFDict>();

  for (const dict of dicts) {
    // The film of this action was to be shown on a page that was left out.
    if (nameAt(dict, 'S') === 'Rendition' && entryAt(dict, 'AN') === copy.gone) {
      deadActions.add(dict);
      lost.add(dict);
    }
    const key = nameAt(dict, 'S') === 'GoTo' ? 'D' : 'Dest';
    const now = settleJump(dict, key, file, written, known);
    if (now === 'leads') continue;
    if (key === 'D') deadActions.add(dict);
    else deleteEntries(dict, 'Dest');
    if (now === 'dead') lost.add(dict);
  }

  for (const dict of deadActions.size || lost.size ? dicts : []) {
    const action = asDict(objectAt(dict, 'A'));
    if (deadActions.size) dropActions(dict, deadActions);
    const hasLost = lost.has(dict) || (action && lost.has(action));
    if (hasLost && !entryAt(dict, 'A') && !entryAt(dict, 'Dest')) orphans.add(dict);
  }
}

/**
 * Has it lead to the same place as before. It is dead if that was left out, and misleads if it never led anywhere and would
 * lead into another file now.
 */
function settleJump(
  dict: PDFDict,
  key: 'D' | 'Dest',
  file: CopiedFile,
  written: ReadonlyMap<string, Written>,
  known: ReadonlyMap<string, Written>,
): 'leads' | 'dead' | 'misleads' {
  const { copy, names, isCorrected } = file;
  const dest = objectAt(dict, key);
  if (!dest) return 'leads';
  const name = destName(dest);
  const own = name === undefined ? undefined : known.get(name);
  if (own?.owner === file) {
    if (own.name !== name) setEntry(dict, key, own.key);
    return 'leads';
  }

  const namesake = own ?? (name === undefined ? undefined : written.get(name));
  const explicit = names.explicit(dest);
  const isDead = explicit ? leadsToLeftOut(explicit, copy) : copy.share?.leadsAway(dest);
  if (isCorrected && namesake && !asDict(dict.context.lookup(explicit?.get(0)))) {
    setEntry(dict, key, namesake.key);
    return 'leads';
  }
  if (isDead) return 'dead';
  // A name that another file has, or that the user has removed, gives way to the place that it stood for.
  if (explicit && name !== undefined) setEntry(dict, key, cloneDirect(explicit, dict.context));
  return !explicit && namesake?.owner && namesake.owner !== file ? 'misleads' : 'leads';
}

/** The destination at which the document opens goes if it led to a page that was left out. */
export function settleOpening(out: PDFDocument, main: SourceCopy) {
  const opening = objectAt(main.catalog, 'OpenAction');
  const isDead = opening instanceof PDFArray && leadsToLeftOut(opening, main);
  setEntry(out.catalog, 'OpenAction', isDead ? undefined : entryAt(main.catalog, 'OpenAction'));
}
