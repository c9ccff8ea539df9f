import type { SignatureRequest, SignatureResult } from '../../../../core/signing/request';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { reportError } from '../../../startUp';
import { baseName, documentState, documentTitle, pageCounts } from '../../../state/document/document';
import { forgetThumbnails } from '../../../state/files/recentThumbnails';
import { savingUi } from '../../../state/files/saving';
import { setNotice, setStatus } from '../../../state/frame/status';
import { followTraces } from '../../../state/redaction/lookForTraces';
import { noteRemoval, noteWritten, redactionNote } from '../../../state/redaction/redaction';
import type { SignedFile } from '../../../state/signing/signChoice';
import { signingUi } from '../../../state/signing/signing';
import type { AppWindow } from '../../../window/appWindow';
import { agreedPlace, agreesToLosses } from '../../files/saving/agreedPlace';
import { showFailure } from '../../files/saving/save';
import { chooseTarget, isOutdated, ownFile, type Target, writeTo } from '../../files/saving/target';
import { noteSaved } from '../../files/saving/writeWhole';
import { askConfirm } from '../../kit/dialogs/prompts';
import type { DocumentToSign } from './documentToSign';
import { signedText } from './signedText';

export type SignatureChoices = Omit<SignatureRequest, 'pdf'>;

interface Signing {
  document: DocumentToSign;
  choices: SignatureChoices;
  file: SignedFile;
  /** Who leaves it gets no signature. */
  signal: AbortSignal;
}

interface SignedDocument extends SignatureResult {
  document: DocumentToSign;
  text(location: string): string;
}

/**
 * Signs the document, writes it, and goes on with what was written. Answers false when the user has left a question. He
 * says where it goes before he types the code of his card.
 */
export async function digitalSign(app: AppWindow, { document, choices, file, signal }: Signing) {
  if (!(await agreesToAge(app))) return false;
  const own = file === 'same' ? ownFile(app) : undefined;
  const target = own ? await agreedPlace(app, own) : (await agreesToLosses(app)) && (await chooseSignedFile(app));
  if (!target) return false;
  app.set(signingUi, { signing: true });
  try {
    const result = await unlessLeft(signal, () => app.platform.signing.signPdf({ ...choices, pdf: document.bytes }));
    const text = (location: string) => signedText(result, !!choices.certify, location);
    return await writeSigned(app, { ...result, document, text }, target, signal);
  } finally {
    app.set(signingUi, { signing: false });
  }
}

/** Others may have signed the file since it was opened: who signs the older one signs beside them, not after them. */
async function agreesToAge(app: AppWindow) {
  // A file that can't be reached is the write's to report.
  if (!(await isOutdated(app).catch(() => false))) return true;
  return askConfirm({
    title: t('Le fichier a changé'),
    message: t(
      '« {name} » a changé depuis que vous l’avez ouvert : quelqu’un d’autre l’a peut-être signé. Pour signer à la suite, annulez et rouvrez-le.',
      { name: app.get(documentTitle) },
    ),
    confirm: t('Signer quand même'),
  });
}

function chooseSignedFile(app: AppWindow) {
  const name = app.get(baseName);
  return chooseTarget(
    app,
    /\(signé\)$/i.test(name) ? `${name}.pdf` : t('{baseTitle} (signé).pdf', { baseTitle: name }),
  );
}

function unlessLeft<Result>(signal: AbortSignal, work: () => Promise<Result>) {
  signal.throwIfAborted();
  const left = new Promise<never>((_, reject) => {
    signal.addEventListener('abort', () => reject(signal.reason), { once: true });
  });
  return Promise.race([work(), left]);
}

/**
 * The signature is made: who can't save it in one place may try another, and types no code again. Answers false when the
 * user leaves it at the file that is in the way.
 */
async function writeSigned(app: AppWindow, signed: SignedDocument, aimedAt: Target, signal?: AbortSignal) {
  let target = aimedAt;
  app.set(savingUi, { savingDocument: true });
  try {
    return await writeTo(app, target, async at => {
      target = at;
      const version = await app.platform.saveTo(at.location, signed.bytes, at.expected, signal);
      await goOn(app, signed, { location: at.location, version });
    });
  } catch (error) {
    if (signal?.aborted) throw error;
    const again = (at: Target) => app.run(t('enregistrement'), inner => writeSigned(inner, signed, at));
    showFailure(app, error, target, {
      document: app.get(documentState).dirty,
      retry: () => again(target),
      saveAs: async () => {
        const other = await chooseSignedFile(app);
        if (other) await again(other);
      },
    });
    return true;
  } finally {
    app.set(savingUi, { savingDocument: false });
  }
}

/** The window shows the signed file from now on. */
async function goOn(app: AppWindow, signed: SignedDocument, file: Parameters<typeof noteSaved>[1]) {
  const { document, bytes, timestampError } = signed;
  const { redactedPages } = app.get(pageCounts);
  noteWritten(app, file, redactedPages);
  const goesOn = await app.doc.reopen({ name: fileName(file.location), bytes }, document.snapshot).catch(error => {
    reportError(t('signature'), error);
    return false;
  });
  if (!goesOn) {
    // The signed file is not the document's then: the next save must not replace it unasked.
    const { location } = file;
    forgetThumbnails(location);
    return setNotice(
      app,
      t('Document signé : {location}. Il a été modifié ici entre-temps : ouvrez ce fichier pour le voir.', {
        location,
      }),
    );
  }
  noteSaved(app, file, app.get(documentState).snapshot);
  if (redactedPages) noteRemoval(app, { needsWholeSave: false });
  else app.set(redactionNote, { needsWholeSave: false });
  const tell = timestampError === undefined ? setStatus : setNotice;
  tell(app, signed.text(file.location));
  void followTraces(app, { bytes, removedTexts: document.removedTexts }, document.snapshot);
}
