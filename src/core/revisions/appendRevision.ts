import { fieldNodes, formOf, fullName, isSignature, nameParents } from '../forms/file/fieldTree';
import { LABEL_KEY } from '../metadata/infoKeys';
import { refsFrom } from '../pdf/cleanup';
import { cloneDirect } from '../pdf/cloneDirect';
import { dateString } from '../pdf/dates';
import { CertificateError } from '../pdf/encryption/certificateError';
import { PasswordError } from '../pdf/encryption/passwordError';
import { appendUpdate, type UpdatedObject } from '../pdf/file/appendUpdate';
import { serialise } from '../pdf/file/serialise';
import {
  asRef,
  deleteEntries,
  dictAt,
  dictsAt,
  entryAt,
  infoOf,
  inheritedAt,
  itemsAt,
  nameAt,
  nameText,
  numberAt,
  setEntry,
} from '../pdf/objects';
import { lastXref, openedEncryption, openPdf } from '../pdf/openPdf';
import { type PDFContext, PDFDict, type PDFDocument, PDFNull, type PDFObject, PDFRef, PDFStream } from '../pdf/pdflib';
import { sameBytes } from '../pdf/strings';
import { hexText } from '../pdf/textString';
import { type Pairs, pairObjects } from './pairObjects';

/** What follows the file, of which nothing changes; or what keeps it from having another version. */
export type Appended = { update: Uint8Array<ArrayBuffer> } | { refusal: 'encrypted' | 'damaged' };

interface Manner {
  date?: Date;
  /** The new document was built from a signed one, which has ended the signatures: with the signed version before them, they stay. */
  keepsSignatures?: boolean;
}

/**
 * Adds a complete document to a file as its new version. Every earlier one stays as it is, to the byte, and what the file
 * has already is not written again.
 */
export async function appendRevision(
  previous: Uint8Array,
  next: Uint8Array,
  label = '',
  { date = new Date(), keepsSignatures = false }: Manner = {},
): Promise<Appended> {
  const before = await openPlain(previous);
  if (!before) return { refusal: 'encrypted' };
  if (!lastXref(before)) return { refusal: 'damaged' };
  const after = await openPlain(next);
  if (!after) return { refusal: 'encrypted' };

  const info = infoOf(after) ?? after.context.obj({});
  if (!infoOf(after)) after.context.trailerInfo.Info = after.context.register(info);
  setEntry(info, LABEL_KEY, hexText(label));
  setEntry(info, 'ModDate', dateString(date));
  raiseVersion(before, after);

  const kept = keepsSignatures ? keepSignatures(before, after) : undefined;
  const [is, was] = [after, before].map(({ context }) => context.trailerInfo) as [Trailer, Trailer];
  const given = (['Root', 'Info'] as const).flatMap(key => {
    const [ref, old] = [asRef(is[key]), asRef(was[key])];
    return ref && old ? [[ref, old] as const] : [];
  });
  const pairs = pairObjects(
    { context: after.context, starts: [is.Root, is.Info] },
    { context: before.context, starts: [was.Root, was.Info] },
    [...given, ...(kept?.fields ?? [])],
  );
  return { update: writeUpdate(previous, before, after, pairs, kept?.texts) };
}

type Trailer = PDFContext['trailerInfo'];

/** Writes only objects that differ from their partner in the file, or have none. */
function writeUpdate(
  file: Uint8Array,
  before: PDFDocument,
  after: PDFDocument,
  pairs: Pairs,
  texts: ReadonlyMap<PDFRef, string> = new Map(),
) {
  const { trailerInfo: trailer } = before.context;
  const places = new Map<PDFRef, PDFRef>();
  const { Root, Info } = after.context.trailerInfo;
  for (const ref of refsFrom(after.context, [Root, Info]))
    if (after.context.lookup(ref)) places.set(ref, pairs.get(ref) ?? before.context.nextRef());
  const written = new Map<PDFRef, string>([
    ...texts,
    ...Array.from(places, ([ref, place]) => [ref, String(place)] as const),
  ]);
  const text = (object: PDFObject) => serialise(object, ref => written.get(ref));
  const textBefore = (object: PDFObject) =>
    serialise(object, ref => (before.context.lookup(ref) ? String(ref) : undefined));

  /** Entries may stand in another order. */
  const isAlike = (is: PDFObject, was: PDFObject) =>
    is instanceof PDFDict && was instanceof PDFDict
      ? is.keys().length === was.keys().length &&
        is.entries().every(([key, value]) => {
          const old = was.get(key, true);
          return !!old && text(value) === textBefore(old);
        })
      : text(is) === textBefore(was);

  const changed = new Map<PDFRef, UpdatedObject>();
  for (const [ref, place] of places) {
    const [is, was] = [after.context.lookup(ref) as PDFObject, before.context.lookup(place)];
    if (!(is instanceof PDFStream)) {
      if (!was || was instanceof PDFStream || !isAlike(is, was)) changed.set(place, text(is));
      continue;
    }
    const isSame =
      was instanceof PDFStream &&
      isAlike(withoutLength(is), withoutLength(was)) &&
      sameBytes(is.getContents(), was.getContents());
    if (!isSame)
      changed.set(
        place,
        cloneDirect(is, before.context, value => (value instanceof PDFRef ? (places.get(value) ?? PDFNull) : value)),
      );
  }
  trailer.Root = places.get(Root as PDFRef) as PDFRef;
  trailer.Info = places.get(Info as PDFRef) as PDFRef;
  return appendUpdate(file, before, changed).bytes;
}

