// How comments can look, and the names of these choices. The names are French.
import type { NamedColor, Rgb } from '../geometry/color';
import { french } from '../i18n';
import type { AnnotationKind, CommentFont, CommentTextStyle, TextBorder } from './annotation';
import { PALETTE } from './palette';

export const DASH_LABELS = {
  solid: french('Plein'),
  dash: french('Tirets'),
  dot: french('Points'),
  dashdot: french('Tiret-point'),
  longdash: french('Tirets longs'),
  dense: french('Tirets serrés'),
};

export const NOTE_ICON_LABELS = {
  Comment: french('Bulle'),
  Note: french('Note'),
  Key: french('Clé'),
  Tag: french('Étiquette'),
  Speaker: french('Haut-parleur'),
  Graph: french('Graphique'),
  Paragraph: french('Paragraphe'),
  NewParagraph: french('Nouveau paragraphe'),
  Paperclip: french('Trombone'),
  Insert: french('Insérer'),
  Help: french('Aide'),
};

export const LINE_ENDING_LABELS = {
  none: french('aucun'),
  openArrow: french('flèche'),
  closedArrow: french('flèche pleine'),
  rOpenArrow: french('flèche inversée'),
  rClosedArrow: french('flèche inversée pleine'),
  butt: french('butée'),
  circle: french('rond'),
  square: french('carré'),
  diamond: french('losange'),
  slash: french('barre oblique'),
};

export const CALLOUT_TIP_LABELS = {
  openArrow: french('flèche'),
  closedArrow: french('flèche pleine'),
  circle: french('rond'),
  square: french('carré'),
  diamond: french('losange'),
  none: french('aucune'),
};

export const CALLOUT_FRAME_LABELS = { solid: french('trait'), cloudy: french('nuage'), none: french('aucun') };

export const COMMENT_FONT_LABELS = {
  helvetica: french('Helvetica'),
  times: french('Times'),
  courier: french('Courier'),
};

export type DashStyle = Exclude<keyof typeof DASH_LABELS, 'solid'>;
export type NoteIcon = keyof typeof NOTE_ICON_LABELS;
export type LineEnding = keyof typeof LINE_ENDING_LABELS;
export type TipStyle = keyof typeof CALLOUT_TIP_LABELS;

const WHITE: Rgb = [1, 1, 1];

export const FILLS: readonly NamedColor[] = [
  { name: french('Blanc'), color: WHITE },
  { name: french('Gris clair'), color: [0.9, 0.9, 0.9] },
  { name: french('Jaune clair'), color: [1, 0.97, 0.7] },
  { name: french('Vert clair'), color: [0.85, 0.95, 0.85] },
  { name: french('Bleu clair'), color: [0.85, 0.9, 1] },
  { name: french('Rose'), color: [1, 0.87, 0.87] },
  ...PALETTE,
];

export const FILL_KINDS: readonly string[] = ['rectangle', 'ellipse', 'polygon', 'cloud', 'freetext', 'callout'];

export const defaultFill = (kind: string) => (kind === 'callout' ? WHITE : null);

/** Of a new comment. Text is read through a highlight. */
export const defaultOpacityFor = (tool: string) => (tool === 'highlight' || tool === 'highlightArea' ? 0.4 : 1);

/** Of a comment, or of the next ones that a tool makes. What is absent is as usual for its kind. Sizes are in points. */
export interface CommentFormat {
  color: Rgb;
  width?: number;
  fontSize?: number;
  opacity?: number;
  fill?: Rgb | null;
  dash?: keyof typeof DASH_LABELS;
  noteIcon?: NoteIcon;
  calloutTip?: TipStyle;
  calloutFrame?: keyof typeof CALLOUT_FRAME_LABELS;
  /** A level stretch of its line leaves the frame. */
  calloutKnee?: boolean;
  lineStart?: LineEnding;
  lineEnd?: LineEnding;
  /** Of a rectangle or an ellipse: plain, or a cloud of this intensity. */
  cloudBorder?: 0 | 1 | 2;
  intensity?: 1 | 2;
  commentFont?: CommentFont;
  textStyle?: CommentTextStyle;
  textBorder?: TextBorder | null;
}

/** The format of the selected comment, which has a width, a text size and a fill only where its kind has. */
export interface SelectedFormat extends CommentFormat {
  kind: AnnotationKind;
}
