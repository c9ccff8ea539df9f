// Records of comments come from any file, the clipboard and other programs: nothing in them can be taken for granted.
import { clamp } from '../../shared/clamp';
import { compact, unlessEmpty } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import type { BinaryId } from '../document/binaries';
import {
  color,
  date,
  type Fields,
  flag,
  lined,
  listOf,
  nameIn,
  numberOr,
  point,
  positive,
  quarterTurn,
  rect,
  shownText,
  text,
} from '../document/soundValues';
import type {
  Annotation,
  AnnotationHistoryEntry,
  AnnotationKind,
  AnnotationReply,
  AnnotationReview,
  CommentFont,
  CommentOf,
  Common,
  NoteAttachment,
  RichTextRun,
  StampImage,
  TextBorder,
  Written,
} from './annotation';
import {
  CALLOUT_FRAME_LABELS,
  CALLOUT_TIP_LABELS,
  COMMENT_FONT_LABELS,
  DASH_LABELS,
  defaultFill,
  LINE_ENDING_LABELS,
  NOTE_ICON_LABELS,
} from './commentFormat';
import { HISTORY_LABELS, KIND_LABELS, MIGRATION_LABELS, REVIEW_LABELS } from './labels';
import { defaultColorFor } from './palette';
import { lineEndsOf } from './shape/lineEnds';
import { hasRichStyle, normalizeRuns, plainText } from './text/richText';

const MOST_HISTORY = 100;

/** What a picture or a file is called here of which a record holds these entries; nothing when it can't be had. */
export type BinaryOf = (held: Fields) => BinaryId | undefined;

function fill(value: unknown, kind: AnnotationKind) {
  const chosen = value === null ? null : color(value);
  return String(chosen) === String(defaultFill(kind)) ? undefined : chosen;
}

const stroke = ({ width, dash }: Fields) => ({ width: positive(width, 1), dash: nameIn(DASH_LABELS, dash, 'solid') });

function font(value: unknown): CommentFont | undefined {
  const { family, bold, italic } = isRecord(value) ? value : {};
  const read = compact({
    family: nameIn(COMMENT_FONT_LABELS, family) ?? 'helvetica',
    bold: flag(bold),
    italic: flag(italic),
  });
  return read.family === 'helvetica' && !read.bold && !read.italic ? undefined : read;
}

function textStyle(value: unknown): Written['text'] {
  const { align, lineHeight, underline, underlineStyle, strike } = isRecord(value) ? value : {};
  const read = compact({
    align: nameIn({ left: 1, center: 1, right: 1, justify: 1 }, align, 'left'),
    lineHeight: numberOr(lineHeight, 0) > 0 ? clamp(numberOr(lineHeight, 0), 0.5, 10) : undefined,
    underline: flag(underline),
    underlineStyle: nameIn({ single: 1, double: 1, thick: 1, dotted: 1, dashed: 1 }, underlineStyle, 'single'),
    strike: flag(strike),
  });
  return Object.keys(read).length ? read : undefined;
}

function border(value: unknown): TextBorder | undefined {
  const line = isRecord(value) ? color(value.color) : undefined;
  return line && compact({ ...stroke(value as Fields), color: line });
}

/** Runs count only as long as they say what the comment does. */
function runs(value: unknown, contents: string): RichTextRun[] | undefined {
  const read = normalizeRuns(
    listOf(value, run => {
      if (!isRecord(run)) return undefined;
      const { bold, italic, underline, strike, script } = run;
      return compact({
        text: lined(run.text),
        bold: flag(bold),
        italic: flag(italic),
        underline: flag(underline),
        strike: flag(strike),
        script: nameIn({ sup: 1, sub: 1 }, script),
      });
    }),
  );
  return hasRichStyle(read) && plainText(read) === contents ? read : undefined;
}

const written = (fields: Fields) => ({
  rotation: quarterTurn(fields.rotation),
  fontSize: positive(fields.fontSize, 12),
  font: font(fields.font),
  text: textStyle(fields.text),
  runs: runs(fields.runs, lined(fields.contents)),
});

function attachment(value: Fields, binaryOf: BinaryOf): NoteAttachment | undefined {
  const binary = binaryOf(value);
  if (!binary) return undefined;
  const { name, mime, size, description } = value;
  return compact({
    name: text(name),
    binary,
    mime: /^[\w.+-]+\/[\w.+-]+$/.test(text(mime)) ? text(mime) : 'application/octet-stream',
    size: Math.max(0, Math.round(numberOr(size, 0))),
    description: shownText(description),
  });
}

function image(value: Fields, binaryOf: BinaryOf): StampImage | undefined {
  const binary = binaryOf(value);
  return binary ? { format: value.format === 'jpg' ? 'jpg' : 'png', binary } : undefined;
}

const mark = ({ quads, rotation }: Fields) => {
  const zones = listOf(quads, rect);
  return zones.length ? { quads: zones, rotation: quarterTurn(rotation) || undefined } : undefined;
};
const box = (kind: 'rectangle' | 'ellipse') => (fields: Fields) => {
  const frame = rect(fields.rect);
  const cloudy = fields.cloudy === 1 || fields.cloudy === 2 ? (fields.cloudy as 1 | 2) : undefined;
  return frame && { ...stroke(fields), rect: frame, fill: fill(fields.fill, kind), cloudy };
};
const line = (kind: 'line' | 'arrow') => (fields: Fields) => {
  const [from, to] = [point(fields.from), point(fields.to)];
  const [start, end] = listOf(fields.ends, ending => nameIn(LINE_ENDING_LABELS, ending));
  const ends =
    start && end && String([start, end]) !== String(lineEndsOf({ kind })) ? ([start, end] as const) : undefined;
  return from && to && { ...stroke(fields), from, to, ends };
};
const outline = (fields: Fields) => {
  const points = listOf(fields.points, point);
  return points.length > 1 ? { ...stroke(fields), points } : undefined;
};

