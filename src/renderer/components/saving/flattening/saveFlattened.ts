import type { BuildResult } from '../../../../core/build/build';
import type { FlattenChoice } from '../../../../core/flattening/flattenChoice';
import { samePath } from '../../../../shared/recentFolders';
import { t } from '../../../i18n';
import { baseName, documentState, documentTitle, pageCounts } from '../../../state/document/document';
import { loadDocOptions } from '../../../state/files/docOptions';
import { saveNotice, savingUi } from '../../../state/files/saving';
import { refusedAnswers } from '../../../state/forms/formFilling';
import { setNotice, setStatus } from '../../../state/frame/status';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { CancelledError } from '../../../window/runner';
import { unlockAttachments } from '../../files/passwords/unlockAttachments';
import { countSignatures } from '../../files/saving/endingSignatures';
import { leftOut, withSignatures } from '../../files/saving/leftOut';
import { reasonToRefuse, showFailure, tellSaved } from '../../files/saving/save';
import { chooseTarget, type Target, writeTo } from '../../files/saving/target';
import { askConfirm } from '../../kit/prompts';

/** Writes a copy of the document in which all this is part of the pages. The document and its file stay as they are. */
export async function saveFlattened(app: AppWindow, choice: FlattenChoice, retryTarget?: Target) {
  finishTyping(app);
  await app.run(t('enregistrement'), async inner => {
    let target = retryTarget;
    app.set(savingUi, { savingDocument: true });
    try {
      const refusal = reasonToRefuse(app);
      if (refusal) return setStatus(app, refusal);
      if (!(await agreesToCopy(app)) || !(await unlockAttachments(app))) return;
      // Before the work, which is long for a large document: nobody waits for a question.
      target ??= await chooseTarget(app, `${app.get(baseName)} (aplati).pdf`);
      if (!target || isOwnFile(app, target)) return;
      const built = await build(inner, choice);
      await writeTo(app, target, async at => {
        target = at;
        if (isOwnFile(app, at)) return;
        const { location, expected } = at;
        await app.platform.saveTo(location, built.bytes, expected);
        tellSaved(app, whatWasSaved(built, location), app.get(refusedAnswers));
      });
    } catch (error) {
      if (!(error instanceof CancelledError))
        showFailure(app, error, target, {
          retry: () => saveFlattened(app, choice, target),
          saveAs: () => saveFlattened(app, choice),
        });
      throw error;
    } finally {
      app.set(savingUi, { savingDocument: false });
    }
  });
}

/** Tells the user, too. */
function isOwnFile(app: AppWindow, { location }: Target) {
  const isOwn = samePath(location, app.get(documentState).file?.location ?? '');
  if (isOwn) setNotice(app, t('Ce fichier est celui du document ouvert : donnez un autre nom à la copie.'));
  return isOwn;
}

function whatWasSaved(built: BuildResult, location: string) {
  const done =
    leftOut(built, t('Copie aplatie enregistrée')) || t('Copie aplatie enregistrée : {location}', { location });
  const join = built.keptFields.join(', ');
  const kept =
    join && t('ces champs restent modifiables, car les pages ne peuvent pas montrer leur réponse : {join}', { join });
  return withSignatures([done, kept].filter(Boolean).join(' — '), built);
}

async function build(app: ActionWindow, flatten: FlattenChoice) {
  // Never in the clear instead.
  if (app.get(documentState).extras.certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  const endNotice = saveNotice(app).begin(app.get(documentTitle));
  try {
    return await app.doc.build(undefined, {
      flatten,
      title: app.get(baseName),
      // What is hidden on the screen is to go with its layer.
      keepLayerState: flatten.layers || loadDocOptions().saveLayerState,
      signal: app.signal,
      onProgress: app.track(t('Copie aplatie')),
    });
  } finally {
    endNotice();
  }
}

/** Asks about what the copy will not have. The document loses nothing. */
async function agreesToCopy(app: AppWindow) {
  const signed = await countSignatures(app);
  const { redactedPages } = app.get(pageCounts);
  const agrees = (title: string, message: string) => askConfirm({ title, message, confirm: t('Enregistrer') });
  const ofSignatures = t(
    'Ce document porte {signed} signature(s) numérique(s). La copie n’en aura pas : elle ne garde que ce que les pages en montrent. Le document ouvert reste signé. Continuer ?',
    { signed },
  );
  const ofZones = t(
    'Caviardage : ce qui se trouve sous les zones marquées ({redactedPages} page(s)) ne sera pas dans la copie. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image. Continuer ?',
    { redactedPages },
  );
  if (signed && !(await agrees(t('Document signé'), ofSignatures))) return false;
  return !redactedPages || agrees(t('Caviardage'), ofZones);
}
