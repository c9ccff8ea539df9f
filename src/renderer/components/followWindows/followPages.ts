import type { FollowComment, FollowPage } from '../../../bridge/followWindows';
import type { Annotation } from '../../../core/comments/annotation';
import type { PageRef } from '../../../core/document/pageRef';
import { compact } from '../../../shared/compact';

/** `before` is the page as the follow windows have it. */
export function sentPage(page: PageRef, before?: PageRef): FollowPage {
  const { annotations, takenComments } = page;
  const [known, coming] = [new Set(before?.annotations), new Set(annotations)];
  return compact({
    ...page,
    annotations: annotations.map(comment => (known.has(comment) ? comment.id : comment)),
    takenComments:
      takenComments && takenComments === before?.takenComments
        ? ('same' as const)
        : takenComments?.map(taken => ({ ...taken, read: coming.has(taken.read) ? taken.read.id : taken.read })),
  });
}

/** Nothing when it names what is not known here. */
export function receivedPage(sent: FollowPage, before?: PageRef): PageRef | undefined {
  let isWhole = true;
  const byId = new Map(before?.annotations.map(comment => [comment.id, comment]));
  function commentOf(sent: FollowComment) {
    const comment = typeof sent === 'string' ? byId.get(sent) : sent;
    isWhole &&= !!comment;
    return comment as Annotation;
  }
  const annotations = sent.annotations.map(commentOf);
  for (const comment of annotations) if (isWhole) byId.set(comment.id, comment);
  const takenComments =
    sent.takenComments === 'same'
      ? before?.takenComments
      : sent.takenComments?.map(taken => ({ ...taken, read: commentOf(taken.read) }));
  isWhole &&= sent.takenComments !== 'same' || !!takenComments;
  return isWhole ? compact({ ...sent, annotations, takenComments }) : undefined;
}
