import type { KeepChanges } from '../../../bridge/tabs';
import { isSavingLong, saveNotice, savingUi } from '../../state/files/saving';
import { xfaForm } from '../../state/forms/xfaForm';
import { advancedEditor } from '../../state/frame/frame';
import { busy } from '../../state/frame/status';
import { redactionTraces, showsTraces } from '../../state/redaction/redactionTraces';
import { signingUi } from '../../state/signing/signing';
import { textEditing } from '../../state/typing/textEditing';
import { staysToTell } from '../../state/typing/textsOver';
import { typedTexts } from '../../state/typing/typedTexts';
import { hasUnsaved } from '../../state/typing/typing';
import type { AppWindow } from '../../window/appWindow';
import { isSaveUnderWay } from '../../window/dispatch';
import { derive, until } from '../../window/slices';
import { writeAhead } from '../files/saving/autoSave';
import { save } from '../files/saving/save';
import { focusedElement } from '../kit/keys/focus';
import { HOLDS_TYPING } from '../kit/keys/keepTyping';

/**
 * Whether something would be lost with the tab: what is being typed, too, a signature that is being made, and a file that is
 * still being written, be it a copy of a document without changes.
 */
export const closingLoses = derive(
  ({ get }) => [get(hasUnsaved), get(typedTexts), get(signingUi).signing, get(isSavingLong)],
  (hasUnsaved, { changes }, isSigning, isSaving) => hasUnsaved || changes.size > 0 || isSigning || isSaving,
);

/** Answers whether the document may close now: nothing would be lost, and the user knows of texts that can't be read. */
export async function keepChanges(app: AppWindow, how: KeepChanges) {
  const since = Date.now();
  await leaveField();
  if (how === 'copy') {
    const isWaiting = holdsLetters(app);
    await writeAhead(app);
    // The first copy lacks what still waits for its paragraph. The session may end before that comes.
    if (isWaiting) {
      await lettersPlaced(app);
      await writeAhead(app);
    }
  }
  if (how === 'join') await saveUnderWay(app);
  if (how === 'save') {
    // The answers of such a form are no part of the document: they are saved beside it.
    const { save: saveForm } = app.get(xfaForm);
    if (saveForm && !(await saveForm())) return false;
    await saveUnderWay(app);
    if (app.get(busy)) saveNotice(app).wait();
    else if (app.get(closingLoses)) {
      const { length } = app.get(redactionTraces).removed;
      await save(app, 'save', { closes: true });
      // The list of what still tells the words that this save has redacted would be gone unseen.
      const hasRedacted = app.get(redactionTraces).removed.length > length;
      if (hasRedacted && (await showsTraces(app))) return false;
    }
  }
  return !app.get(closingLoses) && (how === 'copy' || !staysToTell(app, since));
}

/** Whether something was typed for a paragraph that is not there yet. */
function holdsLetters(app: AppWindow) {
  const { returning, pendingOpen, awaited } = app.get(textEditing);
  return !!returning || (!!(pendingOpen ?? awaited) && !!focusedElement()?.matches(`.${HOLDS_TYPING}`));
}

/** By then the paragraph has it, and a save that was asked for meanwhile has begun. */
async function lettersPlaced(app: AppWindow) {
  if (!holdsLetters(app)) return;
  await until(app, textEditing, ({ returning, pendingOpen, awaited }) => !(returning ?? pendingOpen ?? awaited));
  await new Promise(done => setTimeout(done));
}

/** It may be all that it takes. What was done in the advanced editor joins the document first. */
async function saveUnderWay(app: AppWindow) {
  await lettersPlaced(app);
  if (app.get(savingUi).savingDocument || app.get(advancedEditor).closing) await until(app, busy, isBusy => !isBusy);
  // One that was asked for in the editor begins once that has closed.
  await until(app, isSaveUnderWay, isSaving => !isSaving);
}

/** The document gets what stands in it then. The tab may stay, and one goes on writing. */
async function leaveField() {
  const field = document.activeElement;
  // What is typed on a page, or into its form, counts already, and would end there. So would a paragraph that is just coming
  // for what has been typed.
  if (!(field instanceof HTMLElement) || field.isContentEditable) return;
  if (field.closest(`.field-controls, .${HOLDS_TYPING}`)) return;
  field.blur();
  // Another field may go with its focus, or select its text for the next letter to replace.
  if (!(field instanceof HTMLInputElement)) field.focus({ preventScroll: true });
  await new Promise(done => setTimeout(done));
}
