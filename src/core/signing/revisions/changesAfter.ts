import { fullName } from '../../forms/file/fieldTree';
import { asDict, dictAt, nameAt, numberAt } from '../../pdf/objects';
import { documentOver } from '../../pdf/openPdf';
import type { PDFRef } from '../../pdf/pdflib';
import type { CertificationLevel } from '../request';
import { changedAnnotations, hasOtherAnswer, newlyHidden, showsOtherwise } from './changedAnnotations';
import { changedFields } from './changedFields';
import { compareRevisions, type Found } from './compareRevisions';
import { type DrawnUnder, type HiddenZones, isOverInk, LEAVES_ITS_PLACE, type Placed, zoneOf } from './hidesInk';
import type { Unpack } from './imagesUnder';
import { isForbidden, type Signed } from './isForbidden';
import { kindsOf } from './kindsOf';
import { findLaterSignatures, type LaterSignatures } from './laterSignatures';
import { openRevision, type Revision, signedRevision, touchedRefs } from './revision';

/** What a person may be told of a change. */
export type ChangeKind =
  /** Pages were added or removed, or show something else. */
  | 'pages'
  /** Something that was added hides what was signed. */
  | 'covered'
  /** A new signature stands over something that was signed, and lets it be read. */
  | 'overlaid'
  /** A field says something else on its page, though its answer is the same. */
  | 'shown'
  /** Even what is harmless elsewhere: who signed has forbidden it. */
  | 'forbidden'
  /** Signatures that were there are gone, or say something else. */
  | 'signatures'
  /** Answers of the form. */
  | 'form'
  /** Fields came or went, or look otherwise though their answers are the same. */
  | 'fields'
  | 'comments'
  /** What the document does by itself when it is opened. */
  | 'actions'
  /** The update can't be read, or not in one way only. */
  | 'damaged'
  | 'other';

export interface LaterChanges {
  /** Nothing but what leaves the document as it was signed: further signatures, what proves them, metadata. */
  harmless: boolean;
  /** What else there is; empty when it is harmless. */
  changes: ChangeKind[];
  /** The fields that were signed since. */
  signatures: number;
  timestamps: number;
  /** What proves signatures for years was added. */
  validationData: boolean;
  /** The pages hang in another tree: whether they show anything else must be asked of them. */
  hasOtherTree?: boolean;
}

export interface Circumstances {
  /** What the author allows after the signature. */
  certification?: CertificationLevel | null | undefined;
  password?: string | undefined;
  /** Without it, a scan that we can't unpack ourselves counts as if there were something everywhere. */
  unpack?: Unpack['unpack'];
  /** The fields whose signature is forged or damaged: they are nothing but further fields. */
  unproved?: readonly string[];
}

const NOTHING: LaterChanges = { harmless: true, changes: [], signatures: 0, timestamps: 0, validationData: false };

const drawnUnder = new WeakMap<Uint8Array, DrawnUnder>();

/**
 * What was done to a file since so many of its bytes were signed. The two revisions are compared object by object and by
 * meaning: programs write the same thing in many ways.
 */
export async function changesAfter(
  file: Uint8Array,
  signedLength: number,
  { certification, password, unpack, unproved }: Circumstances = {},
): Promise<LaterChanges> {
  const unreadable: LaterChanges = { ...NOTHING, harmless: false, changes: ['damaged'] };
  try {
    const before = await signedRevision(file, signedLength, password);
    const after = await openRevision(file, password, before);
    // Readers mend damage each in their own way. What one of them shows, another may not.
    if (after.isDamaged || after.start < signedLength || !dictAt(after.catalog, 'Pages')) return unreadable;

    const touched = touchedRefs(before, after);
    const later = findLaterSignatures(after, signedLength, touched, unproved);
    const found = compareRevisions(before, after, touched, later);
    const drawn = drawnUnder.get(file) ?? new Map();
    drawnUnder.set(file, drawn);
    const hides: Hides = hidden => isOverInk(before, hidden, drawn, unpack && { unpack });

    const changes = new Set(found.changes);
    for (const placed of found.placed) {
      const zone = zoneOf(placed.widget, asDict(before.at(placed.page)));
      if (!zone || !(await hides({ page: placed.page, zones: [zone] }))) continue;
      const isRead = await letsRead(placed, before, after, hides);
      changes.add(isRead ? 'overlaid' : 'covered');
    }
    const { signatures, timestamps } = later;
    const proves = found.validationData || timestamps > 0;
    if (certification === 1 && (signatures > 0 || later.isSeen || (found.metadata && !proves)))
      changes.add('forbidden');
    if (found.changes.size || found.wrong.length)
      await explain({ before, after, touched, later, found, changes, hides }, { certification, signedLength });
    return {
      harmless: changes.size === 0,
      changes: [...changes],
      signatures,
      timestamps,
      validationData: found.validationData,
      ...(found.hasOtherTree && { hasOtherTree: true }),
    };
  } catch {
    return unreadable;
  }
}

type Hides = (hidden: HiddenZones) => Promise<boolean>;

/** Whether what lies under a new signature is still seen through it: many sign over their printed name. */
async function letsRead({ page: ref, widget }: Placed, before: Revision, after: Revision, hides: Hides) {
  if ((numberAt(widget, 'F') ?? 0) & LEAVES_ITS_PLACE) return false;
  const [old, page] = [before, after].map(({ context }) =>
    documentOver(context)
      .getPages()
      .find(page => page.ref === ref),
  );
  if (!old || !page) return false;
  for (const hidden of newlyHidden([{ page, dict: widget, old: { page: old, dict: undefined } }]))
    if (await hides(hidden)) return false;
  return true;
}

interface Compared {
  before: Revision;
  after: Revision;
  touched: ReadonlySet<PDFRef>;
  later: LaterSignatures;
  found: Found;
  changes: Set<ChangeKind>;
  hides: Hides;
}

/** Finds out what the changed objects mean for those who read the document, and whether its signer allows that. */
async function explain({ before, after, touched, later, found, changes, hides }: Compared, signature: Signed) {
  const fields = changedFields(before, after, touched, field => later.parts.has(field));
  const { answers, signatures, others } = fields;
  for (const kind of kindsOf(before, after, found.wrong, fields)) changes.add(kind);
  const annotations = [...changedAnnotations(before, after, touched, later)];
  for (const annotation of annotations) {
    // Some programs and forgers leave a field out of the form.
    const name = fullName(annotation.dict);
    if (!annotation.old.dict && nameAt(annotation.dict, 'Subtype') === 'Widget') others.add(name);
    if (hasOtherAnswer(annotation)) answers.add(name);
    if (!answers.has(name) && showsOtherwise(annotation)) changes.add('shown');
  }
  for (const hidden of newlyHidden(annotations)) {
    if (changes.has('covered')) break;
    if (await hides(hidden)) changes.add('covered');
  }
  // Whoever fills in a form mostly changes also what its fields have in common.
  const isOtherForm = changes.delete('form') && !answers.size && !signatures.size;
  if (answers.size) changes.add('form');
  if (signatures.size) changes.add('signatures');
  if (isOtherForm || others.size) changes.add('fields');
  else if (changes.has('shown')) changes.delete('fields');
  if (isForbidden(before, changes, fields, signature)) changes.add('forbidden');
}

/** Whoever sees the document now sees something else than what was signed. The others only complete it, or can't be seen. */
export const isAltered = ({ changes }: LaterChanges) =>
  changes.some(kind => ['pages', 'covered', 'shown', 'forbidden'].includes(kind));
