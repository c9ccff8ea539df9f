import type { FileFilter } from '../../../../bridge/files';
import type { TraceReport } from '../../../../core/redaction/traces/trace';
import { adoptForeignRedactions } from '../../../../core/redaction/zones';
import { passes } from '../../../../shared/extensions';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { documentState, pageCounts } from '../../../state/document/document';
import { isLocked } from '../../../state/document/protection';
import { refusedAnswers } from '../../../state/forms/formFilling';
import { setStatus } from '../../../state/frame/status';
import { type LeavingFile, tellTraces, tracesIn } from '../../../state/redaction/lookForTraces';
import { isSought } from '../../../state/redaction/redactionTraces';
import { withZoneNotes } from '../../../state/redaction/withZoneNotes';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { holdAsSave } from '../../../window/runner';
import { askConfirm } from '../../kit/dialogs/prompts';
import { unlockAttachments, unlockForSheets } from '../passwords/unlockAttachments';
import { countSignatures } from './endingSignatures';
import { reasonToRefuse } from './save';
import { chooseTarget, type Target } from './target';
import { besideOwnFile, writeMade } from './writeMade';
import { tellSaved } from './writeWhole';

async function mayBeReport(app: AppWindow) {
  const refusal = reasonToRefuse(app);
  if (refusal) setStatus(app, refusal);
  return !refusal && unlockAttachments(app);
}

/** Also what other programs have marked: in some copies nobody sees their marks any more. */
async function allMarked(app: ActionWindow) {
  await allCommentsRead(app);
  const marked = adoptForeignRedactions(app.get(documentState).pages).filter(page => page.redactions.length > 0);
  return { redactedPages: marked.length };
}

/** What is asked of every copy, by what it consists of. */
const QUESTIONS = {
  document: async (app: AppWindow) => (await mayBeReport(app)) && agreesToCopy(app),
  /** The document without what nobody is to see. */
  cleaned: async (app: ActionWindow) => (await mayBeReport(app)) && agreesToCopy(app, await allMarked(app)),
  /** The document with remarks on it: nobody takes it for the signed one. */
  report: mayBeReport,
  /** In another format, which has no attachments. */
  async exported(app: ActionWindow) {
    const refusal = reasonToRefuse(app);
    if (refusal) setStatus(app, refusal);
    if (refusal) return false;
    const marked = await allMarked(app);
    return (await agreesToUnlock(app)) && agreesToCopy(app, marked);
  },
  pages: unlockAttachments,
  /** Sheets only show pages. */
  sheets: unlockForSheets,
  /** What is redacted here says nothing of it. */
  otherFile: async () => true,
};

/** What nobody sees, but leaves with what was made: redacted words, hidden layers. */
export interface MayTell {
  /** What its own redactions have taken out. */
  removedTexts: readonly string[];
  /** Names of those that are still in it. */
  hiddenLayers?: readonly string[] | undefined;
  /** What is found in that. Without it, the file itself is looked through, which only works for a PDF. */
  traces?: Promise<TraceReport | null> | undefined;
}

interface Copy<Made> {
  of: keyof typeof QUESTIONS;
  /** It is sent next: the user is asked about redacted words then. */
  isSent?: boolean;
  /** What this one asks besides, before any work. */
  asks?(): Promise<boolean>;
  /** Null when there is nothing to save after all, and the user knows it. The location is empty for what is on no disk. */
  make(app: ActionWindow, location: string): Promise<Made | null>;
  /** The sentence at the end, where `savedApart` names what the copy lacks. Without a location it is not on the disk. */
  says(made: Made, location: string): string;
}

interface CopyInFile<Made> extends Copy<Made> {
  /** Of the file: the user may give it another. */
  name: string;
  /** Takes the file in place of the disk: another tab, or a mail. It then sees to what the user is told of redacted words. */
  handTo?: ((file: LeavingFile) => Promise<unknown>) | undefined;
  /** Of which one is chosen with the place. Without them it is a PDF. */
  filters?: readonly FileFilter[];
  /** Chosen already. */
  target?: Target | undefined;
}

/**
 * The one way in which the document, or a part of it, leaves as something else. The document and its file stay as they
 * are. Without a `name`, `make` itself puts what it makes in its place, such as many files in a folder. Answers whether it
 * was done: not when the user has left one of the questions. Where the copy still tells what was redacted, he sees that.
 */
