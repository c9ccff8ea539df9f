import { joinBytes } from '../../shared/joinBytes';
import { catalogOf } from '../forms/signatureFields';
import { t } from '../i18n';
import { appendUpdate, type UpdatedObject } from '../pdf/file/appendUpdate';
import { asStream, dictAt, itemsAt, listAt, setEntry } from '../pdf/objects';
import { lastXref, openPdf } from '../pdf/openPdf';
import { PDFDict, type PDFDocument, type PDFObject, PDFRef } from '../pdf/pdflib';
import { streamBytes } from '../pdf/streams/streamBytes';
import { sameBytes } from '../pdf/strings';

/** What proves the signatures of a document when nobody can be asked any more (ISO 32000-2, 12.8.4.3). */
export interface SecurityStore {
  certificates: readonly Uint8Array[];
  /** The whole answers of authorities. */
  ocsps: readonly Uint8Array[];
  /** Their lists of revoked certificates. */
  crls: readonly Uint8Array[];
}

const KEYS = { certificates: 'Certs', ocsps: 'OCSPs', crls: 'CRLs' } as const;

/** What is unreadable is left out. */
export function readSecurityStore({ catalog }: PDFDocument): SecurityStore {
  const store = dictAt(catalog, 'DSS');
  const read = (key: string) => (listAt(store, key) ?? []).flatMap(item => bytesOf(item) ?? []);
  return { certificates: read(KEYS.certificates), ocsps: read(KEYS.ocsps), crls: read(KEYS.crls) };
}

function bytesOf(item: PDFObject | undefined): Uint8Array | undefined {
  try {
    const stream = asStream(item);
    return stream && streamBytes(stream);
  } catch {
    return undefined;
  }
}

/** Adds to a signed file without changing a byte of it. What the store has already, by other programs too, stays. */
export async function addToSecurityStore(pdf: Uint8Array, additions: SecurityStore): Promise<Uint8Array> {
  const doc = await openPdf(pdf);
  if (!lastXref(doc)) throw new Error(t('Fichier signé inattendu : informations de validation impossibles à ajouter.'));
  const { context } = doc;
  const { dict: catalog, holder } = catalogOf(doc);
  if (!(holder instanceof PDFRef)) throw new Error(t('Document sans catalogue.'));

  const objects = new Map<PDFRef, UpdatedObject>([[holder, catalog]]);
  function add(object: PDFObject) {
    const ref = context.register(object);
    objects.set(ref, object);
    return ref;
  }
  const existing = readSecurityStore(doc);
  const old = dictAt(catalog, 'DSS');
  const store = old ? old.clone() : PDFDict.withContext(context);
  setEntry(store, 'Type', 'DSS');
  for (const [part, key] of Object.entries(KEYS) as [keyof SecurityStore, string][]) {
    // Revocation lists may be long, and those who sign after one another share them.
    const more = additions[part].filter(bytes => !existing[part].some(known => sameBytes(known, bytes)));
    setEntry(store, key, [...itemsAt(old, key), ...more.map(bytes => add(context.flateStream(bytes)))]);
  }
  setEntry(catalog, 'DSS', add(store));
  return joinBytes([pdf, appendUpdate(pdf, doc, objects).bytes]);
}
