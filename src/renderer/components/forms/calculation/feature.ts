/*
 * Watches the document's answers and tells the user about calculated fields that may need
 * attention. Each change of the answers is compared with the state seen before it: fields
 * calculated by a script that may now be out of date are named at once, while new sums go on to
 * `hiddenTotals`, loaded on first need, to see whether they are out of sight. `told` and `notice`
 * are shared by both paths and start afresh with another edition of the document. Nothing is said
 * while automatic calculation is off.
 */
import type { UnknownCalculation } from '../../../../core/forms/calculation/fieldCalculation';
import type { DocumentForm } from '../../../../core/forms/documentForm';
import { answerAt, type FormValues, isSameAnswer } from '../../../../core/forms/formValue';
import { namesShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { loadFormSettings } from '../../../state/forms/formSettings';
import { documentForm } from '../../../state/forms/forms';
import { setNotice } from '../../../state/frame/status';
import { pageDialogs } from '../../../state/pages/pageDialogs';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileOpen } from '../../kit/dialogs/whileOpen';

/** The next answer takes a sentence away: who types on needs time to see it. */
const TIME_TO_SEE = 10_000;

/** The fields whose value may have become an old one by what was answered since. */
function outdated(unknown: readonly UnknownCalculation[], before: FormValues, now: FormValues) {
  // `reads` holds beginnings of names: with `reads` of ['a.'], a change of 'a.b' counts and one of
  // 'c' does not. An empty `reads` makes a change of whichever other field count. A field's own
  // change does not make it outdated.
  const changed = Object.keys(now).filter(name => !isSameAnswer(answerAt(before, name), answerAt(now, name)));
  return unknown.filter(({ name, reads }) =>
    changed.some(other => other !== name && (!reads.length || reads.some(start => other.startsWith(start)))),
  );
}

/** The sums that have become another number. The first answer makes all empty ones 0. */
const newSums = (form: DocumentForm, before: FormValues, now: FormValues) =>
  form.calculated.flatMap(({ name }) => {
    // `Number` gives 0 for '' and NaN for text, so both drop out along with 0 itself. A sum going
    // from '0' to '12' is named, one going from '12' to '0' is not.
    const sum = answerAt(now, name);
    return Number(sum) && !isSameAnswer(answerAt(before, name), sum) ? name : [];
  });

/**
 * Names, once in each document, the fields that their form calculates by more than we understand, and the totals that it
 * keeps out of sight.
 */
function tellOfSums(app: AppWindow) {
  const told = new Set<string>();
  let last = app.get(documentState);
  let notice = { text: '', end: 0 };

  // Sentences pile up while the time runs: one told at second 0 lasts to 10, a second one at 4
  // shows both and lasts to 14.
  function tell(text: string) {
    const before = Date.now() < notice.end ? `${notice.text} ` : '';
    notice = { text: before + text, end: Date.now() + TIME_TO_SEE };
    setNotice(app, notice.text);
  }

  async function tellOfHidden(sums: readonly string[]) {
    const { edition } = last;
    // Marked before the wait, so that an answer given while the module loads does not ask for the
    // same sums again. Sums that turn out to be visible stay marked too.
    for (const name of sums) told.add(name);
    const { hiddenTotals } = await import('./hiddenTotals');
    // Another edition may have come during the wait, and the names would then belong to the former
    // one.
    if (last.edition !== edition) return;
    const { fields } = app.get(documentForm);
    const names = namesShown(hiddenTotals(app, sums).flatMap(name => fields.get(name) ?? []));
    if (names)
      tell(
        t(
          'Résultat masqué : {names}. Seul un script du formulaire l’afficherait. Formulaires › Modifier les champs permet de le rendre visible.',
          { names },
        ),
      );
  }

  return watch(
    app,
    documentState,
    state => state,
    state => {
      const before = last;
      // Set before all else, since `tellOfHidden` takes its edition from `last`.
      last = state;
      if (state.edition !== before.edition) {
        told.clear();
        notice = { text: '', end: 0 };
      } else if (state.extras.formValues !== before.extras.formValues && loadFormSettings().autoCalculate) {
        const form = app.get(documentForm);
        const { unknown, fields } = form;
        const untold = unknown.filter(({ name }) => !told.has(name));
        const found = untold.length ? outdated(untold, before.extras.formValues, state.extras.formValues) : [];
        // Shown again on each change of the answers while its time runs, even if there is nothing
        // new to tell.
        if (Date.now() < notice.end) setNotice(app, notice.text);
        if (found.length) {
          const names = namesShown(found.flatMap(({ name }) => fields.get(name) ?? []));
          tell(
            t('À vérifier : {names}. Le formulaire calcule cela par un script, que l’éditeur n’exécute pas.', {
              names,
            }),
          );
          for (const { name } of found) told.add(name);
        }
        // Filtered after the loop above, so a field just named as unverified is not looked at as a
        // hidden total as well.
        const sums = newSums(form, before.extras.formValues, state.extras.formValues).filter(name => !told.has(name));
        if (sums.length) void tellOfHidden(sums);
      }
    },
  );
}

export const formCalculationFeature: Feature = {
  commands: { calculationOrder: app => app.set(pageDialogs, { open: 'calculationOrder' }) },
  dialogs: {
    calculationOrder: whileOpen(
      lateDialog(() => import('./CalculationOrderDialog')),
      'calculationOrder',
    ),
  },
  start: tellOfSums,
};
