import { type Annotation, newAnnotationId } from '../../comments/annotation';
import { applyMatrix, type Point } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { t } from '../../i18n';
import type { CompareOutcome, Difference, DiffKind, DiffPlace } from '../difference';
import { MARKUP_COLORS } from './markupColors';
import { neighbourPages } from './neighbourPage';
import { withoutMarked } from './withoutMarked';

/** How a page of the newer version is seen. */
export interface SeenPage {
  /** Where a note stands that belongs to no word. */
  corner: Point;
  /** 0, 90, 180 or 270. */
  rotation: number;
}

const SUBJECTS: Readonly<Record<DiffKind, () => string>> = {
  added: () => t('Texte ajouté'),
  removed: () => t('Texte supprimé'),
  changed: () => t('Texte modifié'),
  format: () => t('Mise en forme modifiée'),
};

function differenceText({ kind, before, after, wholePage, older }: Difference) {
  const page = older[0] && older[0].page + 1;
  if (kind === 'added')
    return wholePage ? t('Page ajoutée : « {after} »', { after }) : t('Ajouté : « {after} »', { after });
  if (kind === 'changed') return t('Modifié : « {before} » → « {after} »', { before, after });
  if (kind === 'format') return t('Mise en forme : « {before} » → « {after} »', { before, after });
  return wholePage && page
    ? t('Page {oldPage} de l’ancienne version supprimée : « {before} »', { oldPage: page, before })
    : t('Supprimé : « {before} »', { before });
}

/**
 * The comments that show what has changed in the newer version, by its pages, which count from 0: one for each
 * difference, and another one on each further page over which its words run. None tells of what is marked for redaction.
 */
export function reportComments(whole: CompareOutcome, author: string, seen: (page: number) => SeenPage | undefined) {
  const outcome = withoutMarked(whole);
  const now = new Date().toISOString();
  const beside = neighbourPages(outcome, 'newer');
  const comments = new Map<number, Annotation[]>();
  const views = new Map<number, SeenPage | undefined>();

  function add({ page, rects, insertion }: DiffPlace, difference: Difference, isFurther: boolean) {
    if (!views.has(page)) views.set(page, seen(page));
    const view = views.get(page);
    if (!view) return;
    const text = differenceText(difference);
    const common = {
      id: newAnnotationId(),
      author,
      created: now,
      modified: now,
      contents: isFurther ? t('{text} (suite)', { text }) : text,
      subject: SUBJECTS[difference.kind](),
      color: MARKUP_COLORS[difference.kind],
    };
    const own = comments.get(page) ?? [];
    own.push({ ...common, ...shapeOf(rects, !!insertion, view) });
    comments.set(page, own);
  }

  for (const [rank, difference] of outcome.differences.entries()) {
    const page = beside(rank);
    const places = difference.newer.length || page === undefined ? difference.newer : [{ page, rects: [] }];
    for (const [at, place] of places.entries()) add(place, difference, at > 0);
  }
  return comments;
}

function shapeOf(rects: DiffPlace['rects'], isBar: boolean, { corner, rotation }: SeenPage) {
  const [first] = rects;
  if (!first) return { kind: 'note', at: corner, opacity: 1 } as const;
  const turn = ([undefined, 90, 180, 270] as const)[rotation / 90];
  if (!isBar) return { kind: 'highlight', quads: rects, opacity: 0.4, ...(turn && { rotation: turn }) } as const;
  const { matrix, width, height } = localFrame(first, rotation);
  const size = Math.max(6, height);
  return { kind: 'caret', at: applyMatrix(matrix, [width / 2, 0.15 * size]), size, opacity: 1 } as const;
}
