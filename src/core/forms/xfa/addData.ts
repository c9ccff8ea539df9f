import { asText, itemsAt, setEntry } from '../../pdf/objects';
import { addElement, elementsIn, readXml, writeXml } from './editableXml';
import { readTemplate, type XfaTemplate } from './template';
import { packetsOf, withFormChanged } from './xfaFile';

/** Where a field stands, from the form's outermost part to the field itself. `index` counts those of one name. */
export type XfaFieldPath = readonly { name: string; index: number }[];

/**
 * The file with a place in its data for each of these fields. Forms that somebody has filled in by program often hold no
 * more than their answers, and the rendering engine silently drops what is typed elsewhere.
 */
export const addData = (bytes: Uint8Array, password: string, fields: readonly XfaFieldPath[]) =>
  withFormChanged(bytes, password, ({ doc, form, add }) => {
    const packets = packetsOf(doc, form);
    const data = withPlaces(packets.get('datasets') ?? '', readTemplate(packets.get('template') ?? ''), fields);
    const items = itemsAt(form.dict, 'XFA');
    const at = items.findIndex(item => asText(doc.context.lookup(item)) === 'datasets');
    if (data === undefined || at < 0) return false;
    setEntry(form.dict, 'XFA', items.with(at + 1, add(data)));
    return true;
  });

function withPlaces(datasets: string, template: XfaTemplate, fields: readonly XfaFieldPath[]): string | undefined {
  const all = readXml(datasets);
  const data = elementsIn(all, 'datasets').flatMap(element => elementsIn(element, 'data'))[0];
  const form = data && elementsIn(data)[0];
  if (!form) return undefined;
  for (const place of fields) {
    const path = place.map(({ name }) => name);
    let group = form;
    for (const [depth, { name, index }] of place.entries()) {
      // The form's own element has any name.
      if (depth === 0 || depth === place.length - 1 || !template.groupsData(path.slice(0, depth + 1))) continue;
      group = elementsIn(group, name)[index] ?? addElement(group, name);
    }
    addElement(group, path.at(-1) ?? '');
  }
  return writeXml(all);
}
