// The layers of a document whose pages were copied. What is neither edited nor joined stays as its file has it.

import { heirOf, type LayerEdit, USAGES, type Usage, type UsageState, usageEvent } from '../document/layer';
import { groupsAt, isOwnGroup, layerKey, layerProperties, shownBy } from '../document/readLayers';
import { replaceRefs } from '../pdf/cleanup';
import { asDict, dictAt, dictsAt, ensureDict, entryAt, itemsAt, nameAt, setEntry, setList } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFRef } from '../pdf/pdflib';
import type { SourceCopy } from '../pdf/sourceCopy';
import { hexText } from '../pdf/textString';
import { dropLayers, dropUnusedLayers, reachedFrom } from './dropUnusedLayers';

/** Both by layer key. */
export interface LayerSource {
  copy: SourceCopy;
  /** As the viewer shows them, where the user keeps that. */
  states?: ReadonlyMap<string, boolean>;
  edits?: Readonly<Record<string, LayerEdit>>;
}

/** What is left to do to the content of the pages. */
export interface LayerOps {
  merges: { from: PDFRef; into: PDFRef }[];
  flatten: PDFRef[];
}

export function writeSourceLayers(out: PDFDocument, sources: readonly LayerSource[]): LayerOps {
  const ops: LayerOps = { merges: [], flatten: [] };
  const kept = sources.flatMap(source => {
    dropUnusedLayers(source.copy);
    const properties = layerProperties(source.copy);
    if (!properties || groupsAt(properties, 'OCGs').length === 0) return [];
    applyEdits(properties, source, ops);
    return [properties];
  });
  const [first, ...others] = kept;
  if (first && sources.length > 1) others.push(...sources.flatMap(({ copy }) => unlistedLayers(out, copy)));
  for (const other of others) join(first as PDFDict, other);
  setEntry(out.catalog, 'OCProperties', first);
  return ops;
}

/** From now on, the content of each layer `from` is that of `into`. */
export function mergeLayers(out: PDFDocument, merges: LayerOps['merges']) {
  const properties = layerProperties(out);
  if (!properties || merges.length === 0) return;
  dropLayers(
    properties,
    merges.map(({ from }) => from),
    true,
  );
  replaceRefs(out, new Map(merges.map(({ from, into }) => [from, into])));
}

/** Has an opened document open with these layers shown or hidden, by layer key. */
export function showLayers(doc: PDFDocument, states: ReadonlyMap<string, boolean>) {
  const properties = layerProperties(doc);
  const groups = groupsAt(properties, 'OCGs').filter(group => states.has(layerKey(group)));
  if (properties && groups.length) {
    setShown(ensureDict(properties, 'D'), groups, group => !!states.get(layerKey(group)));
  }
}

/** Readers show what is in a layer that the file doesn't list only as long as the document has no others. */
function unlistedLayers({ context }: PDFDocument, copy: SourceCopy): PDFDict[] {
  const listed = new Set(groupsAt(layerProperties(copy), 'OCGs'));
  const layers = [...reachedFrom(context, copy.pages())].filter(
    ref => nameAt(asDict(context.lookup(ref)), 'Type') === 'OCG',
  );
  // Some programs give the usage of a layer the type of a layer.
  const usages = new Set(layers.map(ref => entryAt(asDict(context.lookup(ref)), 'Usage')));
  const unlisted = layers.filter(ref => !listed.has(ref) && !usages.has(ref));
  return unlisted.length ? [context.obj({ OCGs: unlisted })] : [];
}

