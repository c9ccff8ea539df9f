import { dictAt } from '../../pdf/objects';
import type { CertificationLevel } from '../request';
import { compareRevisions } from './compareRevisions';
import { type DrawnUnder, hidesInk } from './hidesInk';
import type { Unpack } from './imagesUnder';
import { findLaterSignatures } from './laterSignatures';
import { openRevision, signedRevision, touchedRefs } from './revision';

/** What a person may be told of a change. */
export type ChangeKind =
  /** Pages were added, removed or changed. */
  | 'pages'
  | 'form'
  | 'comments'
  /** A later signature hides what was signed. */
  | 'covered'
  /** Even what is harmless elsewhere: the author has forbidden it. */
  | 'forbidden'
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
}

export interface Circumstances {
  /** What the author allows after the signature. */
  certification?: CertificationLevel | null;
  password?: string | undefined;
  /** Without it, a scan that we can't unpack ourselves counts as if there were something everywhere. */
  unpack?: Unpack['unpack'];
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
  { certification, password, unpack }: Circumstances = {},
): Promise<LaterChanges> {
  const unreadable: LaterChanges = { ...NOTHING, harmless: false, changes: ['damaged'] };
  try {
    const before = await signedRevision(file, signedLength, password);
    const after = await openRevision(file, password, before);
    // Readers mend damage each in their own way. What one of them shows, another may not.
    if (after.isDamaged || after.start < signedLength || !dictAt(after.catalog, 'Pages')) return unreadable;

    const touched = touchedRefs(before, after);
    const later = findLaterSignatures(after, signedLength, touched);
    const { changes, validationData, metadata, placed } = compareRevisions(before, after, touched, later);
    const { signatures, timestamps } = later;
    const drawn = drawnUnder.get(file) ?? new Map();
    drawnUnder.set(file, drawn);
    for (const signature of placed)
      if (await hidesInk(before, signature, drawn, unpack && { unpack })) changes.add('covered');
    const proves = validationData || timestamps > 0;
    if (certification === 1 && (signatures > 0 || later.isSeen || (metadata && !proves))) changes.add('forbidden');
    return { harmless: changes.size === 0, changes: [...changes], signatures, timestamps, validationData };
  } catch {
    return unreadable;
  }
}
