import { compact } from '../../shared/compact';
import { isRecord, oneOf, readFields, textOrNone } from '../../shared/json';
import type { SanitizeOptions } from '../cleaning/sanitizing';
import { checkedStamps } from '../comments/checkStamp';
import { completeHeaderFooter } from '../decorations/completeHeaderFooter';
import type { Overlay } from '../decorations/overlays';
import type { Position } from '../decorations/position';
import { POSITIONS, validRange, validWatermark } from '../decorations/validWatermark';
import { BATCH_OUTPUTS } from '../document/outputs';
import { date, type Fields, flag, listOf, numberOr, text } from '../document/soundValues';
import { PDFA_LEVELS, PRINT_STANDARDS } from '../metadata/standard';
import { base64Bytes } from '../pdf/decodeBase64';
import { OPTIMIZE_LEVELS } from '../reduction/levels';
import { PROPERTY_FIELDS } from '../search/criteria';
import type { PropertyCriterion } from '../search/fileHits';
import { REDACT_PATTERNS } from '../search/redactPatterns';
import { readColorProfile } from '../standards/colors/readColorProfile';
import { normalizeOrder } from './batchCommands';
import type { BatchInsert } from './insertPages';
import { type BatchSequence, DEFAULT_SEQUENCE, type SequenceSettings, sequenceName } from './sequence';
import { type BatchStamp, DEFAULT_BATCH_STAMP } from './stamp';

/** Nothing for what is no sequence. Of its settings, what is missing or damaged is as in a new dialog. */
function readSequence(stored: unknown): BatchSequence | undefined {
  if (!isRecord(stored) || !isRecord(stored.settings)) return undefined;
  const { settings } = stored;
  const [id, name] = [text(stored.id), sequenceName(text(stored.name))];
  if (!id || !name) return undefined;
  // Earlier versions have the two among the settings.
  const { protect, sign } = { ...settings, ...stored };
  return {
    id,
    name,
    settings: readSettings(settings),
    protect: protect === true,
    sign: sign === true,
    saved: date(stored.saved),
  };
}

export const readSequences = (stored: unknown): BatchSequence[] => listOf(stored, readSequence);

const one = <const Value>(values: readonly Value[], given: unknown) =>
  values.includes(given as Value) ? (given as Value) : null;

function readSettings(stored: Fields): SequenceSettings {
  const { ocr, scanPrep, redact, insertPages, headerFooter, watermark, overlay } = stored;
  return {
    ...readFields(stored, DEFAULT_SEQUENCE, { output: oneOf(Object.keys(BATCH_OUTPUTS)) }),
    ocr: textOrNone(ocr) ?? null,
    scanPrep: readFields(scanPrep, DEFAULT_SEQUENCE.scanPrep),
    redact: readRedaction(isRecord(redact) ? redact : {}),
    insertPages: readInsert(insertPages),
    headerFooter: completeHeaderFooter(headerFooter) ?? null,
    watermark: validWatermark(watermark) ?? null,
    overlay: readOverlay(overlay),
    stamp: readStamp(stored.stamp),
    sanitize: readSanitizing(stored.sanitize),
    optimize: one(
      OPTIMIZE_LEVELS.map(({ id }) => id),
      stored.optimize,
    ),
    order: Array.isArray(stored.order) ? normalizeOrder(stored.order) : null,
    pdfa: one(PDFA_LEVELS, stored.pdfa),
    standard: one(PRINT_STANDARDS, stored.standard),
    colorProfile: readColorProfile(stored.colorProfile),
    folder: textOrNone(stored.folder) ?? null,
  };
}

const OPS = ['contains', 'notContains', 'equals', 'before', 'after'] as const;

function readCriterion(stored: unknown): PropertyCriterion | undefined {
  const { field, op, value, name } = isRecord(stored) ? stored : {};
  const known = one(
    PROPERTY_FIELDS.map(([field]) => field),
    field,
  );
  const how = one(OPS, op);
  return known && how ? compact({ field: known, op: how, value: text(value), name: textOrNone(name) }) : undefined;
}

function readRedaction(stored: Fields): SequenceSettings['redact'] {
  const usual = DEFAULT_SEQUENCE.redact;
  const criteria = listOf(stored.criteria, readCriterion);
  const { patterns } = stored;
  return {
    // Earlier versions keep only criteria that apply.
    ...readFields(stored, { ...usual, advanced: criteria.length > 0 }),
    criteria,
    patterns: Array.isArray(patterns)
      ? REDACT_PATTERNS.flatMap(({ id }) => (patterns.includes(id) ? id : []))
      : usual.patterns,
  };
}

/** Of a PDF that the settings hold. Earlier versions have it in base64. */
function readFile({ name, bytes, base64, pageCount }: Fields) {
  const held = bytes instanceof Uint8Array ? bytes : base64Bytes(text(base64));
  return held.length ? { name: text(name), bytes: held, pageCount: numberOr(pageCount, 1) } : null;
}

function readInsert(stored: unknown): BatchInsert | null {
  const file = isRecord(stored) && readFile(stored);
  if (!file) return null;
  const position = one(['start', 'end', 'after'], stored.position) ?? 'end';
  return { ...file, position, after: Math.max(1, Math.round(numberOr(stored.after, 1))) };
}

function readOverlay(stored: unknown): Overlay | null {
  const file = isRecord(stored) && readFile(stored);
  if (!file) return null;
  return compact({
    ...file,
    pageIndex: numberOr(stored.pageIndex, 0),
    pageByPage: stored.pageByPage === true,
    once: flag(stored.once),
    range: validRange(stored.range),
    behind: stored.behind !== false,
    position: one<Position>(POSITIONS, stored.position) ?? undefined,
    fit: flag(stored.fit),
    properties: flag(stored.properties),
  });
}

function readStamp(stored: unknown): BatchStamp | null {
  const [preset] = checkedStamps([isRecord(stored) && stored.preset]);
  return preset
    ? {
        ...readFields(stored, DEFAULT_BATCH_STAMP, {
          position: oneOf(POSITIONS),
          pages: oneOf(['first', 'last', 'all', 'range']),
        }),
        preset,
      }
    : null;
}

/** Without the password, which no sequence has. */
const SANITIZE_FLAGS = {
  metadata: false,
  javascript: false,
  attachments: false,
  links: false,
  allLinks: false,
  comments: false,
  bookmarks: false,
  destinations: false,
  hiddenLayers: false,
  searchIndex: false,
  croppedContent: false,
  alternates: false,
} satisfies SanitizeOptions;

function readSanitizing(stored: unknown): SanitizeOptions | null {
  if (!isRecord(stored)) return null;
  const formFields = one(['flatten', 'remove'], stored.formFields);
  return { ...readFields(stored, SANITIZE_FLAGS), ...(formFields && { formFields }) };
}