function applyEdits(properties: PDFDict, { copy, states, edits = {} }: LayerSource, ops: LayerOps) {
  const { context } = properties;
  const copies = new Map<string, PDFRef>();
  for (const ref of groupsAt(layerProperties(copy.source), 'OCGs')) {
    const copied = copy.copyOf(ref);
    const group = copied && (context.lookup(copied) as PDFDict | undefined);
    if (copied && group && !isOwnGroup(group)) copies.set(layerKey(ref), copied);
  }

  for (const [key, ref] of copies) {
    const edit = edits[key] ?? {};
    const group = context.lookup(ref) as PDFDict;
    const heir = heirOf(key, edits);
    const into = copies.get(heir);
    const final = edits[heir]?.flatten;
    const shown = final ?? edit.initial ?? states?.get(key);
    if (shown !== undefined) setShown(ensureDict(properties, 'D'), [ref], () => shown);
    if (edit.locked !== undefined) setListed(ensureDict(properties, 'D'), 'Locked', ref, edit.locked);
    if (edit.name?.trim()) setEntry(group, 'Name', hexText(edit.name.trim()));
    for (const usage of USAGES) {
      const state = edit[usage];
      if (state === undefined) continue;
      setUsage(group, usage, state);
      setApplied(ensureDict(properties, 'D'), usage, ref, state !== null);
    }

    if (final !== undefined) ops.flatten.push(ref);
    else if (into && into !== ref) ops.merges.push({ from: ref, into });
  }
}

/** Null takes the usage out. */
export function setUsage(group: PDFDict, usage: Usage, state: UsageState | null) {
  const event = usageEvent(usage);
  // Groups may share these dictionaries.
  const usages = dictAt(group, 'Usage')?.clone() ?? group.context.obj({});
  const details = dictAt(usages, event)?.clone() ?? group.context.obj({});
  setEntry(details, `${event}State`, state ?? undefined);
  setEntry(usages, event, state ? details : undefined);
  setEntry(group, 'Usage', usages.keys().length ? usages : undefined);
}

function setListed(dict: PDFDict, key: string, group: PDFRef, isListed: boolean) {
  setList(dict, key, [...itemsAt(dict, key).filter(entry => entry !== group), ...(isListed ? [group] : [])]);
}

function setShown(configuration: PDFDict, groups: readonly PDFRef[], isShown: (group: PDFRef) => boolean) {
  const changing = new Set<unknown>(groups);
  for (const key of ['ON', 'OFF']) {
    const others = itemsAt(configuration, key).filter(entry => !changing.has(entry));
    setList(configuration, key, [...others, ...groups.filter(group => isShown(group) === (key === 'ON'))]);
  }
}

/** Readers heed a group's usage only where an application in /AS lists it. */
export function setApplied(configuration: PDFDict, usage: Usage, group: PDFRef, isApplied: boolean) {
  const Event = usageEvent(usage);
  const applications = dictsAt(configuration, 'AS');
  const ofEvent = applications.filter(application => nameAt(application, 'Event') === Event);
  for (const application of ofEvent) setListed(application, 'OCGs', group, false);
  if (isApplied) applications.push(configuration.context.obj({ Event, OCGs: [group], Category: [Event] }));
  setList(
    configuration,
    'AS',
    applications.filter(application => itemsAt(application, 'OCGs').length),
  );
}

/** In every configuration, the layers of the file that it did not come from are as that file opens. */
function join(properties: PDFDict, other: PDFDict) {
  const [ours, theirs] = [ensureDict(properties, 'D'), ensureDict(other, 'D')];
  const [ourGroups, theirGroups] = [groupsAt(properties, 'OCGs'), groupsAt(other, 'OCGs')];
  for (const configuration of dictsAt(other, 'Configs')) setShown(configuration, ourGroups, shownBy(ours));
  for (const configuration of [ours, ...dictsAt(properties, 'Configs')]) {
    setShown(configuration, theirGroups, shownBy(theirs));
  }

  const orderOf = (configuration: PDFDict, all: PDFRef[]) =>
    entryAt(configuration, 'Order') ? itemsAt(configuration, 'Order') : all;
  setEntry(ours, 'Order', [...orderOf(ours, ourGroups), ...orderOf(theirs, theirGroups)]);
  for (const key of ['Locked', 'RBGroups', 'AS']) setList(ours, key, [...itemsAt(ours, key), ...itemsAt(theirs, key)]);
  for (const key of ['OCGs', 'Configs'])
    setList(properties, key, [...itemsAt(properties, key), ...itemsAt(other, key)]);
}
