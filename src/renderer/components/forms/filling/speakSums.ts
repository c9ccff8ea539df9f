import { shownAnswer } from '../../../../core/forms/formats/shownAnswer';
import { answerAt } from '../../../../core/forms/formValue';
import { nameShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { documentForm, formAnswers } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';
import { watch } from '../../../window/slices';

/** How many sums are spoken, the last ones: they are the totals of the others. */
const MOST_SPOKEN = 3;

/** Who hears a form learns which sums an answer has changed, all in one sentence and without losing the place. */
export function speakSums(app: AppWindow, signal: AbortSignal) {
  const region = document.createElement('p');
  region.className = 'spoken-sums';
  region.setAttribute('role', 'status');
  document.body.append(region);

  let last = { form: app.get(documentForm), answers: app.get(formAnswers) };
  const stop = watch(
    app,
    formAnswers,
    answers => answers,
    answers => {
      const form = app.get(documentForm);
      const changed = form.calculated.flatMap(({ name }) => {
        const field = form.fields.get(name);
        const [before, now] = [last.answers, answers].map(all => String(answerAt(all, name) ?? ''));
        // The first answer makes all empty sums 0.
        const isSame = before === now || Number(before) === Number(now);
        if (!field || now === undefined || last.form !== form || isSame) return [];
        return `${nameShown(field)} : ${shownAnswer(now, field.inputFormat).text}`;
      });
      last = { form, answers };
      if (!changed.length) return;
      const spoken = changed.slice(-MOST_SPOKEN).join(' ; ');
      const n = changed.length - MOST_SPOKEN;
      region.textContent = n > 0 ? t('{spoken} ; {n} {n|autre calcul|autres calculs} à jour', { spoken, n }) : spoken;
    },
  );
  signal.addEventListener('abort', () => {
    stop();
    region.remove();
  });
}
