import {
  catalogOf,
  certificationLevel,
  formFields,
  isVisible,
  type Part,
  partAt,
  rectOf,
  type SignatureField,
  signatureFieldsOf,
} from '../forms/signatureFields';
import { t } from '../i18n';
import { emptyLook } from '../pdf/emptyLook';
import { PasswordError } from '../pdf/encryption/passwordError';
import { appendUpdate, type UpdatedObject } from '../pdf/file/appendUpdate';
import { asRef, dictAt, entryAt, itemsAt, listAt, setEntry } from '../pdf/objects';
import { lastXref, openedEncryption, openPdf } from '../pdf/openPdf';
import { pageRotation } from '../pdf/pageBoxes';
import { type PDFDict, type PDFDocument, type PDFObject, type PDFPage, PDFRef } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { textString } from '../pdf/textString';
import type { SignatureRequest } from './request';
import { signatureAppearance } from './signatureAppearance';
import { fillByteRange, type PreparedSignature, signatureDictionary } from './signatureDictionary';
import type { SignatureLines } from './signatureLines';
import { applySignatureLock, type SignatureLock } from './signatureLock';

/** Printed with the page, and not to be moved. */
const PRINTED_AND_LOCKED = 132;

export interface Signer {
  name: string;
  email: string;
  date: Date;
  /** The room that his signature needs, in bytes. */
  reserved: number;
}

/** Makes the update of a file that holds a signature, all but the signature itself. */
export async function prepareSignature(request: SignatureRequest, signer: Signer): Promise<PreparedSignature> {
  const { file, doc } = await openToSign(request.pdf);
  const { context } = doc;
  const fields = formFields(doc);
  const signatures = signatureFieldsOf(doc, fields);
  requirePermission(doc, request, signatures);

  const catalog = catalogOf(doc);
  const firstNew = context.largestObjectNumber + 1;
  const signature = context.nextRef();
  const changed = new Map<PDFRef, UpdatedObject>();
  const note = ({ holder }: Part) => void changed.set(holder, context.lookup(holder) as PDFObject);

  const form = partAt(catalog, 'AcroForm') ?? createForm(catalog, note);
  setEntry(form.dict, 'SigFlags', 3);
  note(form);
  const lines = { ...signer, reason: request.reason ?? '', location: request.location ?? '' };
  const { visible } = request;
  let lock: SignatureLock | null = null;
  if (visible && 'field' in visible) {
    const target = signatures.find(({ name, signed }) => name === visible.field && !signed);
    if (!target)
      throw new Error(
        t('Le champ de signature « {target} » est introuvable ou déjà signé.', { target: visible.field }),
      );
    await drawSignature(doc, target, request, lines);
    const parts = [target.field, ...target.places.map(({ widget }) => widget)];
    lock = applySignatureLock(parts.map(({ dict }) => dictAt(dict, 'Lock')).find(Boolean), fields, note);
    // Many readers ask each widget for the signature, and not the field above it.
    for (const part of parts) {
      setEntry(part.dict, 'V', signature);
      note(part);
    }
  } else {
    const names = new Set(fields.map(({ name }) => name.split('.', 1)[0]));
    await addField(doc, form, firstFreeName(names), signature, request, lines, note);
  }
  if (request.certify) {
    setEntry(catalog.dict, 'Perms', { DocMDP: signature });
    note(catalog);
  }

  // Fonts and images become objects only now.
  await doc.flush();
  const dictionary = signatureDictionary({
    ...lines,
    format: request.format ?? 'pkcs7',
    contact: request.contact?.trim() || signer.email,
    certify: request.certify,
    lock,
    catalog: catalog.holder,
  });
  const objects = new Map<PDFRef, UpdatedObject>([[signature, dictionary], ...changed]);
  for (let number = firstNew; number <= context.largestObjectNumber; number++) {
    const ref = PDFRef.of(number);
    const object = context.lookup(ref);
    if (object && !objects.has(ref)) objects.set(ref, object);
  }
  const update = appendUpdate(file, doc, objects);
  return fillByteRange(file, update.bytes, update.placeOf(signature) - file.length);
}

