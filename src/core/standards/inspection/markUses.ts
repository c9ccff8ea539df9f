import { isDict, isName, isNumber, isString, type Operand } from '../../content/operands';
import { asNumber, asText, dictAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeTextString } from '../../pdf/textString';
import type { Listener, Place } from './walkDrawings';

/** A part of a content that is marked. */
export interface Mark {
  readonly isArtifact: boolean;
  /** By which a tag names it. */
  readonly mcid: number | undefined;
  readonly language: string | undefined;
  /** Whether it brings a text that is read in its place. */
  readonly hasText: boolean;
  readonly outer: Mark | undefined;
}

/** What a page or a form draws itself, and in which of its marks. */
export interface MarkedContent {
  readonly holder: PDFDict;
  readonly marks: Mark[];
  /** The innermost mark around each thing that is drawn; undefined for what no mark holds. */
  readonly around: Set<Mark | undefined>;
  readonly aroundText: Set<Mark | undefined>;
  hasInlineImage: boolean;
  readonly forms: { readonly form: PDFDict; readonly mark: Mark | undefined }[];
}

/** Which content is marked for the tags. */
export function createMarkUses() {
  /** By the dictionary of the page or the form. */
  const contents = new Map<PDFDict, MarkedContent>();
  let place: Place | undefined;
  let content: MarkedContent | undefined;
  let mark: Mark | undefined;
  const open = new Map<Place, Mark | undefined>();

  /** A form is drawn amid the content that names it, which then goes on. */
  function enter(next: Place) {
    if (next === place) return;
    if (place) open.set(place, mark);
    place = next;
    mark = open.get(next);
    content = contents.get(next.holder);
  }

  function draw(next: Place) {
    enter(next);
    content?.around.add(mark);
  }

  const listener: Listener = {
    content(next) {
      contents.set(next.holder, {
        holder: next.holder,
        marks: [],
        around: new Set(),
        aroundText: new Set(),
        hasInlineImage: false,
        forms: [],
      });
      open.delete(next);
      enter(next);
    },
    operation({ op, args }, _state, next) {
      if (op !== 'BDC' && op !== 'BMC' && op !== 'EMC' && op !== 'Do') return;
      enter(next);
      if (op === 'EMC') mark = mark?.outer;
      else if (op === 'Do') {
        const [name] = args;
        const form = isName(name) && streamAt(dictAt(next.resources, 'XObject'), name.v)?.dict;
        if (form) content?.forms.push({ form, mark });
      } else {
        mark = readMark(args, next.resources, mark);
        content?.marks.push(mark);
      }
    },
    paint: (_ink, _isStroke, _state, next) => draw(next),
    image: (_image, _state, next) => draw(next),
    inlineImage(_entries, _state, next) {
      draw(next);
      if (content) content.hasInlineImage = true;
    },
    shading: (_shading, _state, next) => draw(next),
    text(codes, _state, next) {
      if (codes.length === 0) return;
      draw(next);
      content?.aroundText.add(mark);
    },
  };
  return { ...listener, contents };
}

function readMark(
  [tag, properties]: readonly Operand[],
  resources: PDFDict | undefined,
  outer: Mark | undefined,
): Mark {
  const named = isName(properties) ? dictAt(dictAt(resources, 'Properties'), properties.v) : undefined;
  const written = isDict(properties) ? properties.v : undefined;
  const mcid = written?.get('MCID');
  const language = written?.get('Lang');
  return {
    isArtifact: isName(tag) && tag.v === 'Artifact',
    mcid: isNumber(mcid) ? mcid : asNumber(objectAt(named, 'MCID')),
    language: isString(language) ? decodeTextString(language.v) : asText(objectAt(named, 'Lang')),
    hasText: ['ActualText', 'Alt', 'E'].some(key => written?.has(key) ?? objectAt(named, key) !== undefined),
    outer,
  };
}
