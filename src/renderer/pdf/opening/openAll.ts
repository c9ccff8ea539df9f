import type { DocumentExtras } from '../../../core/document/extras';
import { isForPeople } from '../../../core/pdf/encryption/isForPeople';
import { groupForms, NO_DOCUMENT, type PresentDocument, type Replacement, type TakePages } from './formGroups';
import { type OpenedSource, openSource, type SuitsOpening } from './openSource';
import type { DocumentFile, DocumentSource } from './source';

/** A worker of the engine for each file would take a second to start on a busy computer, and some 15 MB. */
const MANY_FILES = 5;

interface OpenChoices {
  /** The document that they join. */
  present?: PresentDocument;
  replacement?: Replacement | undefined;
  take?: TakePages | undefined;
  early?: SuitsOpening | undefined;
}

/** Opens files one after the other, to be in one document. After a failure none stays open. */
export async function openAll(
  files: readonly DocumentFile[],
  { present = NO_DOCUMENT, replacement, take, early }: OpenChoices,
) {
  const opened: OpenedSource[] = [];
  try {
    for (const file of files) opened.push(await openSource(file, early, files.length >= MANY_FILES));
    await groupForms(opened, present, replacement, take);
    return opened;
  } catch (error) {
    for (const { source } of opened) void source.destroy();
    throw Object.assign(error instanceof Error ? error : new Error(String(error)), { fileIndex: opened.length });
  }
}

/** The settings of a document that is this file. */
export function withProtection(extras: DocumentExtras, { security, encryption }: DocumentSource): DocumentExtras {
  if (!security || !isForPeople(encryption)) return { ...extras, security };
  const certificates = { recipients: [], permissions: security.permissions, reopened: security };
  return { ...extras, security: null, certificates };
}
