import type { AddedObject } from '../addedObjects/addedObject';
import { type DrawingTools, drawImage, drawShape, drawText } from '../addedObjects/file/drawObject';
import { createForm, type LayerForm, registerForm } from '../addedObjects/file/layerForm';
import { storedObjects } from '../addedObjects/file/storedObjects';
import { addResource, isolateResources } from '../content/resources';
import { balancedContent } from '../content/surplusRestores';
import { formatName } from '../content/writeContent';
import type { BinaryId } from '../document/binaries';
import {
  CONDITIONAL_KEY,
  conditionalGroups,
  editorGroups,
  layerKey,
  layerProperties,
  usageState,
} from '../document/readLayers';
import { t } from '../i18n';
import { declareLayer } from '../layers/declareLayer';
import { dropLayers } from '../layers/dropUnusedLayers';
import { setApplied, showLayers } from '../layers/writeSourceLayers';
import {
  asDict,
  asStream,
  deleteEntries,
  dictAt,
  ensureDict,
  entryAt,
  itemsAt,
  type LiteralDict,
  setEntries,
  setEntry,
} from '../pdf/objects';
import { wholeBox } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../pdf/pdflib';
import { contentStream } from '../pdf/streams/deflate';
import { hexText } from '../pdf/textString';
import {
  DRAWN_KEY,
  groupNames,
  LAYER_DATA_KEY,
  LAYER_KEY,
  makeLayerContent,
  noteDrawn,
  restoresOf,
  stripLayer,
} from '../redaction/ownLayer';
import { createDecorationDrawing } from './drawDecorations';
import type { ConditionalShow, PageDecorations } from './pageDecorations';
import type { DecorationsLook } from './settingsText';

/** As other readers list it. */
const GROUP_NAME = 'Ostrel PDF — contenu ajouté';

/** The groups of the layer: one for all that is always seen, and one for watermarks that only the screen or paper shows. */
type GroupKind = 'always' | ConditionalShow;

interface LayerTools extends DrawingTools {
  pictureOf(binary: BinaryId): Promise<PDFRef | undefined>;
  /** A picture is damaged or missing, and the page was written without it. */
  onLost(): void;
}

/** What is put on a page. */
interface Added {
  objects: readonly AddedObject[];
  decorations?: PageDecorations | undefined;
  /** Tells whether others look the same. */
  look?: DecorationsLook | undefined;
  /** The layer becomes content like any other, which nobody takes off again. */
  asContent?: boolean;
}

export type LayerWriter = ReturnType<typeof createLayerWriter>;

/**
 * Writes what the editor adds to the pages of one document: a layer under and over what each page draws, of which `finish`
 * tells the readers.
 */
