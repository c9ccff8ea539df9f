/*
 * Turns a filled-in form into the bytes of one PDF, with the text of a letter and a note on what
 * the user should know. The pieces run through a fixed chain: drafts, own passwords, conversion
 * (portfolios only), free names, signatures, and last the build in a creation worker. They keep
 * their ids along the way, because names can change and the layout still has to find the file
 * shown first. A failed lock or signature ends the whole run, whereas a failed conversion is only
 * noted.
 */
import type { PortfolioLayout } from '../../../../core/attachments/portfolio';
import { attachmentId } from '../../../../core/document/attachment';
import { withFreeNames } from '../../../../core/envelopes/chosenFiles';
import type { EnvelopeOptions, EnvelopeRequest, Piece } from '../../../../core/envelopes/envelope';
import { envelopeMailBody } from '../../../../core/envelopes/envelopeMailBody';
import { templateLook } from '../../../../core/envelopes/template';
import { readTyped } from '../../../../core/envelopes/typedValues';
import { ALL_PERMISSIONS } from '../../../../core/pdf/encryption/permissions';
import { lockForPeople } from '../../../../core/protection/people/lockForPeople';
import type { SigningSource } from '../../../../core/signing/request';
import { compact, unlessEmpty } from '../../../../shared/compact';
import { isNamedPdf } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { inCreationWorker } from '../../../pdf/creation/inCreationWorker';
import { createPauses } from '../../../pdf/drawing/inTurn';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { encryptionOf } from '../../../pdf/opening/readSource';
import { unlessAborted } from '../../../pdf/workers/unlessAborted';
import type { ActionWindow } from '../../../window/appWindow';
import { convertEach, missingParts } from '../../files/incoming/convertFiles';
import { finishCreated } from '../../files/incoming/finishCreated';
import { mayBeEncrypted } from '../../files/incoming/takeable';
import { signatureChoices, startingForm, withPlan } from '../../signing/dialog/signatureForm';
import { columnsOf, DOCUMENT, type EnvelopeForm, hasFolders, layoutOf, openingOf, securityOf } from './envelopeForm';

export interface EnvelopeOrder {
  form: EnvelopeForm;
  /** The open document as it joins. */
  document?: { name: string; bytes: Uint8Array } | undefined;
  /** For the form's signature plan. */
  signer?: SigningSource | undefined;
}

export interface MadeEnvelope {
  bytes: Uint8Array;
  /** The text of the letter that goes with it. */
  letter: string;
  /** What is to be known of it; or empty. */
  note: string;
}

/** A piece on its way into the envelope. */
type Draft = Piece & { id: string };

/**
 * A title of nothing but spaces counts as none, and the name of the kind takes its place.
 */
export const titleOf = ({ kind, title }: EnvelopeForm) =>
  title?.trim() || (kind === 'portfolio' ? t('Porte-documents') : t('Enveloppe sécurisée'));

