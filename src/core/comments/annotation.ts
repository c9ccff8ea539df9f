import type { Rgb } from '../document/color';

export type AnnotationKind =
  | 'highlight'
  | 'underline'
  | 'strikeout'
  | 'note'
  | 'caret'
  | 'freetext'
  | 'rectangle'
  | 'ellipse'
  | 'line'
  | 'arrow'
  | 'ink'
  | 'stamp'
  | 'polygon'
  | 'cloud'
  | 'polyline'
  | 'callout';

export type ReviewState = 'accepted' | 'rejected' | 'cancelled' | 'completed';

/** What every comment has; its kind adds the keys of its geometry and style. Dates are ISO texts. */
export interface Annotation {
  id: string;
  kind: AnnotationKind;
  author: string;
  created: string;
  modified: string;
  contents: string;
  subject?: string;
  color: Rgb;
  opacity: number;
  /** The user's check mark. */
  marked?: true;
  replies?: readonly AnnotationReply[];
  review?: { state: ReviewState; author: string; modified: string } | null;
  /** Oldest first. */
  history?: readonly AnnotationHistoryEntry[];
  /** Of a note. */
  attachment?: NoteAttachment;
}

export const newAnnotationId = () => `opdf-${crypto.randomUUID()}`;

export interface AnnotationReply {
  id: string;
  author: string;
  created: string;
  modified: string;
  contents: string;
}

export interface AnnotationHistoryEntry {
  date: string;
  author: string;
  action: 'state' | 'text' | 'reply' | 'moved' | 'style' | 'marked';
  /** For "state": null when it was removed. */
  state?: ReviewState | null;
}

export interface NoteAttachment {
  name: string;
  base64: string;
  mime: string;
  size: number;
  description?: string;
}
