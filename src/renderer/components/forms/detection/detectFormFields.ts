/*
 * Finds the places to fill in on the document's pages and adds form fields there. The command
 * first checks that fields may be edited, then runs the work as one action: the pages are read,
 * fields are worked out page by page in document order, and a single call puts them all in. After
 * that one page with new fields is shown with them selected, and a status or notice gives the
 * totals. A page that fails to be read does not stop the others.
 */
import type { PageRef } from '../../../../core/document/pageRef';
import { detectOnPage } from '../../../../core/forms/detection/detectOnPage';
import { fieldNamer } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { t } from '../../../i18n';
import { readFormPage } from '../../../pdf/formDetection/readFormPage';
import { readPagesSideBySide } from '../../../pdf/ocr/readPagesSideBySide';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { documentState, sourceLookup } from '../../../state/document/document';
import { mayEditFields, putFields, takenNames } from '../../../state/forms/fieldEditing';
import { loadFormSettings } from '../../../state/forms/formSettings';
import { readForms } from '../../../state/forms/forms';
import { formWidgets } from '../../../state/forms/formWidgets';
import { panelState } from '../../../state/frame/panels';
import { setNotice, setStatus } from '../../../state/frame/status';
import { ocrLanguage } from '../../../state/ocr/ocr';
import { selectPlaced } from '../../../state/selection';
import { chooseTool } from '../../../state/tools';
import { goTo, isInView } from '../../../state/viewer/viewer';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';

type Found = ReadonlyMap<string, readonly FormField[]>;

/** Makes fields of the lines, boxes and tables of a paper form, in one step. */
export async function detectFormFields(app: AppWindow) {
  if (mayEditFields(app)) await app.run(t('reconnaissance des champs'), detect);
}

async function detect(app: ActionWindow) {
  const { pages } = app.get(documentState);
  const { read, failed } = await readAll(app, pages);
  // An abort during the reading ends the work here, before any field is put into the document.
  app.signal.throwIfAborted();
  const [failure] = failed.values();
  // A failure is thrown only if nothing was read. With 3 of 4 pages read, the work goes on and the
  // fourth is named in the notice.
  if (failure && !read.size) throw failure;

  const { detectTooltips: tooltips, detectLabelsAround: labelsAround, panelAfterDetect } = loadFormSettings();
  // One namer serves all pages and starts from the names already taken, since names have to differ
  // across the whole document.
  const names = fieldNamer(takenNames(app, 'text'));
  const widgetsOn = app.get(formWidgets);
  const found: Found = new Map(
    pages.flatMap(page => {
      const form = read.get(page.id);
      const existing = widgetsOn(page)?.map(({ rect }) => rect) ?? [];
      const fields = form ? detectOnPage(form, existing, names, { tooltips, labelsAround }) : [];
      // Pages without new fields are left out, so found.size counts pages that got some, and 0
      // means nothing was found.
      return fields.length ? [[page.id, fields] as const] : [];
    }),
  );
  if (found.size) {
    if (!putFields(app, found)) return;
    showFound(app, found);
    if (panelAfterDetect) app.set(panelState, { open: 'fields' });
  }

  const said = describe(found);
  if (!failure) return setStatus(app, said);
  // Page numbers start at 1: failures at indexes 0 and 3 give "1, 4". The reason is that of the
  // first failure only.
  const unread = t('Page(s) non lue(s) : {pages} ({reason})', {
    pages: pages.flatMap(({ id }, index) => (failed.has(id) ? index + 1 : [])).join(', '),
    reason: describeLoadError(failure),
  });
  setNotice(app, `${said} ${unread}`);
}

async function readAll(app: ActionWindow, pages: readonly PageRef[]) {
  const { signal } = app;
  let [done, readsLabels] = [0, false];
  const step = app.track(() => (readsLabels ? t('Lecture des libellés (OCR)…') : t('Recherche des zones à remplir…')));
  const tell = () => signal.aborted || step(done, pages.length);
  tell();
  // Has to come before detect asks for taken names and existing widgets, which depend on the forms
  // being read.
  await readForms(app);

  const source = app.get(sourceLookup);
  const { language } = app.get(ocrLanguage);
  function onOcr() {
    // Never set back, so the message stays on the labels once one page has needed OCR.
    readsLabels = true;
    tell();
  }
  return readPagesSideBySide(
    pages,
    async page => {
      const file = source(page.sourceId);
      return file && readFormPage(page, file, { language, signal, onOcr });
    },
    {
      signal,
      onPage(count) {
        done = count;
        tell();
      },
    },
  );
}

/** The new fields of one page are selected: the user sees at once what was found, and can change it. */
function showFound(app: AppWindow, found: Found) {
  const { pages } = app.get(documentState);
  const places = pages.flatMap(({ id }, index) => (found.has(id) ? index : []));
  // A page in view wins over an earlier one: with fields on indexes 2 and 5 and only 5 in view, 5
  // is taken and the view does not move.
  const index = places.find(place => isInView(app, place)) ?? places[0] ?? 0;
  const pageId = pages[index]?.id ?? '';
  chooseTool(app, 'fieldEdit');
  if (!isInView(app, index)) goTo(app, index);
  selectPlaced(app, 'fields', pageId, found.get(pageId)?.map(({ id }) => id) ?? []);
}

function describe(found: Found) {
  if (found.size === 0)
    return t(
      'Aucune zone à remplir trouvée (lignes ____ ou …… et cases ☐ du texte, traits, cases, ronds et cadres dessinés ou scannés).',
    );
  const total = [...found.values()].flat().length;
  return t(
    '{total} champ(s) créé(s) sur {size} page(s) : vérifiez-les (double-clic pour les renommer), puis enregistrez.',
    { total, size: found.size },
  );
}
