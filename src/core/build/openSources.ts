import { groupBy } from '../../shared/groupBy';
import { type PageRef, sourceIdsOf } from '../document/pageRef';
import { applyGroups, chooseGroups } from '../forms/file/formGroups';
import { prepareForm } from '../forms/file/rebuildAcroForm';
import { PasswordError } from '../pdf/encryption/passwordError';
import { openPdf, requireAttachments } from '../pdf/openPdf';
import type { PDFDocument } from '../pdf/pdflib';
import { atOnce } from '../pdf/steps';
import type { Build, BuildOptions, Sources } from './build';

/** By source id. They are ready to be copied, and nothing changes them any more. */
export type OpenedFiles = ReadonlyMap<string, PDFDocument>;

/** Opens the files that make the document. They stay in the order in which the user opened them. */
export async function openSources(
  files: Sources,
  records: readonly PageRef[],
  { passwords, formGroups, isPrint }: BuildOptions,
  step: Build['step'],
): Promise<OpenedFiles> {
  const ids = sourceIdsOf(records, files.keys());
  const docs = new Map<string, PDFDocument>();
  for (const [index, id] of ids.entries()) {
    const bytes = files.get(id);
    if (!bytes) throw new Error(`Source introuvable : ${id}`);
    step(`lecture du fichier source ${index + 1}/${files.size} (${Math.round(bytes.length / 1024)} Ko)`);
    docs.set(id, await openSource(id, bytes, passwords?.get(id), isPrint));
  }
  readySources(docs, formGroups, records);
  const opened = [...files.keys()].filter(id => docs.has(id));
  return new Map(opened.map(id => [id, docs.get(id) as PDFDocument]));
}

/** Readies files just opened to be one document, of all their pages or of `records`. Without `formGroups`, those are chosen here. */
export function readySources(docs: OpenedFiles, formGroups?: BuildOptions['formGroups'], records?: readonly PageRef[]) {
  const all = [...docs.values()];
  const shown = records && groupBy(records, page => page.sourceId);
  const choose = () =>
    chooseGroups(
      Array.from(docs, ([id, doc]) => {
        return { doc, pages: shown && new Set(shown.get(id)?.map(page => page.pageIndex)) };
      }),
    );
  const groups = formGroups ? Array.from(docs.keys(), id => formGroups.get(id)) : atOnce(choose());
  atOnce(applyGroups(all, groups));
}

/** `look` sees the document as its file has it. */
export async function openSource(
  id: string,
  bytes: Uint8Array,
  password: string | undefined,
  isPrint = false,
  look?: (doc: PDFDocument) => Promise<void>,
) {
  try {
    const doc = await openPdf(bytes, password);
    if (!isPrint) requireAttachments(doc);
    await look?.(doc);
    prepareForm(doc, isPrint);
    return doc;
  } catch (error) {
    if (error instanceof PasswordError) error.sourceId = id;
    throw error;
  }
}
