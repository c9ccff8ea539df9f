// What comments say in the words of the standard (ISO 32000-1, 12.5). An entry that one lacks is undefined, and so leaves
// the annotation that it is written into.
import { formatNumber } from '../../content/writeContent';
import { quadPoints } from '../../geometry/quadPoints';
import { dateString } from '../../pdf/dates';
import type { LiteralDict } from '../../pdf/objects';
import { hexText, textString } from '../../pdf/textString';
import { dashPattern } from '../../text/lines/paragraphLayout';
import type { Annotation, AnnotationKind, BoxShape, Callout, Common, FreeText, Note } from '../annotation';
import type { DashStyle, NoteIcon } from '../commentFormat';
import { calloutLeader } from '../shape/callout';
import { cloudyInset } from '../shape/clouds';
import { fillOf } from '../shape/fill';
import { CALLOUT_TIP_PDF, LINE_ENDING_PDF, lineEndsOf } from '../shape/lineEnds';
import { hasRichStyle } from '../text/richText';
import { richTextXhtml } from '../text/richXhtml';
import { appearanceRect } from './appearance';

export const dateEntry = (iso: string) => dateString(new Date(Date.parse(iso) || Date.now()));

type Said = Pick<Common, 'author' | 'created' | 'modified' | 'contents' | 'subject'>;

/** What a new comment or answer says. */
export const textEntries = ({ author, subject, contents, created, modified }: Said): LiteralDict => ({
  T: hexText(author),
  Subj: subject ? hexText(subject) : undefined,
  Contents: hexText(contents),
  CreationDate: dateEntry(created),
  M: dateEntry(modified),
});

/** The entries that tell of a key. */
const TOLD_BY: Readonly<Record<string, readonly string[]>> = {
  author: ['T'],
  subject: ['Subj'],
  // Readers would still show the formatted text of another program.
  contents: ['Contents', 'RC'],
  created: ['CreationDate'],
  modified: ['M'],
};

/** The text entries of a comment that is in the file, as far as these keys tell them. */
export function changedTextEntries(said: Said, keys: readonly string[]): LiteralDict {
  const entries = textEntries(said);
  return Object.fromEntries(keys.flatMap(key => TOLD_BY[key] ?? []).map(name => [name, entries[name]]));
}

const SUBTYPES: Readonly<Record<AnnotationKind, string>> = {
  highlight: 'Highlight',
  underline: 'Underline',
  strikeout: 'StrikeOut',
  note: 'Text',
  caret: 'Caret',
  freetext: 'FreeText',
  rectangle: 'Square',
  ellipse: 'Circle',
  line: 'Line',
  arrow: 'Line',
  ink: 'Ink',
  stamp: 'Stamp',
  polygon: 'Polygon',
  cloud: 'Polygon',
  polyline: 'PolyLine',
  callout: 'FreeText',
};

/** How a comment looks and where it lies, for readers that draw it anew. */
export function lookEntries(comment: Annotation): LiteralDict {
  const { kind, color, opacity } = comment;
  const entries = { Subtype: SUBTYPES[kind], Rect: appearanceRect(comment), C: color, CA: opacity };
  return Object.assign(entries, entriesOfKind(comment));
}

function entriesOfKind(comment: Annotation): LiteralDict {
  switch (comment.kind) {
    case 'underline':
      return { Subtype: comment.squiggly ? 'Squiggly' : 'Underline', QuadPoints: quadPoints(comment) };
    case 'highlight':
    case 'strikeout':
      return { QuadPoints: quadPoints(comment) };
    case 'note':
      return noteEntries(comment);
    case 'caret':
      return { Sy: 'None', RD: [0, 0, 0, 0] };
    case 'freetext':
      return {
        ...writtenEntries(comment),
        // Without a width, readers draw a border of one point.
        BS: comment.border ? borderStyle(comment.border) : { W: 0 },
      };
    case 'callout':
      return { ...writtenEntries(comment), ...calloutEntries(comment) };
    case 'rectangle':
    case 'ellipse':
      return { BS: borderStyle(comment), IC: fillOf(comment) ?? undefined, ...cloudyBorder(comment) };
    case 'line':
    case 'arrow': {
      const { from, to } = comment;
      return {
        L: [...from, ...to],
        LE: lineEndsOf(comment).map(end => LINE_ENDING_PDF[end]),
        BS: borderStyle(comment),
      };
    }
    case 'ink':
      return { InkList: comment.strokes.map(points => points.flat()), BS: { W: comment.width, S: 'S' } };
    case 'polygon':
    case 'cloud':
    case 'polyline':
      return {
        Vertices: comment.points.flat(),
        BS: borderStyle(comment),
        IC: fillOf(comment) ?? undefined,
        BE: comment.kind === 'cloud' ? { S: 'C', I: comment.intensity ?? 1 } : undefined,
      };
    case 'stamp':
      return { Name: 'QuorvinPDF', Rotate: comment.rotation };
  }
}

