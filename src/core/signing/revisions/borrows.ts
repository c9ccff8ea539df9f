import { asStream, dictAt, dictOf, entryAt, nameAt, objectAt } from '../../pdf/objects';
import { readableBytes } from '../../pdf/streams/streamBytes';
import { refsBelow } from './belongings';
import type { Revision } from './revision';
import { saysOne } from './saysOne';

/** What the resources of the form have got: of which kind, and by which name. */
export type Lent = readonly [kind: string, name: string];

/**
 * Whether the picture of an answer or a comment says one of these names, and has nothing of its own by it. Some readers
 * then look in the resources of the form.
 */
export function borrows(revision: Revision, lent: readonly Lent[]): boolean {
  const pictures = revision.objects.entries().map(([, object]) => entryAt(dictOf(object), 'AP'));
  return [...refsBelow(revision, pictures, Number.POSITIVE_INFINITY)].some(ref => {
    const stream = asStream(revision.at(ref));
    if (!stream || nameAt(stream.dict, 'Subtype') === 'Image') return false;
    const own = dictAt(stream.dict, 'Resources');
    const missing = lent.filter(([kind, name]) => !objectAt(dictAt(own, kind), name)).map(([, name]) => `/${name}`);
    const data = missing.length ? readableBytes(stream) : new Uint8Array();
    return !data || saysOne(data, missing);
  });
}
