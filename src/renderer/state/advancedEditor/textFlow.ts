import type { OnPage } from '../../../core/advancedEditor/layout/carryAlong';
import type { PageFlow } from '../../../core/advancedEditor/layout/pageFlow';
import type { PageRef } from '../../../core/document/pageRef';
import type { Size } from '../../../core/geometry/geometry';
import { defineSlice, derive } from '../../window/slices';

/** Where the paragraphs of a page stand, as far as that has been worked out. */
export interface FlowedPage {
  flow: PageFlow;
  onPage: OnPage;
}

export interface FlowFollower {
  /** Settles once all is worked out; nothing when it is already. Fails where that can't be done. */
  settle(): Promise<void> | undefined;
  stop(): void;
}

export const textFlow = defineSlice({
  follower: null as FlowFollower | null,
  /** By page id: those on which something has been changed since the advanced editor was opened. */
  pages: new Map() as ReadonlyMap<string, FlowedPage>,
  /** Empty pages, by `sizeKey`, for what no longer fits. */
  blanks: new Map() as ReadonlyMap<string, PageRef>,
});

export const sizeKey = ({ width, height }: Size) => `${width} ${height}`;

/** Of the paragraphs, which go to further pages at the end. */
export const leavingCount = derive(
  ({ get }) => [get(textFlow).pages],
  pages => [...pages.values()].reduce((count, { flow }) => count + flow.leaving.length, 0),
);
