// The comments that are made of selected text. `lines` are its rectangles in page space, one for each line.
import type { Point, Rect } from '../document/geometry';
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

export const textMark = (author: string, kind: MarkKind, lines: readonly Rect[], contents: string): TextMark => ({
  ...base(author, kind, contents),
  kind,
  quads: lines,
});

/** A reviewer's correction. */
export interface TextProposal {
  kind: 'replace' | 'insert' | 'delete';
  /** At least one, in reading order. */
  lines: readonly Rect[];
  selected: string;
  /** What is typed; empty for a deletion. */
  text: string;
}

export function proposalComment(author: string, { kind, lines, selected, text }: TextProposal): TextMark | Caret {
  if (kind === 'insert') {
    const [, bottom, right, top] = lines.at(-1) as Rect;
    const size = Math.max(6, top - bottom);
    const at: Point = [right, bottom + 0.15 * size];
    return { ...base(author, 'caret', text), kind: 'caret', at, size, subject: t('Insertion proposée') };
  }
  const subject =
    kind === 'replace' ? t('Remplacer « {selected} »', { selected }) : t('Supprimer « {selected} »', { selected });
  return { ...textMark(author, 'strikeout', lines, text), subject };
}