export function envelopeFileName(form: EnvelopeForm) {
  // Windows forbids these characters in file names. A run of them becomes a single hyphen: the
  // title "A/B: C" gives "A-B- C (enveloppe).pdf".
  const stem = titleOf(form).replace(/[\\/:*?"<>|]+/g, '-');
  return form.kind === 'portfolio' ? t('{stem} (porte-documents).pdf', { stem }) : `${stem} (enveloppe).pdf`;
}

/** Each piece is locked or signed by itself, so that it stays so outside the envelope; then comes the envelope's own lock. */
export async function makeEnvelope(app: ActionWindow, order: EnvelopeOrder): Promise<MadeEnvelope> {
  const { form } = order;
  const { kind, title = '', sender, message, template, cover } = form;
  const isPortfolio = kind === 'portfolio';
  // This runs before the conversion, so only pieces that are PDFs from the start can take an own
  // password.
  const locked = await lockPieces(app, draftsOf(order), form);
  const { pieces: converted, notes } =
    isPortfolio && form.converts ? await convert(app, locked, form.profileId) : { pieces: locked, notes: [] };
  const tree = isPortfolio && form.tree && hasFolders(form);
  // The names have to be final before signing, whose messages quote them, and before the layout,
  // which refers to a piece by its attachment id.
  const named = withFreeNames(converted, tree);
  // Signing is the last step that touches the bytes of a piece: a conversion or encryption after
  // it would undo the signature.
  const { pieces, untimed } = await sign(app, named, order);

  app.track(() => t('Création de l’enveloppe…'))(0, 1);
  const { plan } = form;
  // A plan with certificates encrypts for those people. `securityOf` answers null for such a form,
  // so it is asked only in the other case.
  const security = plan?.certificates
    ? await unlessAborted(app.signal, lockForPeople(plan.certificates, app.platform.certificates.encrypt))
    : securityOf(form);
  const request: EnvelopeRequest = compact({
    title,
    sender,
    message,
    files: pieces.map(({ id: _, ...piece }) => piece),
    fields: isPortfolio ? undefined : template?.fields.map(label => ({ label, value: form.fields[label] ?? '' })),
  });
  const options: EnvelopeOptions = isPortfolio
    ? { kind, cover, layout: finalLayout(form, pieces, tree) }
    : compact({ kind, look: template && templateLook(template) });
  // The worker gets the bytes apart from their descriptions. Both lists come from `pieces` in the
  // same order, and that order is what ties them together.
  const told = { ...request, files: request.files.map(({ bytes: _, ...piece }) => piece) };
  const contents = pieces.map(({ bytes }) => bytes);
  // Empty notes are filtered out first, so the note is an empty string when there is nothing to
  // tell.
  return {
    bytes: await inCreationWorker(app.signal, 'buildEnvelope', contents, told, security, options),
    letter: envelopeMailBody(request, openingOf(form), !!form.signaturePlan && pieces.some(isNamedPdf)),
    note: [...notes, untimed].filter(Boolean).join(' '),
  };
}

/**
 * The open document comes first, under the reserved id by which the form keeps its values and
 * password, and it lies in no folder. A plain envelope has no columns, so nothing typed for a
 * portfolio gets into its pieces.
 */
function draftsOf({ form, document }: EnvelopeOrder): Draft[] {
  const columns = columnsOf(form);
  const files = [...(document ? [{ ...document, id: DOCUMENT, folder: undefined }] : []), ...form.files];
  return files.map(({ id, name, folder, bytes }) => {
    const values = readTyped(columns, form.values[id]);
    return compact({ id, name, folder, bytes, values: unlessEmpty(Object.keys(values)) && values });
  });
}

/** Pieces that come with a password keep it, and the letter tells of it. */
async function lockPieces(app: ActionWindow, drafts: readonly Draft[], { ownPasswords }: EnvelopeForm) {
  const pieces: Draft[] = [];
  for (const [at, draft] of drafts.entries()) {
    const { id, name, bytes } = draft;
    app.track(() => t('Préparation…'))(at, drafts.length);
    // A password typed for a piece that is no PDF is passed over; such a piece goes on unchanged.
    const password = isNamedPdf(draft) && ownPasswords[id];
    if (password) {
      app.track(() => t('Protection de {name}…', { name }))(at, drafts.length);
      // An abort by the user is rethrown as such. Any other failure is told with the name of the
      // piece, since the user may have added many.
      const locked = await lockPiece(app, bytes, password).catch(error => {
        app.signal.throwIfAborted();
        const x = describeLoadError(error);
        throw new Error(t('{name} : protection par son propre mot de passe impossible ({x})', { name, x }));
      });
      pieces.push({ ...draft, bytes: locked, ownPassword: true });
    } else pieces.push(isNamedPdf(draft) && (await asksForPassword(bytes)) ? { ...draft, ownPassword: true } : draft);
  }
  return pieces;
}

/**
 * Refuses a PDF that is already encrypted or signed before any work is done on it: encryption
 * rewrites the file, which breaks the signatures in it.
 */
async function lockPiece({ platform, signal }: ActionWindow, bytes: Uint8Array, userPassword: string) {
  const { signatures, encrypted } = await unlessAborted(signal, platform.signing.signatureTargets(bytes));
  if (encrypted) throw new Error(t('ce document est protégé'));
  if (signatures) throw new Error(t('ce document est signé, et le chiffrement déferait ses signatures'));
  // The password only bars opening: whoever has it may do everything, so there is no owner
  // password to set.
  const security = { userPassword, ownerPassword: '', permissions: ALL_PERMISSIONS };
  return inCreationWorker(signal, 'encryptPdf', [bytes], security);
}

/**
 * True only if a reader has to type a password to see the document. A PDF that is encrypted just
 * to restrict rights opens with the empty password and gives false.
 */
async function asksForPassword(bytes: Uint8Array) {
  if (!(await mayBeEncrypted(bytes))) return false;
  const encryption = await encryptionOf(bytes, createPauses());
  // Encryption for certificates has another filter and asks for no password. With the scope
  // "attachments" the pages themselves stay readable.
  if (encryption?.filter !== 'Standard' || encryption.scope === 'attachments') return false;
  const { unlockWith } = await import('../../../../core/pdf/encryption/passwords');
  return !unlockWith(encryption, '');
}

/** What can't be converted stays as it is. */
async function convert(app: ActionWindow, drafts: readonly Draft[], profileId: string) {
  // A copy, in which each converted piece replaces its draft at the same position, so that the
  // order chosen by the user stays.
  const pieces = [...drafts];
  const others = drafts.filter(draft => !isNamedPdf(draft));
  const kept: string[] = [];
  const lost: string[] = [];
  const unfinished: string[] = [];
  for await (const [index, pdf] of convertEach(app, others)) {
    const draft = others[index] as Draft;
    // A failed conversion arrives as a value and is not thrown, so the loop goes on with the other
    // pieces.
    if (pdf instanceof Error) {
      kept.push(draft.name);
      continue;
    }
    lost.push(missingParts([pdf]));
    const { file, trouble } = await finishCreated(app, pdf, profileId);
    unfinished.push(trouble);
    // `lockPieces` saw this piece before it was a PDF, so whether it asks for a password can only
    // be found out here.
    const lock = (await asksForPassword(file.bytes)) && { ownPassword: true };
    // `index` counts in `others`, not in `drafts`. With a.pdf, b.docx and c.png, index 1 is c.png,
    // which `indexOf` finds at position 2. This works by identity: `others` holds the same
    // objects.
    pieces[drafts.indexOf(draft)] = { ...draft, name: file.name, bytes: file.bytes, ...lock };
  }
  const list = kept.join(', ');
  return {
    pieces,
    notes: [list && t('Gardés tels quels (conversion impossible) : {list}.', { list }), ...lost, ...unfinished],
  };
}

async function sign(app: ActionWindow, drafts: readonly Draft[], { form, signer }: EnvelopeOrder) {
  const { signaturePlan: plan } = form;
  // Without a plan or a signer the pieces pass through untouched.
  if (!plan || !signer) return { pieces: drafts, untimed: '' };
  const { signing } = app.platform;
  const choices = { form: withPlan(startingForm(), plan, []), source: signer, at: null };
  const pieces: Draft[] = [];
  const untimed: string[] = [];

  async function signPiece(pdf: Uint8Array) {
    // What the PDF already carries decides whether it can be signed at all, and whether the
    // certification of the plan may still apply.
    const { certification, signatures, encrypted } = await signing.signatureTargets(pdf);
    if (encrypted) throw new Error(t('ce document est protégé'));
    if (certification === 1) throw new Error(t('ce document est certifié sans aucune modification permise'));
    // A certification has to be the first signature.
    return signing.signPdf({
      ...signatureChoices({ ...choices, certify: signatures ? 0 : (plan?.certify ?? 0) }),
      pdf,
    });
  }

  for (const [at, draft] of drafts.entries()) {
    const { name } = draft;
    // Only PDFs are signed. Other files are passed on in their place, so the order holds.
    if (!isNamedPdf(draft)) {
      pieces.push(draft);
      continue;
    }
    app.track(() => t('Signature de {name}…', { name }))(at, drafts.length);
    const signed = await unlessAborted(app.signal, signPiece(draft.bytes)).catch(error => {
      app.signal.throwIfAborted();
      throw new Error(t('{name} : signature impossible ({x})', { name, x: describeLoadError(error) }));
    });
    pieces.push({ ...draft, bytes: signed.bytes });
    // A missing timestamp doesn't undo the signature: the piece is kept, and its name goes into
    // the note.
    if (signed.timestampError !== undefined) untimed.push(name);
  }
  const list = untimed.join(', ');
  return { pieces, untimed: list && t('Signés sans horodatage (le serveur n’a pas répondu) : {list}.', { list }) };
}

/** The file shown first may have got another name on its way. */
function finalLayout(form: EnvelopeForm, pieces: readonly Draft[], tree: boolean): PortfolioLayout {
  // In the form, `initial` is the id of a piece; the finished layout needs an attachment id, made
  // from the piece as it is now. If no piece has that id any more, no file is named as the first.
  const { initial, ...layout } = layoutOf(form);
  const first = pieces.find(({ id }) => id === initial);
  return compact({ ...layout, tree, initial: first && attachmentId(first) });
}
