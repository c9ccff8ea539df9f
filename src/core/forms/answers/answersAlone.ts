import { joinBytes } from '../../../shared/joinBytes';
import { deleteEntries, objectId, setEntry, setList } from '../../pdf/objects';
import { openPdf } from '../../pdf/openPdf';
import { restOfPage } from '../../pdf/pageAlone';
import { HEADER, ONLY_HEADER } from '../../pdf/writeNumbered';
import { formFields } from '../file/formFields';
import type { FormValues } from '../formValue';
import { applyFormValues } from './applyFormValues';
import { giveAnswersLooks } from './giveAnswersLooks';

const PRINTED = 4;

/**
 * From what `fieldsAlone` gives: a file that shows the widgets with these answers, as a save will write them, and nothing
 * else. Those that the file hides are seen too, and those that could not be filled in are left out.
 */
export async function answersAlone(file: Uint8Array, widgets: readonly string[], values: FormValues) {
  const doc = await openPdf(file);
  const [page] = doc.getPages();
  if (!page) throw new Error('the fields have lost their page');
  const failed = new Set(await applyFormValues(doc, values));
  await giveAnswersLooks(doc, () => true);
  await doc.flush();

  const written = formFields(doc).flatMap(({ name, widgets }) => (failed.has(name) ? [] : widgets));
  const kept = written.filter(({ ref }) => widgets.includes(objectId(ref)));
  for (const { dict } of kept) setEntry(dict, 'F', PRINTED);
  setList(
    page.node,
    'Annots',
    kept.map(({ ref }) => ref),
  );
  deleteEntries(doc.catalog, 'AcroForm');
  return joinBytes([HEADER, await restOfPage(doc, ONLY_HEADER)]);
}
