import { selectedComment, selectedComments } from '../../../state/comments/comments';
import { derive } from '../../../window/slices';

/** The comments that a change of format reaches, the selected one first. A protected one stays as it is. */
export const formatTargets = derive(
  ({ get }) => [get(selectedComment), get(selectedComments)],
  (selected, comments) => ({
    pageId: selected?.page.id ?? '',
    comments: comments.filter(({ locked }) => !locked),
    protects: !!selected?.annotation.locked,
  }),
);
