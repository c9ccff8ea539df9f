import { answerAt, isSameAnswer } from '../../../../core/forms/formValue';
import { namesShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document';
import { loadFormSettings } from '../../../state/formSettings';
import { documentForm } from '../../../state/forms';
import { setNotice } from '../../../state/status';
import type { AppWindow } from '../../../window/appWindow';
import type { Feature } from '../../../window/feature';
import { watch } from '../../../window/slices';

/** Says once for each field that its value may be an old one: its author calculates it by more than we understand. */
function tellOfUnknownSums(app: AppWindow) {
  let last = app.get(documentState);
  const told = new Set<string>();
  return watch(
    app,
    documentState,
    state => state,
    state => {
      const before = last;
      last = state;
      if (state.edition !== before.edition) return told.clear();
      const [old, answers] = [before.extras.formValues, state.extras.formValues];
      if (answers === old || !loadFormSettings().autoCalculate) return;
      const { unknown, fields } = app.get(documentForm);
      const untold = unknown.filter(({ name }) => !told.has(name));
      if (!untold.length) return;
      const changed = Object.keys(answers).filter(name => !isSameAnswer(answerAt(old, name), answerAt(answers, name)));
      const doubtful = untold.filter(({ name, reads }) =>
        changed.some(other => other !== name && (!reads.length || reads.some(start => other.startsWith(start)))),
      );
      if (!doubtful.length) return;
      for (const { name } of doubtful) told.add(name);
      const names = namesShown(doubtful.flatMap(({ name }) => fields.get(name) ?? []));
      setNotice(
        app,
        t('À vérifier : {names}. Le formulaire calcule cela par un script, que l’éditeur n’exécute pas.', { names }),
      );
    },
  );
}

export const formCalculationFeature: Feature = { start: tellOfUnknownSums };
