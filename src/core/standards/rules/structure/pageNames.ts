import { pageOf, type Tag } from '../../inspection/tags';

const MOST = 8;

/** By the number of its page the user finds a tag. */
export const pageNameOf = (tag: Tag) => String((pageOf(tag) ?? 0) + 1);

/** The first of these numbers. */
export const pagesList = (names: readonly (string | number)[]) =>
  `${names.slice(0, MOST).join(', ')}${names.length > MOST ? '…' : ''}`;