function noteEntries({ icon = 'Comment', attachment }: Note): LiteralDict {
  if (!attachment) return { Name: icon };
  return { Subtype: 'FileAttachment', Name: ATTACHMENT_ICONS.includes(icon) ? icon : 'Paperclip' };
}

/** Of the icons that readers draw for a file, those that we have. */
export const ATTACHMENT_ICONS: readonly NoteIcon[] = ['Paperclip', 'Graph', 'Tag'];

const borderStyle = ({ width, dash }: { width: number; dash?: DashStyle }): LiteralDict => ({
  W: width,
  S: dash ? 'D' : 'S',
  D: dash && dashPattern(dash, width),
});

function cloudyBorder({ rect: [x1, y1, x2, y2], width, cloudy }: BoxShape): LiteralDict {
  const inset = Math.min(cloudyInset(width, cloudy), (x2 - x1) / 2, (y2 - y1) / 2) + 1;
  return cloudy ? { BE: { S: 'C', I: cloudy }, RD: [inset, inset, inset, inset] } : { BE: undefined, RD: undefined };
}

/** For formatted texts; then as readers call them in /DA. */
const FAMILIES = {
  helvetica: ['Helvetica', 'Helv'],
  times: ['Times New Roman', 'TiRo'],
  courier: ['Courier New', 'Cour'],
} as const;

/** What its text looks like, as readers are told; no rich text where the whole looks alike. */
export function textLook(comment: FreeText | Callout) {
  const { contents, runs, fontSize, font, color, text } = comment;
  const isFormatted = hasRichStyle(runs) || text?.lineHeight;
  const [family, shortName] = FAMILIES[font?.family ?? 'helvetica'];
  const base = { fontSize, color, align: text?.align, family, lineHeight: text?.lineHeight };
  return {
    family,
    defaultAppearance: `/${shortName} ${formatNumber(fontSize)} Tf ${color.map(formatNumber).join(' ')} rg`,
    richText: isFormatted ? richTextXhtml(runs ?? [{ text: contents }], base) : undefined,
  };
}

function writtenEntries(comment: FreeText | Callout): LiteralDict {
  const { defaultAppearance, richText } = textLook(comment);
  return {
    // Of a text, it is the background: readers that draw it anew would hide the letters.
    C: fillOf(comment) ?? undefined,
    DA: textString(defaultAppearance),
    DS: undefined,
    RD: undefined,
    RC: richText ? hexText(richText) : undefined,
    Q: ['center', 'right'].indexOf(comment.text?.align ?? '') + 1,
    Rotate: comment.rotation,
  };
}

function calloutEntries(comment: Callout): LiteralDict {
  const { rect, tipStyle, frameStyle } = comment;
  const [x1, y1, x2, y2] = appearanceRect(comment);
  const leader = calloutLeader(comment);
  return {
    IT: 'FreeTextCallout',
    RD: [rect[0] - x1, rect[1] - y1, x2 - rect[2], y2 - rect[3]],
    BS: frameStyle === 'none' ? { W: 0 } : borderStyle(comment),
    BE: frameStyle === 'cloudy' ? { S: 'C', I: 1 } : undefined,
    CL: leader?.toReversed().flat(),
    LE: leader && CALLOUT_TIP_PDF[tipStyle ?? 'openArrow'],
  };
}
