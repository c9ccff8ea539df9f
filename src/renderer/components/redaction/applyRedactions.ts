import { type RedactionTarget, redactionPlan } from '../../../core/redaction/redactionPlan';
import { t } from '../../i18n';
import { allCommentsRead } from '../../state/comments/allCommentsRead';
import { baseName, documentState } from '../../state/document/document';
import { reopenBuilt } from '../../state/document/reopenBuilt';
import { setStatus, untilFree } from '../../state/frame/status';
import { followTraces } from '../../state/redaction/lookForTraces';
import { mayRedact, noteRemoval } from '../../state/redaction/redaction';
import { withZoneNotes } from '../../state/redaction/withZoneNotes';
import { marksSettled } from '../../state/typing/marksOnWords';
import { finishTyping } from '../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { leftOut } from '../files/saving/leftOut';
import { askConfirm } from '../kit/dialogs/prompts';

/**
 * Removes at once what lies under the zones, or under one of them. The document keeps its file, which only a save
 * changes. Without `ask` nothing is asked, nor said when there is no zone.
 */
export async function applyRedactions(app: AppWindow, target?: RedactionTarget, ask = true) {
  if (!(await untilFree(app))) return;
  finishTyping(app);
  await marksSettled(app);
  const { count } = redactionPlan(app.get(documentState).pages, target);
  if (!count) {
    if (ask) setStatus(app, t('Aucune zone à caviarder dans ce document.'));
    return;
  }
  if (!mayRedact(app) || (ask && !(await agrees(app, count)))) return;
  await app.run(t('application du caviardage'), inner => apply(inner, target));
}

const agrees = (app: AppWindow, count: number) =>
  askConfirm({
    title: t('Appliquer le caviardage'),
    message: withZoneNotes(
      app,
      t(
        'Caviarder tout de suite {count} zone(s) ? Ce qui est dessous est retiré du document, sans retour possible ; le document reste ensuite à enregistrer, sous un autre nom si le fichier d’origine doit rester entier.',
        { count },
      ),
    ),
    confirm: t('Caviarder'),
  });

/** Who goes on working meanwhile loses nothing: it is done again, with what he has changed. */
async function apply(app: ActionWindow, target?: RedactionTarget) {
  if (!(await unlockAttachments(app))) return;
  // What was added on an earlier day comes with them, and would become part of the redacted print.
  await allCommentsRead(app);
  for (;;) {
    const { snapshot } = app.get(documentState);
    const { count, toBuild, after } = redactionPlan(snapshot.pages, target);
    if (!count) return;
    const built = await app.doc.build(toBuild, {
      title: app.get(baseName),
      isWhole: true,
      keepLayerState: false,
      signal: app.signal,
      onProgress: app.track(t('Caviardage')),
    });
    if (!(await reopenBuilt(app, snapshot, built.bytes, { unsaved: true, marked: after }))) continue;
    noteRemoval(app, { needsWholeSave: true, isOnlyHere: true });
    const done = t(
      '{count} zone(s) caviardée(s) : le contenu dessous est retiré. Enregistrez le document pour garder le résultat.',
      { count },
    );
    // What went wrong comes first: a narrow window cuts the end off.
    setStatus(app, [leftOut(built, t('Caviardé')), done].filter(Boolean).join(' — '));
    void followTraces(app, built, snapshot);
    return;
  }
}
