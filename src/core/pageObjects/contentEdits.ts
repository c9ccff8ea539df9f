import { compact } from '../../shared/compact';
import type { BinaryId } from '../document/binaries';
import type { PageRef } from '../document/pageRef';

/** What the user has done to what a page itself draws. */
export type ContentEdits = Pick<PageRef, 'textEdits' | 'hiddenTextGone' | 'objectEdits' | 'erasedZones' | 'movedRules'>;

export const editsContent = ({ textEdits, hiddenTextGone, objectEdits, erasedZones, movedRules }: ContentEdits) =>
  !!hiddenTextGone || [textEdits, objectEdits, erasedZones, movedRules].some(list => list?.length);

/** Nothing else of a page's record. */
export const contentEdits = ({
  textEdits,
  hiddenTextGone,
  objectEdits,
  erasedZones,
  movedRules,
}: ContentEdits): ContentEdits => compact({ textEdits, hiddenTextGone, objectEdits, erasedZones, movedRules });

/** The pictures that take the place of objects. */
export const editPictures = (pages: readonly Pick<ContentEdits, 'objectEdits'>[]): BinaryId[] =>
  pages.flatMap(({ objectEdits }) => objectEdits.flatMap(({ picture }) => picture?.binary ?? []));
