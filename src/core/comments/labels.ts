// The names of comments and of what happens to them. The names are French.
import { french, t } from '../i18n';
import type { Annotation, AnnotationHistoryEntry, AnnotationKind, MigrationState, ReviewState } from './annotation';

/**
 * The Record type asks for a label for each kind, so a new kind without one doesn't compile. The
 * values are handed to `t` where they are shown, as in `describeAnnotation`.
 */
export const KIND_LABELS: Readonly<Record<AnnotationKind, string>> = {
  highlight: french('Surlignage'),
  underline: french('Soulignement'),
  strikeout: french('Texte barré'),
  note: french('Note'),
  caret: french('Insertion de texte'),
  freetext: french('Texte'),
  rectangle: french('Rectangle'),
  ellipse: french('Ellipse'),
  line: french('Ligne'),
  arrow: french('Flèche'),
  ink: french('Dessin'),
  stamp: french('Tampon'),
  polygon: french('Polygone'),
  cloud: french('Nuage'),
  polyline: french('Ligne brisée'),
  callout: french('Légende'),
};

/**
 * `writeThread` puts these through `t` into the sentence of a state note, while its /State entry
 * comes from `REVIEW_PDF_NAMES`. Rewording a label here leaves the stored state as it is.
 */
export const REVIEW_LABELS: Readonly<Record<ReviewState, string>> = {
  accepted: french('Accepté'),
  rejected: french('Refusé'),
  cancelled: french('Annulé'),
  completed: french('Terminé'),
};

/** In the state model "Review" of a PDF. */
export const REVIEW_PDF_NAMES: Readonly<Record<ReviewState, string>> = {
  accepted: 'Accepted',
  rejected: 'Rejected',
  cancelled: 'Cancelled',
  completed: 'Completed',
};

export const HISTORY_LABELS: Readonly<Record<AnnotationHistoryEntry['action'], string>> = {
  state: french('état'),
  text: french('texte modifié'),
  moved: french('déplacé ou redimensionné'),
  style: french('apparence modifiée'),
  reply: french('réponse ajoutée'),
  marked: french('case cochée ou décochée'),
};

export const MIGRATION_LABELS: Readonly<Record<MigrationState, string>> = {
  unset: french('non défini'),
  confirmed: french('confirmé'),
  unconfirmed: french('non confirmé'),
};

/** A comment's short name, in the language of the interface. */
export function describeAnnotation(comment: Annotation): string {
  // A subject of nothing but spaces trims to an empty string, which counts as none, so the name
  // then comes from the kind.
  const subject = comment.subject?.trim();
  if (subject) return subject;
  if (comment.kind === 'note' && comment.attachment) return t('Fichier joint');
  // Past this line the comment can only be a stamp, which is what lets `image` and `label` be read
  // below.
  if (comment.kind !== 'stamp') return t(KIND_LABELS[comment.kind]);
  // An image wins over a label, and an empty label counts as none: only a stamp without image and
  // with the label "Vu" becomes « Vu ».
  return comment.image || !comment.label ? t('Tampon image') : t('Tampon « {label} »', { label: comment.label });
}
