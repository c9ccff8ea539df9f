/*
 * Writes a comment as XFDF: one element for the comment itself, then one for each reply and each
 * state. `shapeOf` gives the element's name, attributes and content for the kind, and
 * `writeXfdfComment` joins them with what all kinds share. What the attributes can't tell is
 * collected in `own` and goes as JSON into a record, which the reader lays over the fields it has
 * read. So a change to an attribute or to `own` here needs its match in `readXfdfComment`. Bytes
 * are looked up through `files`; where they are missing, the element is written without them.
 */
import { compact } from '../../../../shared/compact';
import type { Binaries } from '../../../document/binaries';
import { hexOf, type Rgb } from '../../../geometry/color';
import type { Rect } from '../../../geometry/geometry';
import { quadPoints } from '../../../geometry/quadPoints';
import { localPdfDate } from '../../../pdf/dates';
import { latin1, toHex } from '../../../pdf/strings';
import { dashPattern } from '../../../text/lines/paragraphLayout';
import type { Annotation, Callout, FreeText, Note, Stamp } from '../../annotation';
import type { DashStyle } from '../../commentFormat';
import { ATTACHMENT_ICONS, textLook } from '../../file/commentEntries';
import { REVIEW_PDF_NAMES } from '../../labels';
import { annotationBounds, NOTE_SIZE } from '../../shape/bounds';
import { calloutLeader } from '../../shape/callout';
import { fillOf } from '../../shape/fill';
import { CALLOUT_TIP_PDF, LINE_ENDING_PDF, lineEndsOf, lineFromEnds } from '../../shape/lineEnds';
import { stampIcon } from '../../stamps';
import { statesOf } from '../../thread';
import { attributes, element, numberList, textElement } from './markup';

type Files = Pick<Binaries, 'get'>;

/** What a kind has of its own: markup, and what XFDF has no word for, by the keys of the comment. */
interface Shape {
  name: string;
  attributes: string;
  content?: string;
  /**
   * Must be a value that JSON can hold. Its keys come back only if the reader's `OWN_KEYS` lists
   * them.
   */
  own?: object;
}

/**
 * A rounded comment of a page, which counts from 0, and the notes that answer it or set its state: an element for each.
 * `look` is that of a stamp, in XML, and `leader` the comment to whose proposal it belongs.
 */
export function writeXfdfComment(
  comment: Annotation,
  page: number,
  files: Files,
  look = '',
  leader?: Annotation,
): string[] {
  const { id, author, created, modified, opacity, locked, marked, migrated, history, contents } = comment;
  // Serves both as the `rect` of the element and as the place of its notes.
  const bounds = annotationBounds(comment);
  const shape = shapeOf(comment, files);
  const creation = localPdfDate(created);
  const change = modified === created ? creation : localPdfDate(modified);
  // Undefined stands for an attribute that is not to be written, as with an opacity of 1 or an
  // empty date. The label of a stamp takes the place of its subject, which `stampShape` therefore
  // keeps in the record.
  const common = attributes({
    page,
    rect: numberList(bounds),
    color: colorOf(comment),
    title: author,
    name: id,
    flags: locked ? 'print,locked' : 'print',
    creationdate: creation || undefined,
    date: change || undefined,
    opacity: opacity < 1 ? opacity : undefined,
    subject: comment.kind === 'stamp' ? comment.label : comment.subject,
    inreplyto: leader?.id,
    replyType: leader && 'group',
  });
  // `compact` must come before the keys are counted: JSON leaves out undefined values, so without
  // it a comment with nothing to record would still get an empty one.
  const record = compact({ marked, migrated, history, ...shape.own });
  // Undefined and empty pieces vanish in the join. `btoa` throws on characters above U+00FF, so
  // `look` must have none.
  const content = [
    textElement('contents', contents),
    shape.content,
    look && `<appearance>${btoa(look)}</appearance>`,
    Object.keys(record).length ? textElement('opdf:record', JSON.stringify(record)) : '',
  ].join('');
  return [element(shape.name, common + shape.attributes, content), ...notesOf(comment, page, bounds)];
}

const colorText = (color: Rgb) => hexOf(color).toUpperCase();
/**
 * No fill gives undefined and thus no attribute, which the reader of shapes takes as a fill of
 * null.
 */
const fillText = (comment: Annotation) => {
  const fill = fillOf(comment);
  return fill ? colorText(fill) : undefined;
};

/** The colour of a text on the page is its background: in that of the letters, no one could read them. */
const colorOf = (comment: Annotation) =>
  comment.kind === 'freetext' || comment.kind === 'callout' ? fillText(comment) : colorText(comment.color);

const pointList = (points: readonly (readonly number[])[]) => points.map(numberList).join(';');

/**
 * Clouds go before dashes in `style`, which has room for one word. The dashes are written all the
 * same, and by them the reader still finds a dashed cloud dashed.
 */
const stroke = (width: number, dash: DashStyle | undefined, clouds: number | undefined) =>
  attributes({
    width,
    style: clouds ? 'cloudy' : dash && 'dash',
    intensity: clouds || undefined,
    dashes: dash && numberList(dashPattern(dash, width)),
  });

