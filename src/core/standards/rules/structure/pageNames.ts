import { pageOf, type Tag } from '../../inspection/tags';

/** By the number of its page the user finds a tag. */
export const pageNameOf = (tag: Tag) => String((pageOf(tag) ?? 0) + 1);
