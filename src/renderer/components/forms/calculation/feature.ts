import type { UnknownCalculation } from '../../../../core/forms/calculation/fieldCalculation';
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
  const changed = Object.keys(now).filter(name => !isSameAnswer(answerAt(before, name), answerAt(now, name)));
  return unknown.filter(({ name, reads }) =>
    changed.some(other => other !== name && (!reads.length || reads.some(start => other.startsWith(start)))),
  );
}

/** Names, once in each document, the fields that their form calculates by more than we understand. */
function tellOfUnknownSums(app: AppWindow) {
  const told = new Set<string>();
  let last = app.get(documentState);
  let notice = { text: '', end: 0 };

  return watch(
    app,
    documentState,
    state => state,
    state => {
      const before = last;
      last = state;
      if (state.edition !== before.edition) {
        told.clear();
        notice = { text: '', end: 0 };
      } else if (state.extras.formValues !== before.extras.formValues && loadFormSettings().autoCalculate) {
        const { unknown, fields } = app.get(documentForm);
        const untold = unknown.filter(({ name }) => !told.has(name));
        const found = untold.length ? outdated(untold, before.extras.formValues, state.extras.formValues) : [];
        if (found.length) {
          const names = namesShown(found.flatMap(({ name }) => fields.get(name) ?? []));
          notice = {
            text: t('À vérifier : {names}. Le formulaire calcule cela par un script, que l’éditeur n’exécute pas.', {
              names,
            }),
            end: Date.now() + TIME_TO_SEE,
          };
          for (const { name } of found) told.add(name);
        }
        if (Date.now() < notice.end) setNotice(app, notice.text);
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
  start: tellOfUnknownSums,
};
