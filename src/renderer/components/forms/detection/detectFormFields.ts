import { detectOnPage } from '../../../../core/forms/detection/detectOnPage';
import { fieldNamer } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { t } from '../../../i18n';
import { readFormPage } from '../../../pdf/formDetection/readFormPage';
import { readPages } from '../../../pdf/ocr/readPages';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { documentState, sourceLookup } from '../../../state/document/document';
import { formWidgets } from '../../../state/forms/changedWidgets';
import { mayEditFields, putFields, takenNames } from '../../../state/forms/fieldEditing';
import { loadFormSettings } from '../../../state/forms/formSettings';
import { readForms } from '../../../state/forms/forms';
import { panelState } from '../../../state/frame/panels';
import { setNotice, setStatus } from '../../../state/frame/status';
import { ocrLanguage } from '../../../state/ocr/ocr';
import { selectPlaced } from '../../../state/selection';
import { chooseTool } from '../../../state/tools';
import { goTo, isInView } from '../../../state/viewer/viewer';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';

/** Makes fields of the lines and boxes of a paper form, in one step. */
export async function detectFormFields(app: AppWindow) {
  if (mayEditFields(app)) await app.run(t('reconnaissance des champs'), detect);
}

async function detect(app: ActionWindow) {
  const { signal } = app;
  let isReadingLabels = false;
  const step = app.track(() =>
    isReadingLabels ? t('Lecture des libellés (OCR)…') : t('Recherche des zones à remplir…'),
  );
  const { pages } = app.get(documentState);
  step(0, pages.length);
  await readForms(app);
  const source = app.get(sourceLookup);
  const { language } = app.get(ocrLanguage);
  let done = 0;
  function onOcr() {
    isReadingLabels = true;
    step(done, pages.length);
  }
  const { read, failed } = await readPages(
    pages.filter(({ sourceId }) => source(sourceId)),
    async page =>
      readFormPage(page, source(page.sourceId) as NonNullable<ReturnType<typeof source>>, { language, signal, onOcr }),
    {
      signal,
      onPage(count) {
        done = count;
        if (!signal.aborted) step(done, pages.length);
      },
    },
  );
  signal.throwIfAborted();
  const [failure] = failed.values();
  if (failure && !read.size) throw failure;

  const { detectTooltips: tooltips, detectLabelsAround: labelsAround, panelAfterDetect } = loadFormSettings();
  const names = fieldNamer(takenNames(app, 'text'));
  const widgetsOn = app.get(formWidgets);
  const found = new Map(
    pages.flatMap((page): [string, FormField[]][] => {
      const form = read.get(page.id);
      const existing = widgetsOn(page)?.map(({ rect }) => rect) ?? [];
      const fields = form ? detectOnPage(form, existing, names, { tooltips, labelsAround }) : [];
      return fields.length ? [[page.id, fields]] : [];
    }),
  );
  if (found.size && !putFields(app, found)) return;
  showFound(app, found);
  if (found.size && panelAfterDetect) app.set(panelState, { open: 'fields' });

  const total = [...found.values()].flat().length;
  const said = total
    ? t(
        '{total} champ(s) créé(s) sur {size} page(s) : vérifiez-les (double-clic pour les renommer), puis enregistrez.',
        { total, size: found.size },
      )
    : t(
        'Aucune zone à remplir trouvée (lignes ____ ou …… et cases ☐ du texte, traits, cases, ronds et cadres dessinés ou scannés).',
      );
  if (!failure) return setStatus(app, said);
  const unread = t('Page(s) non lue(s) : {pages} ({reason})', {
    pages: pages.flatMap(({ id }, index) => (failed.has(id) ? index + 1 : [])).join(', '),
    reason: describeLoadError(failure),
  });
  setNotice(app, `${said} ${unread}`);
}

/** Those of one page are selected: the user sees at once what was found, and can change it. */
function showFound(app: AppWindow, found: ReadonlyMap<string, readonly FormField[]>) {
  const { pages } = app.get(documentState);
  const places = pages.flatMap(({ id }, index) => (found.has(id) ? index : []));
  const index = places.find(place => isInView(app, place)) ?? places[0];
  const page = index === undefined ? undefined : pages[index];
  if (!page || index === undefined) return;
  chooseTool(app, 'fieldEdit');
  if (!isInView(app, index)) goTo(app, index);
  selectPlaced(app, 'fields', page.id, found.get(page.id)?.map(({ id }) => id) ?? []);
}
