import { type Appended, appendRevision } from '../../../core/revisions/appendRevision';
import { type ChangesSince, changesSince } from '../../../core/revisions/changesSince';
import { listRevisions, type SavedVersion } from '../../../core/revisions/listRevisions';
import { withoutPast } from '../../../core/revisions/withoutPast';

/** The file comes as "file". */
export interface AboutVersions {
  list: { question: { password?: string | undefined }; answer: SavedVersion[] };
  /** What is to follow the file comes as "next". */
  append: { question: { label: string; keepsSignatures?: boolean }; answer: Appended };
  /** For those who are not to read what the document once was. */
  present: { question: { password?: string | undefined }; answer: Uint8Array | undefined };
  changes: { question: { signedLength: number; password?: string | undefined }; answer: ChangesSince };
}

export type VersionsQuestion = {
  [About in keyof AboutVersions]: { about: About } & AboutVersions[About]['question'];
}[keyof AboutVersions];

const NOTHING = new Uint8Array();

/** In the worker. */
export function answerVersions(files: ReadonlyMap<string, Uint8Array>, question: VersionsQuestion) {
  const file = files.get('file') ?? NOTHING;
  if (question.about === 'list') return listRevisions(file, question.password);
  if (question.about === 'present') return withoutPast(file, question.password);
  if (question.about === 'changes') return changesSince(file, question.signedLength, question.password);
  return appendRevision(file, files.get('next') ?? NOTHING, question.label, question);
}