export function saveCopy<Made extends { bytes: Uint8Array } & MayTell>(
  app: ActionWindow,
  copy: CopyInFile<Made>,
): Promise<boolean>;
export function saveCopy<Made extends { folder: string } & MayTell>(
  app: ActionWindow,
  copy: Copy<Made>,
): Promise<boolean>;
export async function saveCopy<Made extends AnyMade>(app: ActionWindow, copy: Copy<Made> | CopyInFile<Made>) {
  holdAsSave(app);
  finishTyping(app);
  if (!(await mayLeave(app, copy))) return false;
  const done = 'name' in copy ? await makeFile(app, copy) : await makeAll(app, copy);
  if (!done) return false;
  const { made, location } = done;
  const sentence = copy.says(made, location);
  const isWhole = copy.of === 'document' || copy.of === 'cleaned';
  const refused = isWhole || copy.of === 'exported' ? app.get(refusedAnswers) : [];
  // Where it goes on in another tab, that will tell of them.
  tellSaved(app, sentence, refused, location || made.folder ? made.hiddenLayers : []);
  if (copy.of !== 'otherFile' && !copy.isSent && (location || made.folder)) follow(app, isWhole, location, made);
  return true;
}

/** Any of these. */
interface AnyMade extends Partial<MayTell> {
  bytes: Uint8Array;
  folder?: string;
}

/** Tells later what the copy still says of redacted words. */
function follow(
  app: AppWindow,
  isWhole: boolean,
  location: string,
  { bytes, folder, removedTexts = [], traces }: AnyMade,
) {
  if (!traces && !isSought(app, removedTexts)) return;
  const name = fileName(location || folder || '');
  void tellTraces(app, { name, isWhole }, traces ?? tracesIn(app, { name, bytes, removedTexts }));
}

async function makeAll<Made>(app: ActionWindow, { make }: Copy<Made>) {
  const made = await make(app, '');
  return made && { made, location: '' };
}

async function makeFile<Made extends AnyMade>(app: ActionWindow, copy: CopyInFile<Made>) {
  const { name, handTo, make } = copy;
  const hand = async ({ bytes, removedTexts = [] }: AnyMade) => {
    await handTo?.({ name, bytes, removedTexts });
    return '';
  };
  // Before the work, which is long for a large document: nobody waits for a question.
  const place = handTo ? { location: '', write: hand } : await choosePlace(app, copy);
  const made = place && (await make(app, place.location));
  app.signal.throwIfAborted();
  const location = made && (await place.write(made));
  return made && location !== null ? { made, location } : null;
}

/** With what writes the file there. */
async function choosePlace<Made>(app: AppWindow, { name, filters, target: chosen }: CopyInFile<Made>) {
  const choose = () => chooseTarget(app, name, filters);
  const target = await besideOwnFile(app, chosen ?? (await choose()), choose);
  if (!target) return null;
  const { location } = target;
  // By then it is made, and can't become another format.
  const likeIt = filters?.filter(filter => passes(location, filter));
  const again = () => chooseTarget(app, likeIt ? fileName(location) : name, likeIt);
  const saveTo = filters && app.platform.saveFileTo;
  return { location, write: ({ bytes }: AnyMade) => writeMade(app, bytes, target, again, saveTo) };
}

const mayLeave = async <Made>(app: ActionWindow, { of, asks }: Copy<Made>) =>
  (await QUESTIONS[of](app)) && (!asks || (await asks()));

/** No other format takes the encryption over. */
export async function agreesToUnlock(app: AppWindow) {
  if (!app.get(isLocked)) return true;
  return askConfirm({
    title: t('Document protégé'),
    message: app.get(documentState).extras.certificates
      ? t(
          'Ce document ne s’ouvre qu’avec le certificat d’un de ses destinataires. Le fichier exporté ne sera pas chiffré : quiconque le reçoit pourra le lire. Continuer ?',
        )
      : t(
          'Ce document s’ouvre avec un mot de passe. Le fichier exporté n’en aura pas : quiconque le reçoit pourra le lire. Continuer ?',
        ),
    confirm: t('Enregistrer'),
  });
}

/** Asks about what the copy will not have. The document loses nothing. */
async function agreesToCopy(app: AppWindow, { redactedPages }: { redactedPages: number } = app.get(pageCounts)) {
  const signed = await countSignatures(app);
  const agrees = (title: string, message: string) => askConfirm({ title, message, confirm: t('Enregistrer') });
  const ofSignatures = t(
    'Ce document porte {signed} {signed|signature numérique|signatures numériques}. La copie n’en aura pas : elle ne garde que ce que les pages en montrent. Le document ouvert reste signé. Continuer ?',
    { signed },
  );
  if (signed && !(await agrees(t('Document signé'), ofSignatures))) return false;
  return !redactedPages || agrees(t('Caviardage'), withZoneNotes(app, aboutZones(redactedPages)));
}

/** What is asked before a copy is made of a document with marked zones on so many pages. */
export const aboutZones = (redactedPages: number) =>
  t(
    'Caviardage : ce qui se trouve sous les zones marquées ({redactedPages} {redactedPages|page|pages}) ne sera pas dans la copie. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image. Continuer ?',
    { redactedPages },
  );
