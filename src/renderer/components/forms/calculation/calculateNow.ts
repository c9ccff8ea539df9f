import { namesShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { outdatedSums } from '../../../state/forms/formAnswers';
import { documentForm } from '../../../state/forms/forms';
import { formUi } from '../../../state/forms/formUi';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';

/** Also where sums don't follow each answer. */
export function calculateNow(app: AppWindow) {
  const { locked } = app.get(formUi);
  if (locked) return setStatus(app, locked);
  const form = app.get(documentForm);
  const sums = outdatedSums(app.get(documentState).extras, form);
  const n = Object.keys(sums).length;
  if (n) app.doc.updateExtras(extras => ({ ...extras, formValues: { ...extras.formValues, ...sums } }));

  const names = namesShown(form.unknown.flatMap(({ name }) => form.fields.get(name) ?? []));
  const told = form.calculated.length ? [t('{n} champ(s) calculé(s) mis à jour.', { n })] : [];
  if (names)
    told.push(
      t('À vérifier : {names}. Le formulaire calcule cela par un script, que l’éditeur n’exécute pas.', { names }),
    );
  setStatus(app, told.join(' ') || t('Aucun champ calculé dans ce document.'));
}
