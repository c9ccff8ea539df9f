/*
 * Finds and writes the submit button of the last page. presentChoice turns an existing button into
 * the starting values of the dialog; putSendButton changes that button or makes a new one, then
 * goes to the page and tells what was done. Both look it up through presentButton, so they agree
 * on which button counts.
 */
import { suggestName } from '../../../../core/forms/fields/fieldNames';
import type { FormField } from '../../../../core/forms/fields/formField';
import { newField } from '../../../../core/forms/fields/newField';
import { sendButtonPlace } from '../../../../core/forms/fields/sendButtonPlace';
import { isUnseen } from '../../../../core/forms/formWidget';
import { keptView } from '../../../../core/geometry/crop';
import { totalRotation } from '../../../../core/geometry/pageSize';
import { t } from '../../../i18n';
import { sizeIn } from '../../../pdf/opening/source';
import { documentState, sourceLookup } from '../../../state/document/document';
import { putFields } from '../../../state/forms/fieldEditing';
import { documentForm, readForms } from '../../../state/forms/forms';
import { formWidgets } from '../../../state/forms/formWidgets';
import { setNotice } from '../../../state/frame/status';
import { goTo } from '../../../state/viewer/viewer';
import type { AppWindow } from '../../../window/appWindow';
import type { DistributeChoice } from './DistributeDialog';

/** The button with which the last page is sent back, if it was made here. */
const presentButton = (app: AppWindow): FormField | undefined =>
  app
    .get(documentState)
    .pages.at(-1)
    ?.fields.find(({ kind, action, deleted }) => kind === 'button' && action?.kind === 'submit' && !deleted);

export function presentChoice(app: AppWindow): DistributeChoice | undefined {
  // Without a button, action is undefined and so is the result, which makes the dialog offer to
  // add one.
  const { action, label = '' } = presentButton(app) ?? {};
  return action?.kind === 'submit' ? { url: action.url, format: action.format, label } : undefined;
}

/** On the last page, where one ends. A button that is there already keeps its place and its look. */
export async function putSendButton(app: AppWindow, { url, format, label }: DistributeChoice) {
  // The name and the place of the button depend on the fields that are there.
  await readForms(app);
  const { pages } = app.get(documentState);
  const page = pages.at(-1);
  // A document without pages, or a page whose size is not known, ends the work without a notice.
  const size = page && sizeIn(app.get(sourceLookup)(page.sourceId), page);
  if (!size) return;

  // Looked up after the wait for the forms, not taken from the dialog, so it is the button as it
  // stands now.
  const present = presentButton(app);
  const rotation = totalRotation(size, page.rotation);
  // Widgets that are not seen are left out, so they do not count when a place is chosen.
  const others = (app.get(formWidgets)(page) ?? []).filter(widget => !isUnseen(widget));
  // What follows the spread overrides it: an existing button keeps its id, name and rect, but gets
  // the new label, tooltip and action. A name and a place are worked out only for a new one.
  const button: FormField = {
    ...(present ??
      newField({
        kind: 'button',
        name: suggestName('button', app.get(documentForm).fields.keys()),
        rect: sendButtonPlace(
          keptView(size.view, page.crop),
          rotation,
          others.map(({ rect }) => rect),
        ),
        rotation,
      })),
    label,
    // Screen readers would name it "Bouton 1".
    tooltip: label,
    action: { kind: 'submit', url, format, fields: [], includeEmpty: true },
  };
  if (!putFields(app, new Map([[page.id, [button]]]))) return;
  // Pages are counted from 0 here: the last of 5 is 4.
  goTo(app, pages.length - 1);
  const done = present
    ? t('Bouton « {label} » modifié. Enregistrez le formulaire avant de le diffuser.', { label })
    : t('Bouton « {label} » ajouté en bas de la dernière page. Enregistrez le formulaire avant de le diffuser.', {
        label,
      });
  setNotice(app, `${done} ${t('« Envoyer par e-mail » le joint ensuite à un message.')}`);
}
