import { type ContentOp, isName, isString, type Operand } from '../../content/operands';
import { isWellFormed } from '../../content/operators';
import { isLayerStream } from '../../content/pageContent';
import { paintInForm } from '../../content/paints';
import { parseContent } from '../../content/parseContent';
import { applyMatrix, multiplyMatrices } from '../../geometry/geometry';
import { dictAt } from '../../pdf/objects';
import type { PDFStream } from '../../pdf/pdflib';
import { readableBytes } from '../../pdf/streams/streamBytes';
import type { ContentText, PageText } from '../pageText';
import { createTextDetector, drawnStream } from './holdsText';
import { formId } from './operations';
import { createPageFonts } from './pageFonts';
import { showText } from './showText';
import { changeState, startWalk, type Walk } from './walk';

const MAX_FORM_DEPTH = 4;

/**
 * Forms that draw each other a thousand times make a billion glyphs of a small file. What a page may cost is counted
 * by the memory that a step keeps, in bytes or so: enough for hundreds of thousands of glyphs.
 */
const BUDGET = 300_000_000;
const COSTS = { operation: 10, parsedOperation: 50, form: 500, show: 1000, glyph: 400 };

/** Carries out the operations of a page and of its forms, as far as text depends on them, and enters it in `text`. */
export function walkPage(text: PageText, page: Walk) {
  const fonts = createPageFonts(page.resources, text.fontAliases);
  const holdsNewText = createTextDetector();
  /** A form that is drawn many times is parsed once. */
  const forms = new Map<PDFStream, Pick<ContentText, 'data' | 'ops'> | undefined>();
  let budget = BUDGET;

  function afford(cost: number) {
    budget -= cost;
    if (budget < 0) text.doubts.add('size');
    return budget >= 0;
  }

  function walkContent(walk: Walk) {
    const { id, ops } = walk.content;
    text.streams.set(id, walk.content);
    for (let index = 0; index < ops.length && afford(COSTS.operation); index++) {
      const operation = ops[index] as ContentOp;
      if (!isWellFormed(operation)) text.doubts.add('syntax');
      if (operation.op === 'EMC' && walk.marks.actual?.glyphs === 0) notePen(walk, index);
      changeState(walk, operation);
      draw(walk, operation, index);
    }
  }

  /** The operations that need more than the walk itself: resources, or the result. */
  function draw(walk: Walk, { op, args }: ContentOp, index: number) {
    const [first] = args;
    switch (op) {
      case 'Tj':
      case "'":
      case '"':
        show(walk, index, args.slice(-1));
        break;
      case 'TJ':
        show(walk, index, args.findLast(Array.isArray) ?? []);
        break;
      case 'Tf':
        if (isName(first)) Object.assign(walk.state, fonts.named(first.v, walk.resources, walk.caller !== undefined));
        break;
      case 'Do':
        if (isName(first)) drawForm(walk, first.v, index);
        break;
      case 'gs':
        if (isName(first)) Object.assign(walk.state, fonts.ofParameters(first.v, walk.resources));
        lookIntoPaint(walk, op, first);
        break;
      case 'scn':
      case 'SCN':
        lookIntoPaint(walk, op, args.at(-1));
    }
  }

  function show(walk: Walk, index: number, items: readonly Operand[]) {
    if (walk.penInDoubt) text.doubts.add('syntax');
    const glyphs = items.reduce<number>((count, item) => count + (isString(item) ? item.v.length : 0), 0);
    if (afford(COSTS.show + (glyphs + items.length) * COSTS.glyph)) showText(text, walk, index, items);
  }

  function lookIntoPaint({ resources }: Walk, op: string, name: Operand | undefined) {
    const paint = isName(name) && drawnStream(op, name.v, resources);
    if (paint && holdsNewText(paint, resources)) text.doubts.add('pattern');
  }

  function drawForm(caller: Walk, name: string, index: number) {
    const stream = drawnStream('Do', name, caller.resources);
    if (!stream || (isLayerStream(stream) && !text.hasAdded) || !afford(COSTS.form)) return;
    if (caller.content.path.length >= MAX_FORM_DEPTH || isOpen(stream, caller)) {
      if (holdsNewText(stream, caller.resources)) text.doubts.add('nesting');
      return;
    }
    const parsed = parseForm(stream);
    if (!parsed) return;

    const id = formId(caller.content, name, index);
    const resources = dictAt(stream.dict, 'Resources') ?? caller.resources;
    const content = {
      id,
      ...parsed,
      opText: new Map(),
      path: [...caller.content.path, name],
      caller: { id: caller.content.id, op: index },
      stream,
      resources,
    };
    const paint = paintInForm(stream.dict, caller.state.paint);
    walkContent(startWalk(content, resources, { ...caller.state, paint }, caller));
  }

  function parseForm(stream: PDFStream) {
    if (!forms.has(stream)) {
      const data = readableBytes(stream);
      if (!data) text.doubts.add('stream');
      const form = data && { data, ops: parseContent(data, () => text.doubts.add('syntax')) };
      if (form) afford(form.data.length + form.ops.length * COSTS.parsedOperation);
      forms.set(stream, form);
    }
    return forms.get(stream);
  }

  walkContent(page);
}

function notePen({ content, textMatrix, state: { size, paint } }: Walk, index: number) {
  content.wordless ??= new Map();
  content.wordless.set(index, applyMatrix(multiplyMatrices(textMatrix, paint.space), [0, size / 3]));
}

const isOpen = (form: PDFStream, walk: Walk | undefined): boolean =>
  walk !== undefined && (walk.content.stream === form || isOpen(form, walk.caller));
