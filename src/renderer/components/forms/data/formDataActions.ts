/*
 * Carries out the export and the import of the open document's form data. Exporting takes two
 * steps: `chooseExport` counts the fields and opens the dialog through the `formDataUi` slice,
 * then `exportForm` gathers the answers anew and writes them. `presentFields` serves both, so the
 * counts and the file follow the same rule about marked fields. `importForm` goes the other way
 * and puts the answers of a file into the document's state in one update.
 */
import { collectFormFields, withBoxValues } from '../../../../core/forms/data/collectFormFields';
import { exportFormData } from '../../../../core/forms/data/exportFormData';
import { fitAnswers } from '../../../../core/forms/data/fitAnswers';
import { FORM_DATA_FILTERS, type FormDataFormat } from '../../../../core/forms/data/formDataFormats';
import { importFormData } from '../../../../core/forms/data/importFormData';
import { namesShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { baseName, documentState, documentTitle } from '../../../state/document/document';
import { cutAnswers } from '../../../state/forms/cutAnswers';
import { formDataUi } from '../../../state/forms/formData';
import { documentForm, formAnswers, readForms } from '../../../state/forms/forms';
import { formUi } from '../../../state/forms/formUi';
import { redactedFields, withoutFields } from '../../../state/forms/redactedFields';
import { setNotice, setStatus } from '../../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { pick } from '../../../window/pick';
import { agreesToUnlock } from '../../files/saving/saveCopy';
import { saveMade } from '../../files/saving/writeMade';

/** Programs know a ticked box by its own value, people by "Oui". */
const FOR_PROGRAMS: readonly FormDataFormat[] = ['xfdf', 'fdf', 'xml'];

/**
 * A function rather than a constant, so that the names are translated at the time of use.
 */
const filters = () => FORM_DATA_FILTERS.map(({ name, extensions }) => ({ name: t(name), extensions: [...extensions] }));

/** Once all marks for redaction are known, too: they come with the comments. */
async function presentFields(app: ActionWindow) {
  // Both must be done before the state is read below, or marks that the file brings along could be
  // missed and their answers written.
  await Promise.all([readForms(app), allCommentsRead(app)]);
  const { values, kinds } = collectFormFields(app.get(documentForm), app.get(documentState).extras.formValues);
  return { values, kinds, leaving: withoutFields(values, app.get(redactedFields)) };
}

export const chooseExport = (app: AppWindow) =>
  app.run(t('export des données'), async app => {
    // `values` still has the marked fields, `leaving` does not, so the difference is their number:
    // 2 fields and 1 marked give 2 − 1 = 1 leaving and 1 redacted.
    const { values, leaving } = await presentFields(app);
    const fieldCount = Object.keys(values).length;
    const redactedCount = fieldCount - Object.keys(leaving).length;
    if (fieldCount) app.set(formDataUi, { exported: { fieldCount, redactedCount } });
    else setNotice(app, t('Ce document ne contient aucun champ à exporter.'));
  });

/** What is marked for redaction never leaves. */
export const exportForm = (app: AppWindow, format: FormDataFormat) =>
  app.run(t('export des données'), async app => {
    // Asked before anything is gathered; a refusal ends the export without a message.
    if (!(await agreesToUnlock(app))) return;
    // Read again rather than taken over from the dialog's step, which kept nothing but the counts.
    const { leaving, kinds } = await presentFields(app);
    // For xfdf, fdf and xml a ticked box with the value 'Vu' is written as that; the other formats
    // get the answer as it stands.
    const written = FOR_PROGRAMS.includes(format) ? withBoxValues(leaving, app.get(documentForm).fields) : leaving;
    const bytes = exportFormData(written, format, app.get(documentTitle), kinds);
    // Finds the filter by its first extension. A format that heads none of them gets a simple
    // filter made from its own name.
    const filter = filters().find(({ extensions }) => extensions[0] === format) ?? {
      name: format,
      extensions: [format],
    };
    const saved = await saveMade(app, bytes, `${app.get(baseName)}.${format}`, filter);
    setStatus(app, saved === null ? '' : t('Données enregistrées : {saved}', { saved }));
  });

export async function importForm(app: AppWindow) {
  // Joins the extensions of all formats and comes first, so the user need not know the format of
  // his file.
  const any = { name: t('Données de formulaire'), extensions: filters().flatMap(({ extensions }) => extensions) };
  const [file] = await pick(app).files(t('Données de formulaire'), [any, ...filters()], false);
  await app.run(t('import des données'), async app => {
    // Nothing was picked, so the document stays as it is.
    if (!file) return;
    await readForms(app);
    const { fields } = app.get(documentForm);
    // `skipped` is the number of further rows in a table, whose answers are not used.
    const { values, skipped } = await importFormData(file.bytes, file.name);
    // Sums are mostly read-only, and belong to the answers that they were made of.
    const { calculated } = app.get(formUi);
    // The last argument says which fields may be filled: those that are not read-only, and
    // read-only ones that are calculated. A locked field without a calculation ends up in
    // `refused`.
    const { answers, unknown, refused } = fitAnswers(
      fields,
      values,
      app.get(formAnswers),
      ({ name, readOnly }) => !readOnly || calculated.has(name),
    );
    // The imported answers come last and win; fields that the file does not name keep theirs. One
    // update means one step to undo.
    app.doc.updateExtras(extras => ({ ...extras, formValues: { ...extras.formValues, ...answers } }));

    const { length } = Object.keys(answers);
    const ignored = unknown.length > 0 && t(', {unknown} inconnu(s) ignoré(s)', { unknown: unknown.length });
    const names = namesShown(refused.flatMap(name => fields.get(name) ?? []));
    const kept = refused.length > 0 && t(', {n} non {n|modifié|modifiés} : {names}', { n: refused.length, names });
    const done = t('{length} champ(s) rempli(s){x}.', { length, x: [ignored, kept].filter(Boolean).join('') });
    const cut = cutAnswers(app, answers);
    // `skipped` leaves out the row that was taken, hence the 1 added: 1 skipped means a table of 2
    // forms. With 0 there is no sentence.
    const others =
      skipped &&
      t('Ce tableau a les réponses de {n} formulaires : seules celles de sa première ligne ont été prises.', {
        n: skipped + 1,
      });
    // Unknown fields alone do not make it a notice; their number is part of `done` either way.
    if (refused.length || cut || others) setNotice(app, [done, others, cut].filter(Boolean).join(' '));
    else setStatus(app, done);
  });
}
