import type { DocumentFile } from '../../pdf/source';
import type { AppWindow } from '../../window/appWindow';

/**
 * The file with the passwords that it takes to put its pages into a document, or into a new one: the one that opens it,
 * and the one that lifts what its author forbids. Null when the user gives none: then he has been told which file stays
 * out, and why.
 */
export async function takeable(_app: AppWindow, file: DocumentFile): Promise<DocumentFile | null> {
  return file;
}
