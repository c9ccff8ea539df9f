// What each tool last drew with, kept from one start to the next and shared by all tabs.
import type { Annotation } from '../../../core/comments/annotation';
import {
  CALLOUT_FRAME_LABELS,
  CALLOUT_TIP_LABELS,
  COMMENT_FONT_LABELS,
  type CommentFormat,
  DASH_LABELS,
  LINE_ENDING_LABELS,
  NOTE_ICON_LABELS,
} from '../../../core/comments/commentFormat';
import { between, type Check, isRecord, oneOf } from '../../../shared/json';
import { readStoredJson, removeStored, writeStoredJson } from '../storage/storage';

/** How a tool draws. */
export interface ToolFormat extends CommentFormat {
  /** How the typing of a text begins. */
  textScript?: 'sup' | 'sub';
  /** Of the last text box that was drawn, in points. */
  textBoxSize?: readonly [width: number, height: number];
  subject?: string;
}

const KEY = 'ostrel.commentaires.defauts';

const isText: Check = value => typeof value === 'string';
const isSwitch: Check = value => typeof value === 'boolean';
const isLength = between(0.01, 10_000);
const isColor: Check = value => Array.isArray(value) && value.length === 3 && value.every(between(0, 1));
const isKeyOf = (labels: object) => oneOf(Object.keys(labels));
const orNone =
  (check: Check): Check =>
  value =>
    value === null || check(value);

/** A field takes part only when it is sound; of a record, each one that is there has to be. */
const isRecordOf =
  (checks: Record<string, Check>, ...needed: string[]): Check =>
  value =>
    isRecord(value) &&
    needed.every(key => key in value) &&
    Object.entries(value).every(([key, part]) => checks[key]?.(part));

const CHECKS: { readonly [Field in keyof Required<ToolFormat>]: Check } = {
  color: isColor,
  width: isLength,
  opacity: between(0, 1),
  fontSize: isLength,
  commentFont: isRecordOf({ family: isKeyOf(COMMENT_FONT_LABELS), bold: isSwitch, italic: isSwitch }, 'family'),
  fill: orNone(isColor),
  dash: isKeyOf(DASH_LABELS),
  noteIcon: isKeyOf(NOTE_ICON_LABELS),
  textStyle: isRecordOf({
    align: oneOf(['left', 'center', 'right', 'justify']),
    lineHeight: between(0, 10),
    underline: isSwitch,
    underlineStyle: oneOf(['single', 'double', 'thick', 'dotted', 'dashed']),
    strike: isSwitch,
  }),
  textBorder: orNone(isRecordOf({ width: isLength, color: isColor, dash: isKeyOf(DASH_LABELS) }, 'width', 'color')),
  textScript: oneOf(['sup', 'sub']),
  intensity: oneOf([1, 2]),
  cloudBorder: oneOf([0, 1, 2]),
  calloutTip: isKeyOf(CALLOUT_TIP_LABELS),
  calloutFrame: isKeyOf(CALLOUT_FRAME_LABELS),
  calloutKnee: isSwitch,
  lineStart: isKeyOf(LINE_ENDING_LABELS),
  lineEnd: isKeyOf(LINE_ENDING_LABELS),
  textBoxSize: value => Array.isArray(value) && value.length === 2 && value.every(isLength),
  subject: isText,
};

const storedTools = () => {
  const stored = readStoredJson(KEY);
  return isRecord(stored) ? stored : {};
};

const soundFields = (stored: object): Partial<ToolFormat> =>
  Object.fromEntries(Object.entries(stored).filter(([key, value]) => CHECKS[key as keyof ToolFormat]?.(value)));

/** Nothing for a tool that has never been changed. */
export function loadToolDefaults(tool: string): Partial<ToolFormat> | undefined {
  const stored = storedTools()[tool];
  return isRecord(stored) ? soundFields(stored) : undefined;
}

/** In place of what the tool had. "select" draws nothing. */
export function saveToolDefaults(tool: string, settings: Partial<ToolFormat>) {
  if (tool !== 'select') writeStoredJson(KEY, { ...storedTools(), [tool]: soundFields(settings) });
}

export const patchToolDefaults = (tool: string, change: Partial<ToolFormat>) =>
  saveToolDefaults(tool, { ...loadToolDefaults(tool), ...change });

/** Of every tool. */
export const resetToolDefaults = () => removeStored(KEY);

/** The tools that make comments of its kind. A file comes with its note, and an insertion with its text. */
export function toolsForKind(comment: Annotation): string[] {
  if (comment.kind === 'highlight') return ['highlight', 'highlightArea'];
  return comment.kind === 'caret' || (comment.kind === 'note' && comment.attachment) ? [] : [comment.kind];
}
