/*
 * Gathers the format values of one comment into a flat object: first what every kind has, then
 * what depends on the fields that the comment carries, and last what its kind alone brings.
 */
import { compact } from '../../shared/compact';
import type { Annotation } from './annotation';
import { FILL_KINDS, type SelectedFormat } from './commentFormat';
import { fillOf } from './shape/fill';
import { lineEndsOf } from './shape/lineEnds';

/**
 * The three left out are set by `formatOf` itself, whose last spread is this object: it can't
 * replace them.
 */
type Own = Omit<SelectedFormat, 'kind' | 'color' | 'opacity'>;

/** What only some kinds have. */
function ownFormat(comment: Annotation): Own {
  switch (comment.kind) {
    case 'note':
      return { noteIcon: comment.icon };
    case 'freetext':
      return { textBorder: comment.border };
    case 'callout':
      return { calloutTip: comment.tipStyle, calloutFrame: comment.frameStyle, calloutKnee: comment.knee };
    case 'cloud':
      return { intensity: comment.intensity };
    case 'rectangle':
    case 'ellipse':
      return { cloudBorder: comment.cloudy };
    case 'line':
    case 'arrow': {
      const [lineStart, lineEnd] = lineEndsOf(comment);
      return { lineStart, lineEnd };
    }
    default:
      return {};
  }
}

/** How a comment looks, for the controls that change it. */
export function formatOf(comment: Annotation): SelectedFormat {
  const { kind, color, opacity } = comment;
  // Where the `in` test fails, `false` is spread, which adds no keys: a comment without `width`
  // gets neither `width` nor `dash`.
  return compact({
    kind,
    color,
    opacity,
    fill: FILL_KINDS.includes(kind) ? fillOf(comment) : undefined,
    ...('width' in comment && { width: comment.width, dash: comment.dash }),
    ...('fontSize' in comment && { fontSize: comment.fontSize, commentFont: comment.font, textStyle: comment.text }),
    ...ownFormat(comment),
  });
}
