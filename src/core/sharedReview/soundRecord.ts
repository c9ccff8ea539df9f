// Another participant's program may be a later one, or his file damaged: what is no page as we know it would bring the window
// down with it.
import { isRecord } from '../../shared/json';
import { checkedObject } from '../addedObjects/checkObject';
import { point, rect, text } from '../document/soundValues';
import type { ACTION_LABELS } from '../forms/actions/formAction';
import { FIELD_KIND_LABELS } from '../forms/fieldKinds';
import type { LiveRecord } from './livePages';

type Check = (value: unknown) => boolean;
type Checks = Readonly<Record<string, Check>>;

const isText: Check = value => typeof value === 'string';
const isNumber: Check = value => typeof value === 'number' && Math.abs(value) <= 1e9;
const isFlag: Check = value => typeof value === 'boolean';
const isRect: Check = value => !!rect(value);
const isPoint: Check = value => !!point(value);
const isColor: Check = value => Array.isArray(value) && value.length === 3 && value.every(isNumber);
const isRank: Check = value => Number.isInteger(value) && (value as number) >= 0;
const isId: Check = value => !!text(value);

const oneOf =
  (names: object): Check =>
  value =>
    typeof value === 'string' && Object.hasOwn(names, value);
const listOf =
  (isItem: Check): Check =>
  value =>
    Array.isArray(value) && value.every(isItem);
const orNull =
  (check: Check): Check =>
  value =>
    value === null || check(value);

/** It has all that is `needed`, and of the `others` what it likes. */
const record =
  (needed: Checks, others: Checks = {}): Check =>
  value =>
    isRecord(value) &&
    Object.entries(needed).every(([key, check]) => check(value[key])) &&
    Object.entries(others).every(([key, check]) => value[key] === undefined || check(value[key]));

const isTexts = listOf(isText);

/** By its kind, it has these. */
const oneKindOf =
  (kinds: Readonly<Record<string, Check>>): Check =>
  value =>
    isRecord(value) && oneOf(kinds)(value.kind) && !!kinds[value.kind as string]?.(value);

const ACTIONS: { [Kind in keyof typeof ACTION_LABELS]: Check } = {
  none: record({}),
  reset: record({ fields: isTexts }),
  submit: record({ url: isText, format: isText, fields: isTexts }),
  import: record({ file: isText }),
  showHide: record({ fields: isTexts, hide: isFlag }),
  goto: record({ pageId: orNull(isText) }, { pageNumber: isNumber }),
  url: record({ url: isText }),
  named: record({ name: isText }),
};
const isAction = oneKindOf(ACTIONS);

const isTarget = oneKindOf({
  page: record({ pageId: isText }, { zoom: isText, top: isNumber }),
  url: record({ url: isText }),
  file: record({ path: isText }, { page: isNumber }),
  attachment: record({ name: isText }, { id: isText }),
  dest: record({ name: isText }),
  command: record({ command: isText }),
  form: record({ action: isAction }),
  other: record({ type: isText, rank: isRank }),
});
const LINK = {
  style: record({ visible: isFlag, color: isColor, width: isNumber, dash: isText, highlight: isText }),
  then: listOf(isTarget),
};
const isLink = record({ id: isId, rect: isRect, target: isTarget }, LINK);

const isNumberFormat = record({ decimals: isNumber, separators: isNumber, currency: isText });
const FIELD = { kind: oneOf(FIELD_KIND_LABELS), name: isText, rect: isRect };
const FEATURES = {
  turn: isNumber,
  tooltip: isText,
  visibility: isText,
  appearance: record(
    {},
    { border: orNull(isColor), borderWidth: isNumber, background: orNull(isColor), textColor: isColor, font: isText },
  ),
  fontSize: isNumber,
  actions: listOf(record({ trigger: isText, action: isAction })),
  defaultValue: isText,
  align: isText,
  maxLength: isNumber,
  inputFormat: orNull(record({ kind: isText }, { pattern: isText, mask: isText, format: isNumberFormat })),
  calculation: orNull(record({ kind: isText }, { fields: isTexts, expression: isText })),
  format: orNull(isNumberFormat),
  options: isTexts,
  optionValues: isTexts,
  exportValue: isText,
  checkStyle: isText,
  label: isText,
  icon: isText,
  action: isAction,
  lock: orNull(record({ action: isText, fields: isTexts })),
};

