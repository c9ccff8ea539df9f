import type { Annotation, Caret, Note } from '../../../../core/comments/annotation';
import { annotationBounds } from '../../../../core/comments/shape/bounds';
import { changePage, type Pages } from '../../../../core/document/pageList';
import type { PageRef } from '../../../../core/document/pageRef';
import { touches } from '../../../../core/geometry/boxes';
import {
  applyMatrix,
  IDENTITY,
  invertMatrix,
  normalizeRect,
  type Point,
  type Rect,
  transformRect,
} from '../../../../core/geometry/geometry';
import type { NewLink } from '../../../../core/links/newLink';
import { type ChangedText, piecesNow, placesNow, pointNow, zonesWithin } from '../../../pdf/editing/followWords';

/** Comments and links by the places that they have: one that has another has been moved since. */
export interface MarksNow {
  quads: ReadonlyMap<readonly Rect[], readonly Rect[]>;
  points: ReadonlyMap<Point, Point>;
  links: ReadonlyMap<Rect, Rect>;
}

/** Where those of a page belong, once texts have changed that were right `before`. */
export async function marksNow(before: PageRef, page: PageRef, texts: readonly ChangedText[]): Promise<MarksNow> {
  const [quads, points, links] = [new Map<readonly Rect[], readonly Rect[]>(), new Map<Point, Point>(), new Map()];
  const former = new Map([...before.annotations, ...before.newLinks].map(mark => [mark.id, mark]));
  for (const comment of page.annotations) {
    const was = former.get(comment.id) as Annotation | undefined;
    if ('quads' in comment && was && 'quads' in was) {
      const pieces = await piecesNow(was.quads, texts);
      if (pieces.size)
        quads.set(
          comment.quads,
          was.quads.flatMap(quad => pieces.get(quad) ?? [quad]),
        );
    } else if (isAtWord(comment) && was && isAtWord(was)) {
      const now = await placeNow(was, texts);
      if (now) points.set(comment.at, now);
    }
  }
  for (const link of page.newLinks) {
    const was = former.get(link.id) as NewLink | undefined;
    const now = was && !isLeftToFile(was) ? await linkNow(normalizeRect(...was.rect), texts) : undefined;
    if (now) links.set(link.rect, now);
  }
  return { quads, points, links };
}

const isAtWord = (comment: Annotation): comment is Note | Caret => comment.kind === 'note' || comment.kind === 'caret';

/** A link that stays where the file has it follows its words there, when the file is written. */
const isLeftToFile = ({ rect, origin }: NewLink) => !!origin && String(rect) === String(origin.read.rect);

async function placeNow(comment: Note | Caret, texts: readonly ChangedText[]) {
  const around = annotationBounds(comment);
  for (const { stood, turn = IDENTITY, words } of texts) {
    if (!touches(around, stood)) continue;
    const now = pointNow(...(await words()), applyMatrix(turn, comment.at), transformRect(turn, around));
    if (now) return applyMatrix(invertMatrix(turn), now);
  }
  return undefined;
}

/** One whose words a new line has parted stays on the first of them. */
async function linkNow(rect: Rect, texts: readonly ChangedText[]) {
  for (const { stood, turn = IDENTITY, words } of texts) {
    if (!zonesWithin(stood, [rect]).length) continue;
    const [first] = placesNow(...(await words()), transformRect(turn, rect))?.places ?? [];
    if (first) return transformRect(invertMatrix(turn), first);
  }
  return undefined;
}

/** In every state of a page that has the same text. */
export const putMarks = (pages: Pages, { id, textEdits }: PageRef, { quads, points, links }: MarksNow) =>
  changePage(pages, id, page => {
    const annotations = page.annotations.map((comment): Annotation => {
      const pieces = 'quads' in comment ? quads.get(comment.quads) : undefined;
      const at = isAtWord(comment) ? points.get(comment.at) : undefined;
      return pieces || at ? ({ ...comment, ...(pieces ? { quads: pieces } : { at }) } as Annotation) : comment;
    });
    const newLinks = page.newLinks.map(link => {
      const rect = links.get(link.rect);
      return rect ? { ...link, rect } : link;
    });
    return page.textEdits === textEdits && { annotations, newLinks };
  });