/** A file whose tables are damaged can't be added to: one without signatures is written anew. */
async function openToSign(pdf: Uint8Array) {
  const doc = await openPdf(pdf).catch(error => {
    throw error instanceof PasswordError ? isProtected() : error;
  });
  if (openedEncryption(doc)) throw isProtected();
  if (lastXref(doc)) return { file: pdf, doc };
  if (signatureFieldsOf(doc).some(({ signed }) => signed))
    throw new Error(
      t('Ce fichier est endommagé : une signature ne peut pas y être ajoutée sans retirer les signatures existantes.'),
    );
  const file = await savePdf(doc);
  return { file, doc: await openPdf(file) };
}

const isProtected = () =>
  new Error(t('Signature impossible sur un PDF protégé : retirez la protection avant de signer.'));

function requirePermission(
  doc: PDFDocument,
  { certify, visible }: SignatureRequest,
  fields: readonly SignatureField[],
) {
  if (certify && fields.some(({ signed }) => signed))
    throw new Error(
      t('Ce document porte déjà une signature : la certification doit être la première signature d’un document.'),
    );
  const level = certificationLevel(doc);
  if (level === 1)
    throw new Error(
      t('Ce document est certifié sans aucune modification permise : il ne peut plus recevoir d’autre signature.'),
    );
  if (level && visible && 'page' in visible)
    throw new Error(
      t(
        'Ce document est certifié : signez dans un champ de signature prévu par son auteur, ou avec une signature invisible.',
      ),
    );
}

function createForm(catalog: Part, note: (part: Part) => void): Part {
  const { context } = catalog.dict;
  const dict = context.obj({ Fields: [] });
  const holder = context.register(dict);
  setEntry(catalog.dict, 'AcroForm', holder);
  note(catalog);
  return { dict, holder };
}

/** Wherever the field is seen: its page may have been placed twice, and the signer has clicked on either. */
async function drawSignature(
  doc: PDFDocument,
  { places }: SignatureField,
  { image, look }: SignatureRequest,
  lines: SignatureLines,
) {
  const drawings = new Map<string, PDFRef>();
  for (const { widget, page } of places) {
    const rect = rectOf(widget.dict);
    if (page === null || !isVisible(rect)) {
      if (!dictAt(widget.dict, 'AP')) giveNoLook(widget.dict);
      continue;
    }
    const sheet = doc.getPage(page);
    const form = [rect[2] - rect[0], rect[3] - rect[1], pageRotation(sheet)].join(' ');
    const drawing = drawings.get(form) ?? (await signatureAppearance(sheet, rect, lines, image, look));
    drawings.set(form, drawing);
    setEntry(widget.dict, 'AP', { N: drawing });
  }
}

async function addField(
  doc: PDFDocument,
  form: Part,
  name: string,
  signature: PDFRef,
  { visible, image, look }: SignatureRequest,
  lines: SignatureLines,
  note: (part: Part) => void,
) {
  const place = visible && 'page' in visible ? visible : undefined;
  const page: PDFPage | undefined = doc.getPages()[place?.page ?? 0];
  if (!page) throw new Error(t('Page de la signature introuvable.'));
  const dict = doc.context.obj({
    Type: 'Annot',
    Subtype: 'Widget',
    FT: 'Sig',
    T: textString(name),
    Rect: place?.rect ?? [0, 0, 0, 0],
    F: PRINTED_AND_LOCKED,
    P: page.ref,
    V: signature,
    AP: place && { N: await signatureAppearance(page, place.rect, lines, image, look) },
  });
  if (!place) giveNoLook(dict);
  const widget = doc.context.register(dict);
  append(form, 'Fields', widget, note);
  append({ dict: page.node, holder: page.ref }, 'Annots', widget, note);
}

/** PDF/A-1 wants a picture even of what isn't seen. */
function giveNoLook(widget: PDFDict) {
  setEntry(widget, 'AP', { N: widget.context.register(emptyLook(widget)) });
}

/** A list may be an object of its own: then only that one changes. A single item may stand in its place. */
function append(part: Part, key: string, item: PDFRef, note: (part: Part) => void) {
  const list = asRef(entryAt(part.dict, key));
  const items = part.dict.context.obj([...itemsAt(part.dict, key), item]);
  if (list && listAt(part.dict, key)) {
    part.dict.context.assign(list, items);
    note({ ...part, holder: list });
  } else {
    setEntry(part.dict, key, items);
    note(part);
  }
}

function firstFreeName(names: ReadonlySet<string | undefined>) {
  let number = 1;
  while (names.has(`Signature${number}`)) number++;
  return `Signature${number}`;
}
