import type { PageAnnotation } from '../../pdf/annotations';
import { nameAt } from '../../pdf/objects';
import type { PDFDict, PDFRef } from '../../pdf/pdflib';

/** An annotation that has a number of its own, so that others can lead to it. */
export type NumberedAnnotation = PageAnnotation & { ref: PDFRef };

/**
 * Such an annotation answers nothing: together with what its /IRT names it makes one proposal, such as a new word and a
 * struck one.
 */
export const isGrouped = (dict: PDFDict) => nameAt(dict, 'RT') === 'Group';

/** Which annotations of a list answer which. `parentOf` tells what one of them answers. `ref` is what it goes by. */
export function threadsOf<Ref extends object, Listed extends { ref: Ref }>(
  list: readonly Listed[],
  parentOf: (annotation: Listed) => Ref | undefined,
) {
  const here = new Set(list.map(({ ref }) => ref));
  const parents = new Map<Ref, Ref>();
  for (const annotation of list) {
    const parent = parentOf(annotation);
    // Some programs delete a comment without its answers: then these are all that is left.
    if (parent && here.has(parent)) parents.set(annotation.ref, parent);
  }

  const starts = new Map<Ref, Ref>();
  function startOf(ref: Ref): Ref {
    const passed = new Set<Ref>();
    let at = ref;
    for (let parent = parents.get(at); parent && !starts.has(at); parent = parents.get(at)) {
      // In a damaged file they may answer each other in a ring: it is cut where it is entered.
      if (passed.has(at)) parents.delete(at);
      else {
        passed.add(at);
        at = parent;
      }
    }
    const start = starts.get(at) ?? at;
    for (const answer of passed) starts.set(answer, start);
    return start;
  }

  const answers = new Map<Ref, Listed[]>();
  for (const annotation of list) {
    const start = parents.has(annotation.ref) ? startOf(annotation.ref) : annotation.ref;
    if (start === annotation.ref) continue;
    const thread = answers.get(start);
    if (thread) thread.push(annotation);
    else answers.set(start, [annotation]);
  }
  return {
    /** All that answer the annotation or one of its answers, in the order of the list. */
    answersTo: (ref: Ref): readonly Listed[] => answers.get(ref) ?? [],
    isAnswer: (ref: Ref) => parents.has(ref),
  };
}
