import {
  type CompareOptions,
  type CompareOutcome,
  type Difference,
  type DiffKind,
  type DiffPlace,
  sidesOf,
} from '../../../core/comparison/difference';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import type { DocumentFile } from '../../pdf/opening/source';
import { defineSlice, derive } from '../../window/slices';
import { panelState } from '../frame/panels';

/** What was compared with what. */
export interface Compared {
  reference: DocumentFile;
  options: CompareOptions;
  /** Of the open document, as they were then: the outcome counts them. */
  pages: Pages;
  extras: DocumentExtras;
  /** Of `documentState`. */
  edition: number;
}

export const NO_OUTCOME = {
  outcome: null as CompareOutcome | null,
  compared: null as Compared | null,
  active: null as number | null,
  place: 0,
  from: 0,
};

/** The comparison of the panel "compare". */
export const comparison = defineSlice({
  /** Another version, as a PDF. A further one begins another comparison. */
  reference: null as DocumentFile | null,
  options: {} as CompareOptions,
  /** Null while there is none: none has been asked for, it is being worked out, or it has failed. */
  outcome: NO_OUTCOME.outcome,
  /** Of the outcome. */
  compared: NO_OUTCOME.compared,
  /** The rank of the difference that was gone to last. */
  active: NO_OUTCOME.active,
  /** Which of its places was gone to: a text that is repeated on many pages has one on each. */
  place: NO_OUTCOME.place,
  /** Without an active one, the rank at which one goes on: the user has settled the one before it. */
  from: NO_OUTCOME.from,
  /** Kinds that are neither listed nor marked. */
  hidden: new Set() as ReadonlySet<DiffKind>,
  /** How far it is, or why it has failed. */
  note: '',
  running: false,
  /** By the user: it starts again when he asks for it. */
  stopped: false,
});

/** A difference on a page of the open document. */
export interface DifferenceMark extends Pick<DiffPlace, 'rects' | 'insertion'> {
  rank: number;
  kind: DiffKind;
}

export const openSide = (difference: Difference, { options }: CompareOutcome) =>
  sidesOf(difference, options.openIsOld).open;

const NO_MARKS: ReadonlyMap<string, readonly DifferenceMark[]> = new Map();

/** By page id: they stay with their pages, wherever these are moved. */
export const differenceMarks = derive(
  ({ get }) => [
    get(comparison).outcome,
    get(comparison).compared,
    get(comparison).hidden,
    get(panelState).open === 'compare',
  ],
  (outcome, compared, hidden, isShown) => {
    if (!outcome || !compared || !isShown) return NO_MARKS;
    const marks = new Map<string, DifferenceMark[]>();
    for (const [rank, difference] of outcome.differences.entries()) {
      const { kind } = difference;
      if (hidden.has(kind)) continue;
      for (const { page, rects, insertion } of openSide(difference, outcome)) {
        const id = compared.pages[page]?.id;
        if (!id) continue;
        const own = marks.get(id) ?? [];
        own.push({ rank, kind, rects, ...(insertion && { insertion }) });
        marks.set(id, own);
      }
    }
    return marks;
  },
);
