import type { Annotation } from '../../../core/comments/annotation';
import type { Rgb } from '../../../core/document/color';
import { oneOf, readFields } from '../../../shared/json';
import { storedSlice } from '../../window/slices';
import { readStored, readStoredJson, writeStored, writeStoredJson } from '../storage/storage';

export interface CommentPrefs {
  /** Tools that place one comment stay in the user's hand. */
  keepTools: boolean;
  /** Which comments open while the pointer rests on them: "notMarkups" leaves out those that mark text. */
  hoverOpen: 'off' | 'notMarkups' | 'all';
  /** The windows of notes stand beside the page, and not beside their comments. */
  notesInMargin: boolean;
  /** The text that a shape encloses becomes that of its comment. */
  shapeText: boolean;
  /** The same for a highlighted area. */
  areaText: boolean;
  /** The account's name signs comments, whatever was typed. */
  systemAuthor: boolean;
}

export const DEFAULT_COMMENT_PREFS: Readonly<CommentPrefs> = {
  keepTools: false,
  hoverOpen: 'off',
  notesInMargin: false,
  shapeText: false,
  areaText: false,
  systemAuthor: false,
};

const PREFS = 'ostrel.commentaires.options';
const AUTHOR_COLORS_ON = 'ostrel.commentaires.couleurAuteur';
const NOTE_AFTER_DRAWING = 'ostrel.commentaires.noteApresDessin';

export const loadCommentPrefs = (): CommentPrefs =>
  readFields(readStoredJson(PREFS), DEFAULT_COMMENT_PREFS, { hoverOpen: oneOf(['notMarkups', 'all']) });

export const saveCommentPrefs = (prefs: CommentPrefs) => writeStoredJson(PREFS, prefs);

export const commentPrefs = storedSlice(loadCommentPrefs, (_, change) =>
  saveCommentPrefs({ ...loadCommentPrefs(), ...change }),
);

const isOn = (key: string) => readStored(key) === 'on';
const setOn = (key: string, on: boolean) => writeStored(key, on ? 'on' : 'off');

/** New comments have the colour of their author. It holds at once in every tab, as the next one does. */
export const authorColorsOn = () => isOn(AUTHOR_COLORS_ON);
export const setAuthorColors = (on: boolean) => setOn(AUTHOR_COLORS_ON, on);

/** A drawing opens its note, to be commented on. */
export const noteAfterDrawing = () => isOn(NOTE_AFTER_DRAWING);
export const setNoteAfterDrawing = (on: boolean) => setOn(NOTE_AFTER_DRAWING, on);

const AUTHOR_COLORS: readonly [Rgb, ...Rgb[]] = [
  [0.85, 0.15, 0.1],
  [0.13, 0.4, 0.8],
  [0.15, 0.55, 0.2],
  [0.55, 0.3, 0.8],
  [0.85, 0.45, 0.05],
  [0, 0.5, 0.55],
  [0.7, 0.2, 0.5],
  [0.45, 0.35, 0.2],
];

/** The same for a name in capitals, and on every computer. */
export function authorColor(name: string): Rgb {
  const hash = Array.from(name.trim().toLowerCase()).reduce(
    (sum, character) => (sum * 31 + character.charCodeAt(0)) >>> 0,
    0,
  );
  return AUTHOR_COLORS[hash % AUTHOR_COLORS.length] ?? AUTHOR_COLORS[0];
}

/** A new comment in the colour of its kind; where each author has one of his own, in that. */
export const inAuthorColor = (comment: Annotation, author: string): Annotation =>
  authorColorsOn() ? { ...comment, color: authorColor(author) } : comment;