/** What each kind has of its own. Nothing for a comment that lacks its place, its picture or its file. */
const READERS: {
  [Kind in AnnotationKind]: (
    fields: Fields,
    binaryOf: BinaryOf,
  ) => Omit<CommentOf<Kind>, keyof Common | 'kind'> | undefined;
} = {
  highlight: mark,
  underline: fields => {
    const read = mark(fields);
    return read && { ...read, squiggly: flag(fields.squiggly) };
  },
  strikeout: mark,
  note(fields, binaryOf) {
    const at = point(fields.at);
    const file = isRecord(fields.attachment) ? attachment(fields.attachment, binaryOf) : null;
    return at && file !== undefined
      ? { at, icon: nameIn(NOTE_ICON_LABELS, fields.icon), attachment: file ?? undefined }
      : undefined;
  },
  caret(fields) {
    const at = point(fields.at);
    return at && { at, size: Math.max(6, positive(fields.size, 12)) };
  },
  freetext(fields) {
    const frame = rect(fields.rect);
    return (
      frame && {
        ...written(fields),
        rect: frame,
        fill: fill(fields.fill, 'freetext'),
        fixedWidth: flag(fields.fixedWidth),
        border: border(fields.border),
      }
    );
  },
  callout(fields) {
    const [frame, tip] = [rect(fields.rect), point(fields.tip)];
    return (
      frame &&
      tip && {
        ...written(fields),
        ...stroke(fields),
        rect: frame,
        tip,
        fill: fill(fields.fill, 'callout'),
        tipStyle: nameIn(CALLOUT_TIP_LABELS, fields.tipStyle, 'openArrow'),
        frameStyle: nameIn(CALLOUT_FRAME_LABELS, fields.frameStyle, 'solid'),
        knee: flag(fields.knee),
      }
    );
  },
  rectangle: box('rectangle'),
  ellipse: box('ellipse'),
  line: line('line'),
  arrow: line('arrow'),
  ink(fields) {
    const strokes = listOf(fields.strokes, points => listOf(points, point)).filter(points => points.length);
    return strokes.length ? { ...stroke(fields), strokes } : undefined;
  },
  polygon(fields) {
    const read = outline(fields);
    return read && { ...read, fill: fill(fields.fill, 'polygon') };
  },
  cloud(fields) {
    const read = outline(fields);
    return read && { ...read, fill: fill(fields.fill, 'cloud'), intensity: fields.intensity === 2 ? 2 : undefined };
  },
  polyline: outline,
  stamp(fields, binaryOf) {
    const frame = rect(fields.rect);
    const picture = isRecord(fields.image) ? image(fields.image, binaryOf) : null;
    return frame && picture !== undefined
      ? {
          rect: frame,
          rotation: quarterTurn(fields.rotation),
          label: text(fields.label),
          sublabel: shownText(fields.sublabel),
          image: picture ?? undefined,
        }
      : undefined;
  },
};

function reply(value: unknown): AnnotationReply | undefined {
  if (!isRecord(value) || !text(value.id)) return undefined;
  return { id: text(value.id), author: text(value.author), ...dates(value), contents: lined(value.contents) };
}

function review(value: unknown): AnnotationReview | undefined {
  const { state, author, modified } = isRecord(value) ? value : {};
  const known = nameIn(REVIEW_LABELS, state);
  return known && { state: known, author: text(author), modified: date(modified) };
}

function historyEntry(value: unknown): AnnotationHistoryEntry | undefined {
  const fields = isRecord(value) ? value : {};
  const action = nameIn(HISTORY_LABELS, fields.action);
  const state = action === 'state' ? { state: nameIn(REVIEW_LABELS, fields.state) ?? null } : {};
  return action && { date: date(fields.date), author: text(fields.author), action, ...state };
}

function dates({ created, modified }: Fields) {
  const [first, last] = [date(created), date(modified)];
  return { created: first || last, modified: last || first };
}

/**
 * The comment that a stored value holds, with all that is sound of it. `origin` is not among it: that holds for one file
 * only. `binaryOf` finds the pictures and files that are stored elsewhere, or in the record itself as old copies have them.
 */
export function checkedComment(
  value: unknown,
  binaryOf: BinaryOf = ({ binary }) => shownText(binary),
): Annotation | undefined {
  const fields = isRecord(value) ? value : {};
  const kind = nameIn(KIND_LABELS, fields.kind);
  const own = kind && READERS[kind](fields, binaryOf);
  if (!own || !text(fields.id)) return undefined;
  const common: Common = {
    id: text(fields.id),
    author: text(fields.author),
    ...dates(fields),
    contents: lined(fields.contents),
    subject: shownText(fields.subject),
    color: color(fields.color) ?? defaultColorFor(kind),
    opacity: clamp(numberOr(fields.opacity, 1), 0, 1),
    locked: flag(fields.locked),
    marked: flag(fields.marked),
    migrated: nameIn(MIGRATION_LABELS, fields.migrated),
    replies: unlessEmpty(listOf(fields.replies, reply)),
    review: review(fields.review),
    history: unlessEmpty(listOf(fields.history, historyEntry).slice(-MOST_HISTORY)),
    proposal: text(fields.proposal) || undefined,
  };
  // A spread behind other members would take five times as long.
  return compact(Object.assign(common, { kind }, own)) as Annotation;
}
