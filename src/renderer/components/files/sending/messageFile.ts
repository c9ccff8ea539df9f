import type { BuildResult } from '../../../../core/build/build';
import type { Pages } from '../../../../core/document/pageList';
import { namesShown } from '../../../../core/forms/formWidget';
import { t } from '../../../i18n';
import { changedLayers } from '../../../pdf/opening/shownLayers';
import type { DocumentSource } from '../../../pdf/opening/source';
import { allCommentsRead } from '../../../state/comments/allCommentsRead';
import { baseName, documentState } from '../../../state/document/document';
import { authorRights, savingDenied } from '../../../state/document/protection';
import { unchangedFile } from '../../../state/document/unchangedFile';
import { goToField, refusedAnswers } from '../../../state/forms/formFilling';
import { setNotice } from '../../../state/frame/status';
import type { LeavingFile } from '../../../state/redaction/lookForTraces';
import { withZoneNotes } from '../../../state/redaction/withZoneNotes';
import { finishTyping } from '../../../state/typing/typing';
import type { ActionWindow, AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';
import { aboutCovers } from '../saving/aboutCovers';
import { countSignatures } from '../saving/endingSignatures';
import { leftOut } from '../saving/leftOut';
import { withoutKnownInvoice } from '../saving/oldInvoice';
import { reasonToRefuse } from '../saving/save';
import { saveCopy } from '../saving/saveCopy';
import { agreesToHiddenLayers } from './agreesToHiddenLayers';
import { agreesToTraces } from './agreesToTraces';

export interface MessageFile {
  bytes: Uint8Array;
  /** A sentence that says what could not be written into it; or empty. */
  lacks: string;
}

interface MessageChoices {
  /** Without them the whole document. */
  pages?: Pages | undefined;
  /** Of the document that is sent; without one, its own. */
  title?: string;
  /** Builds something else of the document, such as its pages after a cover. It is never the opened file then. */
  make?(app: ActionWindow): Promise<BuildResult>;
}

/**
 * The document as it leaves by message: the opened file itself as long as it is the whole document, or else a copy of
 * which the user knows what it loses. Null when he doesn't want that, or it may not leave: then he knows why.
 */
export async function messageFile(app: ActionWindow, choices: MessageChoices = {}): Promise<MessageFile | null> {
  finishTyping(app);
  if (isUnanswered(app)) return null;
  const { pages: all } = app.get(documentState);
  const { pages = all, title = app.get(baseName), make } = choices;
  const isWhole = pages.length === all.length && pages.every((page, index) => page === all[index]);
  const unchanged = isWhole && !make ? unchangedFile(app) : undefined;
  const file = unchanged && (await leavesAsItIs(app, unchanged)) ? unchanged : undefined;
  if (!(await agreesToHiddenLayers(app, pages, file))) return null;
  const covered = await aboutCoversOn(app, pages);
  if (file) {
    const { presentFile } = await import('./presentFile');
    const bytes = await presentFile(app, file);
    const mayLeave = bytes && (await agreesToTraces(app, { name: `${title}.pdf`, bytes, removedTexts: [], isWhole }));
    return mayLeave ? { bytes, lacks: covered } : null;
  }

  const refusal = reasonToStay(app, isWhole && !make);
  if (refusal) {
    setNotice(app, refusal);
    return null;
  }
  let lacks = '';
  let made: LeavingFile | undefined;
  const build = () =>
    app.doc.build(pages, {
      isWhole,
      // Under another name, some pages don't tell what their document is about.
      ...(isWhole ? { title } : { newTitle: title }),
      signal: app.signal,
      onProgress: app.track(t('Préparation de la pièce jointe')),
    });
  await saveCopy(app, {
    of: 'pages',
    name: title,
    asks: () => agreesToLoseSignatures(app),
    make: make ?? build,
    async handTo(file) {
      made = file;
    },
    says(built) {
      lacks = [leftOut(withoutKnownInvoice(app, built), t('Pièce jointe préparée')), covered]
        .filter(Boolean)
        .join(' — ');
      return lacks;
    },
  });
  if (
    !made ||
    !(await agreesToTraces(
      app,
      { ...made, name: `${title}.pdf`, isWhole: isWhole && !make },
      withZoneNotes(app, aboutZones(pages)),
    ))
  )
    return null;
  return { bytes: made.bytes, lacks };
}

/** Covers of an earlier day come with the comments. */
async function aboutCoversOn(app: ActionWindow, pages: Pages) {
  await allCommentsRead(app);
  const ids = new Set(pages.map(({ id }) => id));
  const present = app.get(documentState).pages.filter(({ id }) => ids.has(id));
  return aboutCovers(present, t('Pièce jointe préparée'));
}

/** An answer that was refused is in the field only: the message would go without it. */
export function isUnanswered(app: AppWindow) {
  const [refused] = app.get(refusedAnswers);
  if (!refused) return false;
  const { widget, message } = refused;
  goToField(app, refused);
  setNotice(
    app,
    t('Formulaire non envoyé. « {name} » reste à corriger : {message}', { name: namesShown([widget]), message }),
  );
  return true;
}

/** What the user has hidden is not to be seen in another file, unless that may not be changed. */
const leavesAsItIs = async (app: AppWindow, file: DocumentSource) =>
  file.signatureCount > 0 || !!reasonToStay(app, true) || !(await changedLayers(file)).length;

function reasonToStay(app: AppWindow, isWhole: boolean) {
  // Some authors let forms be filled in, and nothing else.
  const isDenied = isWhole ? app.get(savingDenied) : app.get(authorRights).modificationDenied;
  return isDenied
    ? t(
        'Envoi impossible : l’auteur de ce document interdit les modifications. Seul le document entier, tel quel, peut être envoyé.',
      )
    : reasonToRefuse(app);
}

/** The document itself loses nothing. */
async function agreesToLoseSignatures(app: AppWindow) {
  const signed = await countSignatures(app);
  const message = t(
    'Ce document porte {signed} {signed|signature numérique|signatures numériques}. La pièce jointe n’en aura pas : elle ne garde que ce que les pages en montrent. Le document ouvert reste signé. Continuer ?',
    { signed },
  );
  return !signed || askConfirm({ title: t('Document signé'), message, confirm: t('Continuer') });
}

/** What is to be known of marked zones; or empty. */
function aboutZones(pages: Pages) {
  const redactedPages = pages.filter(({ redactions }) => redactions.length > 0).length;
  return redactedPages
    ? t(
        'Caviardage : ce qui se trouve sous les zones marquées ({redactedPages} {redactedPages|page|pages}) ne sera pas dans la pièce jointe. Le reste du texte reste sélectionnable ; là où le contenu d’une page ne peut pas être traité sûrement, il devient une image. Continuer ?',
        { redactedPages },
      )
    : '';
}