export function createLayerWriter(tools: LayerTools) {
  const { out, fontsFor, pictureOf, onLost } = tools;
  const { context } = out;
  /** Where pages name the editor's groups. */
  const uses: { page: PDFPage; name: string; kind: GroupKind; isKept?: true }[] = [];
  let hasChanged = false;
  const streams = new Map<string, PDFRef>();
  const forms = new Map<string, PDFRef>();
  const decorating = createDecorationDrawing(tools);
  const leftOpen = new Map<PDFPage, number>();

  /** Most pages have the same few words there, in one stream. The content before may end in a comment. */
  async function layerStream(content: string, mark: LiteralDict) {
    const key = `${LAYER_KEY in mark} ${content}`;
    let ref = streams.get(key);
    if (!ref) {
      const stream = await contentStream(context, ['', content]);
      setEntries(stream.dict, mark);
      ref = context.register(stream);
      streams.set(key, ref);
    }
    return ref;
  }

  /** What looks the same on many pages is there once. */
  async function once(key: string | undefined, make: () => Promise<PDFRef>) {
    const ref = (key && forms.get(key)) || (await make());
    if (key) forms.set(key, ref);
    return ref;
  }

  /** Gives what the private copy says of them. */
  async function drawObjects(form: LayerForm, objects: readonly AddedObject[]) {
    const kept: AddedObject[] = [];
    const names = new Map<AddedObject, string>();
    for (const object of objects) {
      if (object.kind === 'image') {
        const picture = await pictureOf(object.binary);
        if (!picture) {
          onLost();
          continue;
        }
        names.set(object, drawImage(form, object, picture).slice(1));
      } else if (object.kind === 'shape') await drawShape(form, object, tools);
      else await drawText(form, object, tools);
      kept.push(object);
    }
    return storedObjects(kept, object => names.get(object));
  }

  return {
    /** Of those in settings, the images that pages draw. */
    pictureOf: decorating.pictureOf,

    /** `isSound` says that the layer counts the states which the content leaves open, and that this stays as it is. */
    removeFrom(page: PDFPage, isSound: boolean) {
      hasChanged = true;
      const count = isSound ? restoresOf(page) : undefined;
      if (count !== undefined) leftOpen.set(page, count);
      return stripLayer(page);
    },

    /** The page's layer stays as it is in its file. */
    keepOn(page: PDFPage) {
      uses.push(...groupNames(page).map(name => ({ page, name, kind: 'always' as const, isKept: true as const })));
    },

    /** What the layer shows stays, as content like any other. */
    makeContent(page: PDFPage) {
      hasChanged = true;
      makeLayerContent(page);
    },

    /** To a page that has no such layer, after all else that draws on it. */
    async writePage(page: PDFPage, { objects, decorations, look, asContent = false }: Added) {
      hasChanged = true;
      const mark = asContent ? {} : { [LAYER_KEY]: true };
      const box = wholeBox(page);
      const restores = leftOpen.get(page) ?? statesLeftOpen(page);
      isolateResources(page);
      const resources = ensureDict(page.node, 'Resources');

      /** Gives the stream that draws the form on the page. */
      async function put(form: PDFRef, prefix: string, kind?: GroupKind) {
        const show = `q ${formatName(addResource(resources, 'XObject', form, prefix))} Do Q`;
        if (!kind) return layerStream(show, mark);
        // The groups are chosen at the end, when those of the files are there.
        const name = addResource(resources, 'Properties', context.obj({}), kind === 'always' ? 'OPdfOC' : 'OPdfWm');
        uses.push({ page, name, kind });
        return layerStream(`/OC ${formatName(name)} BDC ${show} EMC`, mark);
      }
      const always = asContent ? undefined : 'always';

      const { under = [], over = [], show } = decorations ?? {};
      async function watermarks(items: PageDecorations['under']) {
        if (!decorations || items.length === 0) return undefined;
        return once(look && `${look.watermarks} ${items === under} ${box}`, async () => {
          const form = createForm(context, fontsFor);
          await decorating.watermarks(form, items, decorations);
          return registerForm(context, form, box, mark);
        });
      }
      const [behind, before] = [await watermarks(under), await watermarks(over)];
      const putWatermarks = async (form: PDFRef | undefined) =>
        form ? [await put(form, show ? 'OPdfWmark' : 'OPdfUnder', show ?? always)] : [];

      async function drawOnTop(form: LayerForm) {
        const data = await drawObjects(form, objects);
        // Over the photos that were added too: it may forbid to publish them.
        if (before && !show) form.operators.push(`q ${form.use('XObject', before)} Do Q`);
        if (decorations) await decorating.headerFooter(form, decorations);
        return data;
      }
      async function putOnTop() {
        if (asContent && objects.length) {
          // The page's own, so that the rules of a table go where its texts do.
          const form = createForm(context, fontsFor, resources);
          await drawOnTop(form);
          return context.register(await contentStream(context, ['', 'q', ...form.operators, 'Q']));
        }
        const ref = await once(look && objects.length === 0 ? `${look.page} ${box}` : undefined, async () => {
          const form = createForm(context, fontsFor);
          const data = await drawOnTop(form);
          const ref = await registerForm(context, form, box, {
            ...mark,
            ...(!asContent && { [LAYER_DATA_KEY]: data, [DRAWN_KEY]: look?.page }),
          });
          if (!asContent) noteDrawn(asStream(context.lookup(ref)));
          return ref;
        });
        return put(ref, 'OPdfOver', always);
      }
      setEntry(page.node, 'Contents', [
        ...(await putWatermarks(behind)),
        await layerStream('q', mark),
        ...itemsAt(page.node, 'Contents'),
        await layerStream(`Q${' Q'.repeat(restores)}`, mark),
        await putOnTop(),
        ...(show ? await putWatermarks(before) : []),
      ]);
    },

    /** Once the catalogue has the layers of the files: all that was read or written has one group of each kind. */
    finish(asContent = false) {
      if (uses.length === 0 && !hasChanged) return;
      const listed = editorGroups(out);
      const groups = new Map<GroupKind, PDFRef>();
      const isAlways = ({ kind }: (typeof uses)[number]) => kind === 'always';
      for (const { page, name, kind, isKept } of [...uses.filter(isAlways), ...uses.filter(use => !isAlways(use))]) {
        const group =
          groups.get(kind) ?? (kind === 'always' ? (listed[0] ?? declareGroup(out)) : conditionalGroup(out, kind));
        groups.set(kind, group);
        if (entryAt(groupsOf(page), name) === group) continue;
        // Other pages have resources of their own already.
        if (isKept) isolateResources(page);
        setEntry(groupsOf(page) as PDFDict, name, group);
      }
      if (hasChanged) showLayers(out, new Map([...groups.values()].map(group => [layerKey(group), true])));
      const used = new Set(out.getPages().flatMap(page => groupsOf(page)?.values() ?? []));
      const unused = [...listed, ...conditionalGroups(out)].filter(ref => !used.has(ref));
      if (unused.length) dropLayers(layerProperties(out) as PDFDict, unused);
      if (itemsAt(layerProperties(out), 'OCGs').length === 0) deleteEntries(out.catalog, 'OCProperties');
      // From now on they are layers like any other, which keep what they do.
      if (asContent)
        for (const ref of conditionalGroups(out)) deleteEntries(asDict(context.lookup(ref)), CONDITIONAL_KEY);
    },
  };
}

