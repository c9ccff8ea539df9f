// The comments that are made of selected text. `lines` are its rectangles in page space, one for each line; `rotation` is
// the turn of the page at which they read upright.
import { applyMatrix, type Rect } from '../geometry/geometry';
import { localFrame } from '../geometry/viewGeometry';
import { t } from '../i18n';
import { type Caret, newAnnotationId, type TextMark } from './annotation';
import { defaultOpacityFor } from './commentFormat';
import { defaultColorFor } from './palette';

export type MarkKind = TextMark['kind'];

function base(author: string, kind: MarkKind | 'caret', contents: string) {
  const now = new Date().toISOString();
  return {
    id: newAnnotationId(),
    author,
    created: now,
    modified: now,
    contents,
    color: defaultColorFor(kind),
    opacity: defaultOpacityFor(kind),
  };
}

/** Of selected text. */
interface MarkedLines {
  /** At least one, in reading order. */
  lines: readonly Rect[];
  rotation?: TextMark['rotation'];
}

export const textMark = (
  author: string,
  kind: MarkKind,
  { lines, rotation }: MarkedLines,
  contents: string,
): TextMark => ({ ...base(author, kind, contents), kind, quads: lines, ...(rotation && { rotation }) });

/** A reviewer's correction. */
export interface TextProposal extends MarkedLines {
  kind: 'replace' | 'insert' | 'delete';
  selected: string;
  /** What is typed; empty for a deletion. */
  text: string;
}

export function proposalComment(author: string, proposal: TextProposal): TextMark | Caret {
  const { kind, lines, rotation, selected, text } = proposal;
  if (kind === 'insert') {
    const { matrix, width, height } = localFrame(lines.at(-1) as Rect, rotation ?? 0);
    const size = Math.max(6, height);
    const at = applyMatrix(matrix, [width, 0.15 * size]);
    return { ...base(author, 'caret', text), kind: 'caret', at, size, subject: t('Insertion proposée') };
  }
  const subject =
    kind === 'replace' ? t('Remplacer « {selected} »', { selected }) : t('Supprimer « {selected} »', { selected });
  return { ...textMark(author, 'strikeout', proposal, text), subject };
}
