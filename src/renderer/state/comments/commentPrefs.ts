import type { Annotation } from '../../../core/comments/annotation';
import { authorColor } from '../../../core/comments/authorColor';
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
  /** The text under a highlighted area becomes that of its comment. */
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

/** A new comment in the colour of its kind; where each author has one of his own, in that. */
export const inAuthorColor = (comment: Annotation, author: string): Annotation =>
  authorColorsOn() ? { ...comment, color: authorColor(author) } : comment;
