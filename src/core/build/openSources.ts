import { type PageRef, sourceIdsOf } from '../document/pageRef';
import { applyGroups, chooseGroups } from '../forms/file/formGroups';
import { prepareForm } from '../forms/file/rebuildAcroForm';
import { hasLockedAttachments, openPdf } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { atOnce } from '../pdf/steps';
import { PasswordError } from '../protection/passwordError';
import type { Build, BuildOptions, Sources } from './build';

/** By source id. They are ready to be copied, and nothing changes them any more. */
export type OpenedFiles = ReadonlyMap<string, PDFDocument>;

/** Opens the files that make the document, in the order in which they were opened. */
export async function openSources(
  files: Sources,
  records: readonly PageRef[],
  { passwords, formGroups }: BuildOptions,
  step: Build['step'],
): Promise<OpenedFiles> {
  const ids = sourceIdsOf(records, files.keys());
  const docs = new Map<string, PDFDocument>();
  for (const [index, id] of ids.entries()) {
    const bytes = files.get(id);
    if (!bytes) throw new Error(`Source introuvable : ${id}`);
    step(`lecture du fichier source ${index + 1}/${files.size} (${Math.round(bytes.length / 1024)} Ko)`);
    const doc = await openSource(id, bytes, passwords?.get(id));
    prepareForm(doc);
    docs.set(id, doc);
  }
  const all = [...docs.values()];
  const groups = formGroups ? ids.map(id => formGroups.get(id)) : atOnce(chooseGroups(all));
  atOnce(applyGroups(all, groups));
  return new Map([...files.keys()].flatMap(id => entryOf(docs, id)));
}

const entryOf = (docs: OpenedFiles, id: string): [string, PDFDocument][] => {
  const doc = docs.get(id);
  return doc ? [[id, doc]] : [];
};

async function openSource(id: string, bytes: Uint8Array, password: string | undefined) {
  try {
    const doc = await openPdf(bytes, password);
    if (hasLockedAttachments(doc)) throw new PasswordError();
    return doc;
  } catch (error) {
    if (error instanceof PasswordError) error.sourceId = id;
    throw error;
  }
}
