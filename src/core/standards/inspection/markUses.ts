import { isDict, isName, isNumber, isString, type Operand } from '../../content/operands';
import { asText, dictAt, nameAt, numberAt, objectAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import { decodeTextString } from '../../pdf/textString';
import { effectsOf } from './effectsOf';
import type { DrawnContent, Listener } from './listener';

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
  hasImage: boolean;
  readonly forms: { readonly form: PDFDict; readonly mark: Mark | undefined }[];
}

type Effect = 'begin' | 'end' | 'object' | 'text' | 'draw';
const OPERATORS: Readonly<Record<Effect, readonly string[]>> = {
  begin: ['BMC', 'BDC'],
  end: ['EMC'],
  object: ['Do'],
  text: ['Tj', 'TJ', "'", '"'],
  draw: ['f', 'F', 'f*', 'S', 's', 'B', 'B*', 'b', 'b*', 'sh', 'BI'],
};
const EFFECTS = effectsOf(OPERATORS);

/** Which content is marked for the tags. */
export function createMarkUses() {
  /** By the dictionary of the page or the form. */
  const contents = new Map<PDFDict, MarkedContent>();
  let place: DrawnContent | undefined;
  let content: MarkedContent | undefined;
  let mark: Mark | undefined;
  const open = new Map<DrawnContent, Mark | undefined>();

  /** A form is drawn amid the content that names it, which then goes on. */
  function enter(next: DrawnContent) {
    if (next === place) return;
    if (place) open.set(place, mark);
    place = next;
    mark = open.get(next);
    content = contents.get(next.holder);
  }

  return {
    contents,
    content(next) {
      const { holder } = next;
      const drawn = {
        around: new Set<Mark | undefined>(),
        aroundText: new Set<Mark | undefined>(),
        hasImage: false,
      };
      contents.set(holder, { holder, marks: [], forms: [], ...drawn });
      enter(next);
    },
    operation({ op, args }, _state, next) {
      const effect = EFFECTS.get(op);
      if (!effect) return;
      enter(next);
      if (effect === 'end') mark = mark?.outer;
      else if (effect === 'begin') {
        mark = readMark(args, next.resources, mark);
        content?.marks.push(mark);
      } else if (effect === 'object') {
        const [name] = args;
        const object = isName(name) ? streamAt(dictAt(next.resources, 'XObject'), name.v)?.dict : undefined;
        if (nameAt(object, 'Subtype') === 'Form') content?.forms.push({ form: object as PDFDict, mark });
        else if (object && content) {
          content.around.add(mark);
          content.hasImage = true;
        }
      } else if (effect === 'draw') {
        content?.around.add(mark);
        if (content && op === 'BI') content.hasImage = true;
      } else if (args.some(showsText)) {
        content?.around.add(mark);
        content?.aroundText.add(mark);
      }
    },
  } satisfies Listener & { contents: typeof contents };
}

const showsText = (operand: Operand): boolean =>
  Array.isArray(operand) ? operand.some(showsText) : isString(operand) && operand.v.length > 0;

/** By which a tag names a marked part of a content. */
export function contentNumber(properties: Operand | undefined, resources: PDFDict | undefined): number | undefined {
  if (isName(properties)) return numberAt(dictAt(dictAt(resources, 'Properties'), properties.v), 'MCID');
  const number = isDict(properties) ? properties.v.get('MCID') : undefined;
  return isNumber(number) ? number : undefined;
}

function readMark(
  [tag, properties]: readonly Operand[],
  resources: PDFDict | undefined,
  outer: Mark | undefined,
): Mark {
  const named = isName(properties) ? dictAt(dictAt(resources, 'Properties'), properties.v) : undefined;
  const written = isDict(properties) ? properties.v : undefined;
  const language = written?.get('Lang');
  return {
    isArtifact: isName(tag) && tag.v === 'Artifact',
    mcid: contentNumber(properties, resources),
    language: isString(language) ? decodeTextString(language.v) : asText(objectAt(named, 'Lang')),
    hasText: ['ActualText', 'Alt', 'E'].some(key => written?.has(key) ?? objectAt(named, key) !== undefined),
    outer,
  };
}
