// What settings and recovery copies hold of redaction zones: nothing in it can be taken for granted.
import { clamp } from '../../shared/clamp';
import { compact } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import { COMMENT_FONT_LABELS } from '../comments/commentFormat';
import {
  color,
  date,
  type Fields,
  flag,
  listOf,
  nameIn,
  numberOr,
  rect,
  shownText,
  text,
} from '../document/soundValues';
import { DEFAULT_REDACTION_STYLE } from './coverStyle';
import type { RedactionNote, RedactionStyle, Zone } from './zones';

const ALIGNMENTS = { left: '', center: '', right: '' };
const LARGEST_SIZE = 72;

function soundFont(value: unknown): RedactionStyle['font'] {
  const family = isRecord(value) ? nameIn(COMMENT_FONT_LABELS, value.family) : undefined;
  return family && isRecord(value)
    ? compact({ family, bold: flag(value.bold), italic: flag(value.italic) })
    : undefined;
}

/** The sound fields. */
function soundLook(value: unknown): Partial<RedactionStyle> {
  if (!isRecord(value)) return {};
  return compact({
    fill: color(value.fill),
    text: typeof value.text === 'string' ? value.text : undefined,
    textColor: color(value.textColor),
    size: 'size' in value ? clamp(numberOr(value.size, 0), 0, LARGEST_SIZE) : undefined,
    align: nameIn(ALIGNMENTS, value.align),
    repeat: typeof value.repeat === 'boolean' ? value.repeat : undefined,
    font: soundFont(value.font),
  });
}

export const soundStyle = (value: unknown): RedactionStyle => ({ ...DEFAULT_REDACTION_STYLE, ...soundLook(value) });

/** The zones of one page. Older copies hold their rectangles alone. */
export const soundZones = (value: unknown): Zone[] =>
  listOf(value, item => {
    const { rect: sides, text: written, note, look, onlyComments } = isRecord(item) ? item : { rect: item };
    const area = rect(sides);
    const ownLook = soundLook(look);
    return (
      area && {
        rect: area,
        text: text(written),
        note: isRecord(note) ? soundNote(note) : undefined,
        look: Object.keys(ownLook).length ? ownLook : undefined,
        onlyComments: flag(onlyComments),
      }
    );
  });

const soundNote = ({ author, created, subject }: Fields): RedactionNote =>
  compact({ author: text(author), created: date(created), subject: shownText(subject) });
