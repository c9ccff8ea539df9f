import { addResource } from '../../content/resources';
import { formatName } from '../../content/writeContent';
import type { Rect } from '../../geometry/geometry';
import { type LiteralDict, setEntries } from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFObject, PDFRef } from '../../pdf/pdflib';
import { contentStream } from '../../pdf/streams/deflate';
import { fontsIn, type TextFonts } from '../../systemFonts/drawPiece';
import type { FontsFor } from '../../systemFonts/fontsFor';

/** A drawing of the layer while it is being made. */
export interface LayerForm {
  operators: string[];
  resources: PDFDict;
  fonts: TextFonts;
  /** Gives the name under which its operators use a resource, with the slash. */
  use(kind: 'XObject' | 'ExtGState', resource: PDFObject): string;
}

const PREFIX = { XObject: 'Im', ExtGState: 'GS' };

/** `resources` are those of a page on which it is drawn directly. */
export function createForm(context: PDFContext, fontsFor: FontsFor, resources: PDFDict = context.obj({})): LayerForm {
  return {
    operators: [],
    resources,
    fonts: fontsIn(resources, fontsFor),
    use: (kind, resource) => formatName(addResource(resources, kind, resource, PREFIX[kind])),
  };
}

/** In page space, as are its operators. */
export async function registerForm(
  context: PDFContext,
  { operators, resources }: LayerForm,
  box: Rect,
  entries: LiteralDict,
): Promise<PDFRef> {
  const form = await contentStream(context, operators);
  setEntries(form.dict, { Type: 'XObject', Subtype: 'Form', BBox: box, Resources: resources, ...entries });
  return context.register(form);
}
