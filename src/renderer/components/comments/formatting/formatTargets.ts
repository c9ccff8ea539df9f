import { isShownByFile } from '../../../../core/comments/takenComment';
import { selectedComment, selectedComments } from '../../../state/comments/comments';
import { derive } from '../../../window/slices';

/** The comments that can be arranged, the selected one first, and those that take another look. Protected ones do neither. */
export const formatTargets = derive(
  ({ get }) => [get(selectedComment), get(selectedComments)],
  (selected, all) => {
    const comments = all.filter(({ locked }) => !locked);
    return {
      pageId: selected?.page.id ?? '',
      comments,
      formatted: comments.filter(comment => !selected || !isShownByFile(comment, selected.page)),
      protects: !!selected?.annotation.locked,
    };
  },
);
