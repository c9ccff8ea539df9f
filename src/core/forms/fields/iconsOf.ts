import type { BinaryId } from '../../document/binaries';
import type { PageRef } from '../../document/pageRef';

/** The pictures that new buttons show. */
export const iconsOf = (pages: readonly Pick<PageRef, 'fields'>[]): BinaryId[] =>
  pages.flatMap(({ fields }) => fields.flatMap(({ icon, deleted }) => (icon && !deleted ? icon : [])));