/**
 * A new kind needs a case here and, if its element has a new name, an entry in the reader's
 * `READERS`.
 */
function shapeOf(comment: Annotation, files: Files): Shape {
  switch (comment.kind) {
    case 'highlight':
    case 'underline':
    case 'strikeout': {
      // A squiggly line is an underline with a flag, but has an element of its own.
      const name = comment.kind === 'underline' && comment.squiggly ? 'squiggly' : comment.kind;
      // The reader also works out a rotation from the coordinates; the one in the record replaces
      // it.
      const own = { rotation: comment.rotation };
      return { name, attributes: attributes({ coords: numberList(quadPoints(comment)) }), own };
    }
    case 'note':
      return noteShape(comment, files);
    case 'caret':
      return { name: 'caret', attributes: attributes({ symbol: 'None' }) };
    case 'freetext':
      return textBox(comment);
    case 'callout':
      return callout(comment);
    case 'rectangle':
    case 'ellipse': {
      const line = stroke(comment.width, comment.dash, comment.cloudy);
      const fill = attributes({ 'interior-color': fillText(comment) });
      return { name: comment.kind === 'rectangle' ? 'square' : 'circle', attributes: line + fill };
    }
    case 'line':
    case 'arrow': {
      const drawn = lineEndsOf(comment);
      // The first end belongs to `from`, the second to `to`, and the reader pairs them the same
      // way. If these ends alone would be read as the other kind, the record gets the kind and the
      // ends as well.
      const [head, tail] = drawn;
      const ends = attributes({
        start: numberList(comment.from),
        end: numberList(comment.to),
        head: LINE_ENDING_PDF[head],
        tail: LINE_ENDING_PDF[tail],
      });
      // Whether a line is an arrow, readers tell by its ends.
      const own = lineFromEnds(drawn).kind === comment.kind ? {} : { kind: comment.kind, ends: drawn };
      return { name: 'line', attributes: stroke(comment.width, comment.dash, 0) + ends, own };
    }
    case 'ink': {
      // Each stroke has its own gesture: in one, the strokes would be joined where the pen was
      // lifted.
      const gestures = comment.strokes.map(points => textElement('gesture', pointList(points)));
      const content = `<inklist>${gestures.join('')}</inklist>`;
      return { name: 'ink', attributes: stroke(comment.width, comment.dash, 0), content };
    }
    case 'polygon':
    case 'cloud':
    case 'polyline': {
      // A cloud without an intensity counts as 1, since 0 would write no cloudy style. A cloud and
      // a polygon share one element, and the reader tells them apart by that style alone.
      const line = stroke(comment.width, comment.dash, comment.kind === 'cloud' ? (comment.intensity ?? 1) : 0);
      return {
        name: comment.kind === 'polyline' ? 'polyline' : 'polygon',
        attributes: line + attributes({ 'interior-color': fillText(comment) }),
        content: textElement('vertices', pointList(comment.points)),
      };
    }
    case 'stamp':
      return stampShape(comment, files);
  }
}

function noteShape({ icon = 'Comment', attachment }: Note, files: Files): Shape {
  if (!attachment) return { name: 'text', attributes: attributes({ icon }) };
  const { name, mime, size, description, binary } = attachment;
  // An icon that is not for attachments is written as a paperclip, with the true one in the
  // record.
  const isKnown = ATTACHMENT_ICONS.includes(icon);
  // If the bytes are not there, the name, type and size of the file are still written, but no
  // `data`.
  const bytes = files.get(binary);
  // The length counts the bytes, not the hex digits: 10 bytes have the length 10 and 20 digits.
  const data = attributes({ MODE: 'raw', encoding: 'hex', length: bytes?.length });
  return {
    name: 'fileattachment',
    attributes: attributes({ icon: isKnown ? icon : 'Paperclip', file: name, mimetype: mime, size, description }),
    content: bytes && element('data', data, toHex(bytes)),
    own: isKnown ? {} : { icon },
  };
}

function textBox(comment: FreeText): Shape {
  const { border, color, fixedWidth } = comment;
  const { content, own } = writtenText(comment);
  // Colours are compared as hex, the form in which they are written, so a difference too small to
  // show there doesn't count. Only the colour goes into the record; width and dash stand in the
  // attributes.
  const hasOwnColor = border && hexOf(border.color) !== hexOf(color);
  return {
    name: 'freetext',
    // Without a width, readers draw a border of one point.
    attributes: stroke(border?.width ?? 0, border?.dash, 0) + placedText(comment),
    content,
    own: { ...own, fixedWidth, border: hasOwnColor ? { color: border.color } : undefined },
  };
}

