import { asDict, dictAt, itemsAt, objectAt, setEntry, setList, textAt } from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFRef } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { groupsAbove } from '../fields/fieldNames';
import { fieldNodes, formOf, fullName, terminals } from '../file/fieldTree';
import { apartFromWidget } from '../file/joinFields';

export type FormNames = ReturnType<typeof formNames>;

const splitName = (name: string) => {
  const end = name.lastIndexOf('.');
  return { above: name.slice(0, Math.max(end, 0)), last: name.slice(end + 1) };
};

/** The fields of a document by their full names, for those that get another place among them, or their first one. */
export function formNames(doc: PDFDocument) {
  const { context } = doc;
  const form = formOf(doc) as PDFDict;
  /** Some files have several fields of one name. */
  const fields = new Map<string, PDFRef[]>();
  const groups = new Map<string, PDFRef>();
  const dictOf = (ref: PDFRef) => asDict(context.lookup(ref)) as PDFDict;

  const nodes = fieldNodes(context, itemsAt(form, 'Fields'));
  const ends = new Set(terminals(nodes));
  const names = new Map<PDFDict, string>();
  for (const node of nodes) {
    const { dict, parent, ref } = node;
    const ownName = textAt(dict, 'T');
    // Some widgets repeat the name of their field, and don't say that they belong to it.
    const isBelow = parent && dictAt(dict, 'Parent') === parent.dict;
    const name = isBelow ? [names.get(parent.dict), ownName].filter(Boolean).join('.') : fullName(dict);
    names.set(dict, name);
    if (ends.has(node)) know(name, ref);
    // Beside the groups there are widgets, which have the names of their fields.
    else if (ownName && !groups.has(name)) groups.set(name, ref);
  }

  function know(name: string, ref: PDFRef) {
    const known = fields.get(name);
    if (known) known.push(ref);
    else fields.set(name, [ref]);
  }

  const isFree = (name: string) =>
    !fields.has(name) && !groups.has(name) && !groupsAbove(name).some(above => fields.has(above));

  function groupAt(name: string): PDFRef | undefined {
    if (!name || groups.has(name)) return groups.get(name);
    const group = context.register(context.obj({}));
    groups.set(name, group);
    put(group, name);
    return group;
  }

  function put(ref: PDFRef, name: string) {
    const { above, last } = splitName(name);
    const group = groupAt(above);
    setEntry(dictOf(ref), 'T', textString(last));
    setEntry(dictOf(ref), 'Parent', group);
    append(group ? dictOf(group) : form, group ? 'Kids' : 'Fields', ref);
  }

  /** The list of the tree that holds a field. */
  const listOf = (field: PDFDict): [PDFDict, string] => {
    const above = asDict(objectAt(field, 'Parent'));
    return above ? [above, 'Kids'] : [form, 'Fields'];
  };

  /** Takes it out of the tree, and groups with it that held nothing else. */
  function takeOut(ref: PDFRef, name: string) {
    const [list, key] = listOf(dictOf(ref));
    const left = itemsAt(list, key).filter(item => item !== ref);
    const { above } = splitName(name);
    const group = groups.get(above);
    if (left.length || !group || list !== dictOf(group)) return setEntry(list, key, left);
    takeOut(group, above);
    groups.delete(above);
    context.delete(group);
  }

  return {
    fieldsNamed: (name: string): readonly PDFRef[] => fields.get(name) ?? [],
    find(name: string) {
      const [ref] = fields.get(name) ?? [];
      return ref && dictOf(ref);
    },
    /** The name itself, or the first after it that is free. */
    freeName(wanted: string) {
      // A field holds no others.
      const name = groupsAbove(wanted).some(above => fields.has(above)) ? wanted.replaceAll('.', '_') : wanted;
      let free = name;
      for (let number = 2; !isFree(free); number++) free = `${name}_${number}`;
      return free;
    },
    /** Puts a field into the tree, where its name says. */
    add(ref: PDFRef, name: string) {
      know(name, ref);
      put(ref, name);
    },
    /** These fields don't have the name any more, but stay where they are until they are moved, or taken out. */
    release(name: string, refs: readonly PDFRef[]) {
      const left = (fields.get(name) ?? []).filter(ref => !refs.includes(ref));
      if (left.length) fields.set(name, left);
      else fields.delete(name);
    },
    move(ref: PDFRef, before: string, name: string) {
      know(name, ref);
      const [from, to] = [splitName(before), splitName(name)];
      if (from.above === to.above) return setEntry(dictOf(ref), 'T', textString(to.last));
      takeOut(ref, before);
      put(ref, name);
    },
    takeOut,
    /** The field of this name, apart from the widget that it may have been: others can be added to it. */
    holder(name: string): PDFRef {
      const known = fields.get(name) as PDFRef[];
      const [ref] = known as [PDFRef];
      const field = apartFromWidget(context, ref);
      if (field === ref) return ref;
      for (const [list, key] of [listOf(dictOf(field)), [form, 'CO'] as const]) {
        const items = itemsAt(list, key).map(item => (item === ref ? field : item));
        setList(list, key, items);
      }
      known[0] = field;
      return field;
    },
  };
}

/** To write a list of thousands anew for each of them would take minutes. */
export function append(holder: PDFDict, key: string, ref: PDFRef) {
  const list = objectAt(holder, key);
  if (list instanceof PDFArray) list.push(ref);
  else setEntry(holder, key, [...itemsAt(holder, key), ref]);
}
