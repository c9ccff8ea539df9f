import { addResource, isolateResources } from '../../content/resources';
import { balancedContent } from '../../content/surplusRestores';
import { formatName } from '../../content/writeContent';
import type { BinaryId } from '../../document/binaries';
import { dropLayers } from '../../layers/dropUnusedLayers';
import { editorGroups, layerKey, layerProperties } from '../../layers/readLayers';
import { showLayers } from '../../layers/writeSourceLayers';
import { wholeBox } from '../../pages/pageBoxes';
import { contentStream } from '../../pdf/deflate';
import { asDict, deleteEntries, dictAt, ensureDict, entryAt, itemsAt, nameAt, setEntry } from '../../pdf/objects';
import type { PDFContext, PDFDict, PDFDocument, PDFPage, PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import type { AddedObject } from '../addedObject';
import { type DrawingTools, drawImage, drawShape, drawText } from './drawObject';
import { createForm, registerForm } from './layerForm';
import { groupNames, LAYER_DATA_KEY, LAYER_KEY, stripLayer } from './ownLayer';
import { storedObjects } from './storedObjects';

/** As other readers list it. */
const GROUP_NAME = 'Ostrel PDF — contenu ajouté';

interface LayerTools extends DrawingTools {
  pictureOf(binary: BinaryId): Promise<PDFRef | undefined>;
  /** A picture is damaged or missing, and the page was written without it. */
  onLost(): void;
}

export type LayerWriter = ReturnType<typeof createLayerWriter>;

/**
 * Writes what the editor adds to the pages of one document: a layer over what each page draws, of which `finish` tells
 * the readers.
 */
export function createLayerWriter(tools: LayerTools) {
  const { out, fontsFor, pictureOf, onLost } = tools;
  const { context } = out;
  /** Where pages name the editor's group. */
  const uses: { page: PDFPage; name: string; isKept: boolean }[] = [];
  let hasChanged = false;
  const streams = new Map<string, PDFRef>();

  /** Most pages have the same few words there, in one stream. The content before may end in a comment. */
  async function layerStream(content: string) {
    let ref = streams.get(content);
    if (!ref) {
      const stream = await contentStream(context, ['', content]);
      setEntry(stream.dict, LAYER_KEY, true);
      ref = context.register(stream);
      streams.set(content, ref);
    }
    return ref;
  }

  async function drawn(objects: readonly AddedObject[]) {
    const form = createForm(context, fontsFor);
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
    return { form, data: storedObjects(kept, object => names.get(object)) };
  }

  return {
    removeFrom(page: PDFPage) {
      hasChanged = true;
      return stripLayer(page);
    },

    /** The page's layer stays as it is in its file. */
    keepOn(page: PDFPage) {
      uses.push(...groupNames(page).map(name => ({ page, name, isKept: true })));
    },

    /** To a page that has no such layer, after all else that draws on it. */
    async writePage(page: PDFPage, objects: readonly AddedObject[]) {
      hasChanged = true;
      const { form, data } = await drawn(objects);
      const over = await registerForm(context, form, wholeBox(page), {
        [LAYER_KEY]: true,
        [LAYER_DATA_KEY]: hexText(data),
      });
      const restores = statesLeftOpen(page);
      isolateResources(page);
      const resources = ensureDict(page.node, 'Resources');
      // The group is chosen at the end, when those of the files are there.
      const group = addResource(resources, 'Properties', context.obj({}), 'OPdfOC');
      const name = addResource(resources, 'XObject', over, 'OPdfOver');
      uses.push({ page, name: group, isKept: false });
      setEntry(page.node, 'Contents', [
        await layerStream('q'),
        ...itemsAt(page.node, 'Contents'),
        await layerStream(`Q${' Q'.repeat(restores)}`),
        await layerStream(`/OC ${formatName(group)} BDC q ${formatName(name)} Do Q EMC`),
      ]);
    },

    /** Once the catalogue has the layers of the files: all that was read or written has one group. */
    finish() {
      if (uses.length === 0 && !hasChanged) return;
      const listed = editorGroups(out);
      const group = uses.length ? (listed[0] ?? declareGroup(out)) : undefined;
      for (const { page, name, isKept } of uses) {
        if (entryAt(groupsOf(page), name) === group) continue;
        // The others have resources of their own already.
        if (isKept) isolateResources(page);
        setEntry(groupsOf(page) as PDFDict, name, group);
      }
      if (group && hasChanged) showLayers(out, new Map([[layerKey(group), true]]));
      const used = new Set(out.getPages().flatMap(page => groupsOf(page)?.values() ?? []));
      const unused = listed.filter(ref => !used.has(ref));
      if (unused.length) dropLayers(layerProperties(out) as PDFDict, unused);
      if (itemsAt(layerProperties(out), 'OCGs').length === 0) deleteEntries(out.catalog, 'OCProperties');
    },
  };
}

const groupsOf = ({ node }: PDFPage) => dictAt(dictAt(node, 'Resources'), 'Properties');

function declareGroup({ context, catalog }: PDFDocument): PDFRef {
  const group = context.register(context.obj({ Type: 'OCG', Name: hexText(GROUP_NAME), [LAYER_KEY]: true }));
  const properties = ensureDict(catalog, 'OCProperties');
  const configuration = ensureDict(properties, 'D');
  const others = itemsAt(properties, 'OCGs');
  // As long as a document lists no layer, readers show what is in those that it has.
  const listed = [...(others.length ? others : layersIn(context)), group];
  setEntry(properties, 'OCGs', listed);
  const order = itemsAt(configuration, 'Order');
  setEntry(configuration, 'Order', order.length ? [...order, group] : listed);
  return group;
}

const layersIn = (context: PDFContext) =>
  context
    .enumerateIndirectObjects()
    .flatMap(([ref, object]) =>
      nameAt(asDict(object), 'Type') === 'OCG' && !entryAt(asDict(object), LAYER_KEY) ? ref : [],
    );

/** What is drawn after a page's own content begins in the state in which the page does, once so many are closed. */
function statesLeftOpen({ node }: PDFPage): number {
  const { entries, open } = balancedContent(node.context, itemsAt(node, 'Contents'));
  setEntry(node, 'Contents', entries);
  return open;
}