function callout(comment: Callout): Shape {
  const { rect, tip, tipStyle, knee, width, dash, frameStyle } = comment;
  const { content, own } = writtenText(comment);
  // These must be the same bounds that `writeXfdfComment` writes as `rect`, since the fringe is
  // measured from them.
  const [x1, y1, x2, y2] = annotationBounds(comment);
  const leader = calloutLeader(comment);
  const hasFrame = frameStyle !== 'none';
  // The fringe is the gap on the left, below, on the right and above. Bounds of 50, 100, 250, 200
  // around a box of 120, 130, 248, 198 give 70, 30, 2, 2. The leader is turned round because the
  // reader expects the tip first; `toReversed` leaves the original as it is.
  const line = attributes({
    fringe: numberList([rect[0] - x1, rect[1] - y1, x2 - rect[2], y2 - rect[3]]),
    callout: leader && numberList(leader.toReversed().flat()),
    head: leader && CALLOUT_TIP_PDF[tipStyle ?? 'openArrow'],
  });
  // The intent is written even without a leader, and by it the reader knows the callout again;
  // tip, style and knee then go into the record. A callout without a frame is written with width
  // 0, so its true width goes there too.
  return {
    name: 'freetext',
    attributes: [
      attributes({ intent: 'FreeTextCallout' }),
      stroke(hasFrame ? width : 0, dash, frameStyle === 'cloudy' ? 1 : 0),
      line,
      placedText(comment),
    ].join(''),
    content,
    own: { ...own, ...(!leader && { tip, tipStyle, knee }), width: hasFrame ? undefined : width },
  };
}

/**
 * Justified text is written as `left` here, and only the default style says `justify`. A rotation
 * of 0 is left out, as the reader takes a missing one for 0.
 */
const placedText = ({ rotation, text }: FreeText | Callout) =>
  attributes({
    rotation: rotation || undefined,
    justification: text?.align && { left: 'left', center: 'centered', right: 'right', justify: 'left' }[text.align],
  });

function writtenText(comment: FreeText | Callout) {
  const { color, fontSize, font, text } = comment;
  const { family, defaultAppearance, richText } = textLook(comment);
  const fill = fillOf(comment);
  // The alignment has its place in the attributes and the style, so only the rest of the text's
  // look goes into the record, and nothing if no rest is left.
  const { align, ...look } = text ?? {};
  const style = [
    `font: ${family} ${fontSize}pt; color: ${colorText(color)}`,
    font?.bold && 'font-weight: bold',
    font?.italic && 'font-style: italic',
    align && `text-align: ${align}`,
  ];
  // The XML declaration is cut from the rich text because it may stand only at the very start of a
  // document, and here the text lies inside an element.
  return {
    content: [
      richText && `<contents-richtext>${richText.replace(/^<\?xml[^>]*>/, '')}</contents-richtext>`,
      textElement('defaultappearance', defaultAppearance),
      textElement('defaultstyle', style.filter(Boolean).join('; ')),
    ].join(''),
    own: {
      text: Object.keys(look).length ? look : undefined,
      // Beside a rich text, its own styles alone say what is bold.
      font: richText ? font : undefined,
      // As the background, some programs name the colour of the text: that is not believed.
      fill: fill && hexOf(fill) === hexOf(color) ? fill : undefined,
    },
  };
}

function stampShape({ label, sublabel, image, rotation, subject }: Stamp, files: Files): Shape {
  // `latin1` gives `btoa` one character for each byte. Without the bytes the picture is left out,
  // but the stamp keeps its label and icon.
  const bytes = image && files.get(image.binary);
  return {
    name: 'stamp',
    attributes: attributes({ icon: stampIcon(label), 'opdf:sublabel': sublabel, rotation: rotation || undefined }),
    content: bytes && element('opdf:image', attributes({ format: image.format }), btoa(latin1(bytes))),
    own: { subject },
  };
}

function notesOf(comment: Annotation, page: number, [x1, , , y2]: Rect): string[] {
  const { id, color, replies = [] } = comment;
  const states = statesOf(comment);
  if (!replies.length && !states.length) return [];
  // What all notes of the comment share: a square in the upper left corner of its bounds, and the
  // id of the comment they belong to. Each note adds its own name, author and dates.
  const place = attributes({
    page,
    rect: numberList([x1, y2 - NOTE_SIZE, x1 + NOTE_SIZE, y2]),
    color: colorText(color),
    inreplyto: id,
    icon: 'Comment',
  });
  const answers = replies.map(reply => {
    const own = attributes({
      name: reply.id,
      title: reply.author,
      replyType: 'reply',
      flags: 'print,nozoom,norotate',
      creationdate: localPdfDate(reply.created),
      date: localPdfDate(reply.modified),
    });
    return element('text', place + own, textElement('contents', reply.contents));
  });
  const judgements = states.map(({ state, author, date }, index) => {
    // The last state has a fixed name, the earlier ones are numbered from 0, so no two are alike:
    // three states are named `-etat-0`, `-etat-1` and `-etat` after the id. A state that is not
    // set is written as `None`.
    const own = attributes({
      name: index === states.length - 1 ? `${id}-etat` : `${id}-etat-${index}`,
      title: author,
      state: state ? REVIEW_PDF_NAMES[state] : 'None',
      statemodel: 'Review',
      flags: 'hidden,print,nozoom,norotate',
      date: localPdfDate(date),
    });
    return element('text', place + own);
  });
  return [...answers, ...judgements];
}
