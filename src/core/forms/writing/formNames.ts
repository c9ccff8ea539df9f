import { asDict, itemsAt, objectAt, setEntry, textAt } from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFDocument, type PDFRef } from '../../pdf/pdflib';
import { textString } from '../../pdf/textString';
import { fieldNodes, formOf, terminals } from '../file/fieldTree';
import { apartFromWidget } from '../file/joinFields';
import { groupsAbove } from '../file/standBeside';

export type FormNames = ReturnType<typeof formNames>;

/** The fields of a document by their full names, for those that get a place among them. */
export function formNames(doc: PDFDocument) {
  const { context } = doc;
  const form = formOf(doc) as PDFDict;
  const fields = new Map<string, PDFRef>();
  const groups = new Map<string, PDFRef>();
  const dictOf = (ref: PDFRef) => asDict(context.lookup(ref)) as PDFDict;

  const nodes = fieldNodes(context, itemsAt(form, 'Fields'));
  const ends = new Set(terminals(nodes));
  const names = new Map<PDFDict, string>();
  for (const node of nodes) {
    const name = [node.parent && names.get(node.parent.dict), textAt(node.dict, 'T')].filter(Boolean).join('.');
    names.set(node.dict, name);
    const known = ends.has(node) ? fields : groups;
    // Beside the groups there are widgets, which have the names of their fields.
    if (textAt(node.dict, 'T') && !known.has(name)) known.set(name, node.ref);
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
    const end = name.lastIndexOf('.');
    const above = groupAt(name.slice(0, Math.max(end, 0)));
    setEntry(dictOf(ref), 'T', textString(name.slice(end + 1)));
    setEntry(dictOf(ref), 'Parent', above);
    append(above ? dictOf(above) : form, above ? 'Kids' : 'Fields', ref);
  }

  return {
    find(name: string) {
      const ref = fields.get(name);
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
      fields.set(name, ref);
      put(ref, name);
    },
    /** The field of this name, apart from the widget that it may have been: others can be added to it. */
    holder(name: string): PDFRef {
      const ref = fields.get(name) as PDFRef;
      const field = apartFromWidget(context, ref);
      if (field === ref) return ref;
      const above = asDict(objectAt(dictOf(field), 'Parent'));
      const [list, key] = above ? [above, 'Kids'] : [form, 'Fields'];
      setEntry(
        list,
        key,
        itemsAt(list, key).map(item => (item === ref ? field : item)),
      );
      fields.set(name, field);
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