const groupsOf = ({ node }: PDFPage) => dictAt(dictAt(node, 'Resources'), 'Properties');

const declareGroup = (doc: PDFDocument) => declare(doc, { Name: hexText(GROUP_NAME), [LAYER_KEY]: true });

/** Readers heed a group's usage where an application lists it (ISO 32000-1, 8.11.4.4). */
function conditionalGroup(doc: PDFDocument, show: ConditionalShow): PDFRef {
  const [View, Print] = show === 'screen' ? (['ON', 'OFF'] as const) : (['OFF', 'ON'] as const);
  const isIts = (ref: PDFRef) => usageState(doc.context.lookup(ref) as PDFDict, 'print') === Print;
  const known = conditionalGroups(doc).find(isIts);
  if (known) return known;
  const Name = hexText(show === 'screen' ? t('Filigrane (écran seulement)') : 'Filigrane (impression seulement)');
  const Usage = { View: { ViewState: View }, Print: { PrintState: Print } };
  const group = declare(doc, { Name, Intent: ['View', 'Design'], Usage, [CONDITIONAL_KEY]: true });
  const configuration = ensureDict(layerProperties(doc) as PDFDict, 'D');
  for (const usage of ['view', 'print'] as const) setApplied(configuration, usage, group, true);
  return group;
}

function declare(doc: PDFDocument, entries: LiteralDict): PDFRef {
  const group = doc.context.register(doc.context.obj({}));
  setEntries(doc.context.lookup(group) as PDFDict, { Type: 'OCG', ...entries });
  declareLayer(doc, group);
  return group;
}

/** What is drawn after a page's own content begins in the state in which the page does, once so many are closed. */
function statesLeftOpen({ node }: PDFPage): number {
  const { entries, open } = balancedContent(node.context, itemsAt(node, 'Contents'));
  setEntry(node, 'Contents', entries);
  return open;
}
