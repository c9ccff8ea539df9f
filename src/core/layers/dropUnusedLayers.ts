import { groupsAt, layerProperties } from '../document/readLayers';
import { refsFrom } from '../pdf/cleanup';
import { asText, dictsAt, entryAt, holderOf, itemsAt, objectAt, setEntry, setList } from '../pdf/objects';
import {
  PDFArray,
  type PDFContext,
  type PDFDict,
  type PDFDocument,
  type PDFObject,
  type PDFPage,
  PDFPageLeaf,
  type PDFRef,
} from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';

const MAX_DEPTH = 32;

/** All references that the content and the annotations of the pages lead to. */
export const reachedFrom = (context: PDFContext, pages: readonly PDFPage[]) =>
  refsFrom(
    context,
    pages.flatMap(({ node }) => [entryAt(holderOf(node, 'Resources'), 'Resources'), entryAt(node, 'Annots')]),
    object => object instanceof PDFPageLeaf,
  );

const layersInUse = new WeakMap<PDFDocument, readonly PDFRef[]>();

/** The layers that any page of a file has. It must not change any more. */
function usedLayers(doc: PDFDocument): readonly PDFRef[] {
  const known = layersInUse.get(doc);
  if (known) return known;
  const reached = reachedFrom(doc.context, doc.getPages());
  const used = groupsAt(layerProperties(doc), 'OCGs').filter(ref => reached.has(ref));
  layersInUse.set(doc, used);
  return used;
}

/** Takes out the layers that only left-out pages had. One without any content stays, and so does the parent of another. */
export function dropUnusedLayers(copy: SourceCopy) {
  const properties = layerProperties(copy);
  if (!properties || !copy.lacksPages) return;
  const { context } = properties;
  const used = new Set(usedLayers(copy.source).map(ref => copy.copyOf(ref)));
  const ofKept = reachedFrom(context, copy.pages());
  dropLayers(
    properties,
    groupsAt(properties, 'OCGs').filter(ref => used.has(ref) && !ofKept.has(ref)),
  );
}

/** Out of every list. The parent of a layer that is left stays, unless its children are to take its place. */
export function dropLayers(properties: PDFDict, layers: readonly PDFRef[], leaveChildren = false) {
  const { context } = properties;
  const going = new Set<PDFObject>(layers);
  if (going.size === 0) return;

  const configurations = [...dictsAt(properties, 'D'), ...dictsAt(properties, 'Configs')];
  for (const configuration of configurations) {
    if (entryAt(configuration, 'Order'))
      setEntry(configuration, 'Order', orderWithout(configuration, going, leaveChildren));
  }
  const stays = (entry: PDFObject) => !going.has(entry);
  const filter = (dict: PDFDict, key: string) => setList(dict, key, itemsAt(dict, key).filter(stays));
  for (const configuration of configurations) {
    for (const key of ['ON', 'OFF', 'Locked']) filter(configuration, key);
    const applications = dictsAt(configuration, 'AS').filter(application => {
      const hadSome = itemsAt(application, 'OCGs').length > 0;
      filter(application, 'OCGs');
      return !hadSome || itemsAt(application, 'OCGs').length > 0;
    });
    setList(configuration, 'AS', applications);
    const radios = itemsAt(configuration, 'RBGroups').map(entry => itemsOf(context.lookup(entry)).filter(stays));
    setList(
      configuration,
      'RBGroups',
      radios.filter(groups => groups.length > 1),
    );
  }
  filter(properties, 'OCGs');
  for (const ref of going) context.delete(ref as PDFRef);
}

const itemsOf = (array: PDFObject | undefined) => (array instanceof PDFArray ? array.asArray() : []);

/** A label goes with the last layer under it. Without `leaveChildren`, a layer with children that stay is taken out of `going`. */
function orderWithout(configuration: PDFDict, going: Set<PDFObject>, leaveChildren: boolean) {
  const { context } = configuration;
  const seen = new Set<PDFObject>();

  function filter(array: PDFObject | undefined, depth: number): PDFObject[] {
    if (!array || seen.has(array) || depth > MAX_DEPTH) return [];
    seen.add(array);
    const entries = itemsOf(array);
    const kept: PDFObject[] = [];
    // From the end, so that children are settled before their parent.
    for (let index = entries.length - 1; index >= 0; index--) {
      const entry = entries[index] as PDFObject;
      const object = context.lookup(entry);
      if (!(object instanceof PDFArray)) {
        if (!going.has(entry)) kept.push(entry);
        continue;
      }
      const children = filter(object, depth + 1);
      const isLabel = (child: PDFObject | undefined) => asText(context.lookup(child)) !== undefined;
      if (children.every(isLabel)) continue;
      const parent = isLabel(children[0]) ? undefined : (entries[index - 1] as PDFObject | undefined);
      if (leaveChildren && parent && going.has(parent)) {
        kept.push(...children.reverse());
        continue;
      }
      kept.push(context.obj(children));
      if (parent) going.delete(parent);
    }
    return kept.reverse();
  }
  return filter(objectAt(configuration, 'Order'), 0);
}
