import { joinBytes } from '../../../shared/joinBytes';
import type { BinaryId } from '../../document/binaries';
import { annotations } from '../../pdf/annotations';
import { deleteEntries, objectId, setEntry, setList } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { restOfPage } from '../../pdf/pageAlone';
import { HEADER, ONLY_HEADER } from '../../pdf/writeNumbered';
import { embedPicture } from '../../pictures/embedPicture';
import type { FormField } from '../fields/formField';
import { fieldOf, formFields } from '../file/formFields';
import type { FormValues } from '../formValue';
import { addNewFields } from '../writing/addNewFields';
import { applyFormValues } from './applyFormValues';
import { giveAnswersLooks } from './giveAnswersLooks';

const PRINTED = 4;

/** What the user has made, or made of the widgets, and the images of buttons. */
export interface MadeFields {
  records: readonly FormField[];
  icons: ReadonlyMap<BinaryId, Uint8Array>;
}

/**
 * From what `fieldsAlone` gives: a file that shows the widgets with these answers, as a save will write them, and nothing
 * else. Those that the file hides are seen too, and those that could not be filled in are left out. `places` are the new
 * widgets by the ids of their records.
 */
export async function answersAlone(
  file: Uint8Array,
  widgets: readonly string[],
  values: FormValues,
  { records, icons }: MadeFields = { records: [], icons: new Map() },
): Promise<{ file: Uint8Array<ArrayBuffer>; places: ReadonlyMap<string, string> }> {
  const doc = await openPdf(file);
  const [page] = doc.getPages();
  if (!page) throw new Error('the fields have lost their page');
  const there = new Map(annotations(page).map(({ ref, dict }) => [ref && objectId(ref), { ref, dict }]));
  const taken = records.flatMap(({ id, origin }) => {
    const { ref, dict } = there.get(origin) ?? {};
    return ref && dict ? [[id, { widget: dict, widgetRef: ref, field: fieldOf(dict) }] as const] : [];
  });
  const pictureOf = async (id: BinaryId) => {
    const bytes = icons.get(id);
    return bytes && embedPicture(doc.context, bytes).catch(() => undefined);
  };
  const made = await addNewFields(page, records, { taken: new Map(taken), pictureOf });

  const failed = new Set(await applyFormValues(doc, values));
  await giveAnswersLooks(doc, () => true);
  await doc.flush();

  const shown = new Set([...widgets, ...Array.from(made.values(), objectId)]);
  const written = formFields(doc).flatMap(({ name, widgets }) => (failed.has(name) ? [] : widgets));
  const kept = written.filter(({ ref }) => shown.has(objectId(ref)));
  for (const { dict } of kept) setEntry(dict, 'F', PRINTED);
  setList(
    page.node,
    'Annots',
    kept.map(({ ref }) => ref),
  );
  deleteEntries(doc.catalog, 'AcroForm');
  return {
    file: joinBytes([HEADER, await restOfPage(doc, ONLY_HEADER)]),
    places: new Map(Array.from(made, ([id, ref]) => [id, objectId(ref)])),
  };
}
