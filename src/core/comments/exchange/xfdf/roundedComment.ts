import { colorOfHex, hexOf } from '../../../geometry/color';
import type { Annotation } from '../../annotation';
import { GEOMETRY_KEYS } from '../../commentKeys';
import { rounded } from './markup';

const KEYS = [...GEOMETRY_KEYS, 'width', 'fontSize', 'opacity'];

/**
 * The comment as those will have it who read the file. All that is measured and drawn of it comes after that: what was
 * read from a file is written again as it stands there.
 */
export function roundedComment(comment: Annotation): Annotation {
  const copy = { ...comment, color: colorOfHex(hexOf(comment.color)) ?? comment.color };
  for (const key of KEYS) {
    if (key in copy) Reflect.set(copy, key, roundedAll(Reflect.get(copy, key)));
  }
  // The frame of a caret has odd shares of its size.
  if (copy.kind === 'caret') copy.size = Math.round(copy.size * 50) / 50;
  return copy;
}

const roundedAll = (value: unknown): unknown =>
  typeof value === 'number' ? rounded(value) : Array.isArray(value) ? value.map(roundedAll) : value;
