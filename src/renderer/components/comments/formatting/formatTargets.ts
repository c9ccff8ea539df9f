import { commentsUi, selectedComment } from '../../../state/comments';
import { derive } from '../../../window/slices';

/** The comments that a change of format reaches, the selected one first. A protected one stays as it is. */
export const formatTargets = derive(
  ({ get }) => [get(selectedComment), get(commentsUi).multi],
  (selected, multi) => {
    if (!selected) return { pageId: '', comments: [], protects: false };
    const { page, annotation } = selected;
    const others = page.annotations.filter(({ id }) => multi.has(id) && id !== annotation.id);
    return {
      pageId: page.id,
      comments: [annotation, ...others].filter(({ locked }) => !locked),
      protects: !!annotation.locked,
    };
  },
);
