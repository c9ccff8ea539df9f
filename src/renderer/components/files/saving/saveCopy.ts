import { t } from '../../../i18n';
import { documentState, pageCounts } from '../../../state/document/document';
import { refusedAnswers } from '../../../state/forms/formFilling';
import { setStatus } from '../../../state/frame/status';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/prompts';
import { unlockAttachments, unlockForSheets } from '../passwords/unlockAttachments';
import { countSignatures } from './endingSignatures';
import { reasonToRefuse, tellSaved } from './save';
import { chooseTarget } from './target';
import { refuseOwnFile, writeMade } from './writeMade';

interface Copy<Made> {
  /**
   * The whole document, some of its pages, or sheets that only show them: this decides what is asked of every copy.
   * Nothing is asked about another file.
   */
  of: 'document' | 'pages' | 'sheets' | 'otherFile';
  /** What this one asks besides, before any work. */
  asks?(): Promise<boolean>;
  /** Null when there is nothing to save after all, and the user knows it. */
  make(app: ActionWindow): Promise<Made | null>;
  /** The sentence at the end; `savedApart` names in it what the copy lacks. */
  says(made: Made, location: string): string;
}

interface CopyInFile<Made> extends Copy<Made> {
  /** Proposed to the user. */
  name: string;
}

/**
 * The one way in which the document, or a part of it, leaves as something else. The document and its file stay as they
 * are. With a `name` it becomes a file where the user wants it; without one, `make` hands it on: to another tab, or into
 * a folder. Answers whether it was done: not when the user has left one of the questions.
 */
export function saveCopy<Made extends { bytes: Uint8Array }>(
  app: ActionWindow,
  copy: CopyInFile<Made>,
): Promise<boolean>;
export function saveCopy<Made>(app: ActionWindow, copy: Copy<Made>): Promise<boolean>;
export async function saveCopy<Made extends { bytes: Uint8Array }>(
  app: ActionWindow,
  copy: Copy<Made> | CopyInFile<Made>,
) {
  finishTyping(app);
  if (!(await mayLeave(app, copy))) return false;
  const done = 'name' in copy ? await saveAsFile(app, copy) : await handOn(app, copy);
  if (done === null) return false;
  if (copy.of === 'document') tellSaved(app, done, app.get(refusedAnswers));
  else setStatus(app, done);
  return true;
}

async function handOn<Made>(app: ActionWindow, { make, says }: Copy<Made>) {
  const made = await make(app);
  return made && says(made, '');
}

async function saveAsFile<Made extends { bytes: Uint8Array }>(
  app: ActionWindow,
  { name, make, says }: CopyInFile<Made>,
) {
  const choose = () => chooseTarget(app, name);
  // Before the work, which is long for a large document: nobody waits for a question.
  const target = await choose();
  if (!target) return null;
  refuseOwnFile(app, target.location);
  const made = await make(app);
  app.signal.throwIfAborted();
  const location = made && (await writeMade(app, made.bytes, target, choose));
  return location && says(made, location);
}

async function mayLeave<Made>(app: AppWindow, { of, asks = async () => true }: Copy<Made>) {
  if (of === 'otherFile') return asks();
  // Never in the clear instead.
  if (app.get(documentState).extras.certificates) throw new Error(t('Chiffrement par certificat non disponible ici.'));
  if (of === 'sheets') return (await unlockForSheets(app)) && asks();
  const refusal = of === 'document' && reasonToRefuse(app);
  if (refusal) {
    setStatus(app, refusal);
    return false;
  }
  return (await unlockAttachments(app)) && (of !== 'document' || (await agreesToLosses(app))) && asks();
}

/** Asks about what the copy will not have. The document loses nothing. */
async function agreesToLosses(app: AppWindow) {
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
