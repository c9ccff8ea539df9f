import { compact } from '../../shared/compact';
import { parseDefaultAppearance } from '../comments/file/defaultAppearance';
import { colorAt } from '../comments/file/entryValues';
import { markRects } from '../comments/file/markRects';
import { annotations, type PageAnnotation } from '../pdf/annotations';
import { isoFromPdfDate } from '../pdf/dates';
import { flagAt, nameAt, numberAt, objectId, textAt } from '../pdf/objects';
import type { PDFDict, PDFPage } from '../pdf/pdflib';
import type { ForeignRedaction, RedactionStyle } from './zones';

/** In points. */
const LARGEST_TEXT = 72;

/** The marks of a page that another program has placed and not applied (ISO 32000-1, 12.5.6.23). */
export const readForeignRedactions = (page: PDFPage): ForeignRedaction[] =>
  annotations(page).flatMap(annotation => readRedactAnnotation(annotation) ?? []);

function readRedactAnnotation({ index, ref, dict }: PageAnnotation): ForeignRedaction | undefined {
  const rects = nameAt(dict, 'Subtype') === 'Redact' ? markRects(dict) : [];
  if (rects.length === 0) return undefined;
  const look = lookOf(dict);
  return compact({
    rects,
    text: lineAt(dict, 'OverlayText'),
    look: Object.keys(look).length ? look : null,
    note: compact({
      author: lineAt(dict, 'T'),
      created: isoFromPdfDate(textAt(dict, 'CreationDate')) ?? isoFromPdfDate(textAt(dict, 'M')) ?? '',
      subject: lineAt(dict, 'Subj') || undefined,
    }),
    index,
    annotationId: ref && objectId(ref),
  });
}

const lineAt = (dict: PDFDict, key: string) => (textAt(dict, key) ?? '').replace(/\s+/g, ' ').trim();

function lookOf(dict: PDFDict): Partial<RedactionStyle> {
  const { font, size, color } = parseDefaultAppearance(textAt(dict, 'DA') ?? '');
  const side = numberAt(dict, 'Q');
  return compact({
    fill: colorAt(dict, 'IC'),
    textColor: color,
    size: size === undefined ? undefined : Math.min(size, LARGEST_TEXT),
    font,
    align: side === undefined ? undefined : side === 1 ? 'center' : side === 2 ? 'right' : 'left',
    repeat: flagAt(dict, 'Repeat'),
  });
}