/** The length may stand in an object of its own. */
function withoutLength({ dict }: PDFStream) {
  const rest = dict.clone();
  deleteEntries(rest, 'Length');
  return rest;
}

/** Opens a file; nothing for one that is encrypted, be it for those who have no password. */
async function openPlain(bytes: Uint8Array) {
  const doc = await openPdf(bytes).catch(error => {
    if (error instanceof PasswordError || error instanceof CertificateError) return undefined;
    throw error;
  });
  return doc && !openedEncryption(doc) ? doc : undefined;
}

/** The header stays that of the first version. */
function raiseVersion(before: PDFDocument, after: PDFDocument) {
  const versions = ({ context, catalog }: PDFDocument) => [
    context.header.getVersionString(),
    nameAt(catalog, 'Version') ?? '',
  ];
  const needed = versions(after).sort().at(-1) as string;
  if (needed > before.context.header.getVersionString()) setEntry(after.catalog, 'Version', needed);
}

interface Kept {
  fields: (readonly [PDFRef, PDFRef])[];
  /** What references of the new document stand for in the file: those of an object, or what it holds directly. */
  texts: Map<PDFRef, string>;
}

/** Gives the new document back what a build takes from a signed one, where the file still has it. */
function keepSignatures(before: PDFDocument, after: PDFDocument): Kept {
  const kept: Kept = { fields: [], texts: new Map() };
  function keep(is: PDFDict | undefined, was: PDFDict | undefined, ...keys: string[]) {
    for (const key of keys) {
      const value = entryAt(was, key);
      if (!is || (!value && !entryAt(is, key))) continue;
      const standIn = value && after.context.nextRef();
      if (standIn) kept.texts.set(standIn, serialise(value, String));
      setEntry(is, key, standIn);
    }
  }
  const nodesOf = (doc: PDFDocument) => {
    const nodes = fieldNodes(doc.context, itemsAt(formOf(doc), 'Fields'));
    // As a build does: a widget that lacks its field is no change then.
    nameParents(nodes);
    return nodes.filter(({ dict }) => isSignature(dict));
  };
  // A field may have several widgets, which have its name and no signature of their own.
  const left = nodesOf(after).filter(({ dict }) => !inheritedAt(dict, 'V'));
  let isSigned = false;
  for (const { ref, dict } of nodesOf(before)) {
    if (!inheritedAt(dict, 'V')) continue;
    const at = left.findIndex(node => fullName(node.dict) === fullName(dict));
    const [node] = at < 0 ? [] : left.splice(at, 1);
    if (!node) continue;
    isSigned = true;
    // A page that was placed twice has parted its field from the widget.
    const [first, ...others] = entryAt(dict, 'Kids') ? [] : (itemsAt(node.dict, 'Kids') as PDFRef[]);
    const widget = first ?? node.ref;
    kept.fields.push([widget, ref]);
    for (const place of new Set([node.ref, widget, ...others])) keep(after.context.lookup(place, PDFDict), dict, 'V');
    keep(after.context.lookup(widget, PDFDict), dict, 'AP');
  }
  if (!isSigned) return kept;
  keep(formOf(after), formOf(before), 'SigFlags');
  keep(after.catalog, before.catalog, 'Perms', 'DSS');
  keepPageTree(before, after, keep);
  return kept;
}

type Keep = (is: PDFDict, was: PDFDict, ...keys: string[]) => void;

/**
 * A build hangs all pages on one node, and readers would say that each has changed. As many as before hang where those did;
 * what a node hands down stays only where every page has its own.
 */
function keepPageTree(before: PDFDocument, after: PDFDocument, keep: Keep) {
  const pages = after.getPages();
  const root = asRef(entryAt(after.catalog, 'Pages'));
  const old = dictAt(before.catalog, 'Pages');
  if (!root || !old || countLeaves(old) !== pages.length) return;
  const inherited = ['Resources', 'MediaBox', 'CropBox', 'Rotate'].filter(
    key => !pages.every(({ node }) => entryAt(node, key)),
  );
  const left = pages.values();

  function hang(was: PDFDict, ref: PDFRef, Parent?: PDFRef) {
    const kids = dictsAt(was, 'Kids').map(kid => {
      const page = entryAt(kid, 'Kids') ? undefined : left.next().value;
      if (page) setEntry(page.node, 'Parent', ref);
      else return hang(kid, after.context.nextRef(), ref);
      return page.ref;
    });
    const node = after.context.obj({ Type: 'Pages', Kids: kids, Count: numberAt(was, 'Count'), Parent });
    const more = was.keys().map(nameText);
    keep(node, was, ...more.filter(key => !entryAt(node, key) && !inherited.includes(key)));
    after.context.assign(ref, node);
    return ref;
  }
  hang(old, root);
}

/** Counts the leaves of a tree; not a number where nodes form a ring. */
function countLeaves(node: PDFDict, seen = new Set<PDFDict>()): number {
  if (seen.has(node)) return Number.NaN;
  seen.add(node);
  return dictsAt(node, 'Kids').reduce((sum, kid) => sum + (entryAt(kid, 'Kids') ? countLeaves(kid, seen) : 1), 0);
}