const EDIT_STYLE = {
  ...Object.fromEntries(['family', 'fontName', 'align', 'script', 'underlineStyle'].map(key => [key, isText])),
  ...Object.fromEntries(
    'size lineHeight charSpacing hScale indent rightIndent firstIndent tabInterval columns columnGap spaceBefore spaceAfter pushed'
      .split(' ')
      .map(key => [key, isNumber]),
  ),
  ...Object.fromEntries(['color', 'outlineColor', 'highlight', 'shading'].map(key => [key, isColor])),
  border: record({ width: isNumber, color: isColor }),
};
const isScan = record(
  { erase: isRect, lines: listOf(isRecord), lineSpacing: isNumber, family: isText, size: isNumber },
  { eraseCorners: listOf(isPoint) },
);
const isTextEdit = record(
  { id: isId, runs: isTexts, original: isText, text: isText, offset: isPoint },
  {
    style: record({}, EDIT_STYLE),
    charStyles: listOf(record({ start: isNumber, end: isNumber, style: record({}, EDIT_STYLE) })),
    width: isNumber,
    scan: isScan,
  },
);

const isNote = record({ author: isText, created: isText });
const isLook = orNull(record({}, { fill: isColor, text: isText, textColor: isColor, size: isNumber }));

const NEEDED = {
  rotation: value => [0, 90, 180, 270].includes(value as number),
  pageIndex: isRank,
  objects: listOf(value => !!checkedObject(value)),
  fields: listOf(record({ id: isId, ...FIELD }, { ...FEATURES, origin: isText, read: record(FIELD, FEATURES) })),
  ocrWords: listOf(record({ text: isText, rect: isRect }, { reading: isText, confidence: isNumber })),
  newLinks: listOf(
    record(
      { id: isId, rect: isRect, target: isTarget },
      { ...LINK, window: isText, origin: record({ index: isRank, read: isLink }) },
    ),
  ),
  textEdits: listOf(isTextEdit),
  objectEdits: listOf(
    record(
      { id: isId, offset: isPoint },
      {
        scale: isNumber,
        rotation: isNumber,
        opacity: isNumber,
        order: isText,
        picture: record({ binary: isText, rect: isRect, rotation: isNumber }),
      },
    ),
  ),
  redactions: listOf(isRect),
} satisfies Checks;

const OTHERS = {
  size: record({ width: isNumber, height: isNumber, rotate: isNumber, view: isRect }),
  crop: record({ left: isNumber, bottom: isNumber, right: isNumber, top: isNumber }),
  takenLayer: record(
    {
      objects: listOf(value => !!checkedObject(value)),
      pictures: listOf(value => isTexts(value) && (value as string[]).length === 2),
    },
    { drawn: isText },
  ),
  ownDecorations: isFlag,
  hiddenTextGone: isFlag,
  takenLinks: listOf(record({ index: isRank, annotationId: isText })),
  pageActions: record({}, { open: isAction, close: isAction }),
  objectGroups: listOf(isTexts),
  erasedZones: listOf(isRect),
  movedRules: listOf(
    record({ zone: isRect, by: isPoint }, { aside: isPoint, parts: listOf(record({ zone: isRect, by: isPoint })) }),
  ),
  redactionTexts: isTexts,
  redactionNotes: listOf(isNote),
  redactionLooks: listOf(isLook),
  redactionComments: listOf(isFlag),
  foreignRedactions: listOf(
    record(
      { rects: listOf(isRect), text: isText, look: isLook, note: isNote, index: isRank },
      { annotationId: isText },
    ),
  ),
  altTexts: isTexts,
} satisfies Checks;

/** Nothing for one that isn't sound throughout: then the page stays as it is here. */
export function soundRecord(value: unknown): LiveRecord | undefined {
  if (!isRecord(value) || !record(NEEDED, OTHERS)(value)) return undefined;
  const known = Object.keys({ ...NEEDED, ...OTHERS });
  const { takenLayer, ...fields } = Object.fromEntries(
    known.flatMap(key => (value[key] === undefined ? [] : [[key, value[key]]])),
  ) as unknown as LiveRecord;
  const sound = ({ objects }: Pick<LiveRecord, 'objects'>) => objects.flatMap(object => checkedObject(object) ?? []);
  return {
    ...fields,
    objects: sound(fields),
    ...(takenLayer && { takenLayer: { ...takenLayer, objects: sound(takenLayer) } }),
  };
}
