/*
 * Lists what can be asked about the versions in a file, with the answer to each, and answers it
 * from the files sent along. The field about selects the core function.
 */
import type { PackedImage } from '../../../core/redaction/pictures';
import { type Appended, appendRevision } from '../../../core/revisions/appendRevision';
import { type ChangesSince, changesSince } from '../../../core/revisions/changesSince';
import { listRevisions, type SavedVersion } from '../../../core/revisions/listRevisions';
import { withoutPast } from '../../../core/revisions/withoutPast';
import type { Circumstances } from '../../../core/signing/revisions/changesAfter';

/** The file comes as "file". */
export interface AboutVersions {
  list: { question: { password?: string | undefined }; answer: SavedVersion[] };
  /** What is to follow the file comes as "next". */
  append: { question: { label: string; keepsSignatures?: boolean }; answer: Appended };
  /** For those who are not to read what the document once was. */
  present: { question: { password?: string | undefined }; answer: Uint8Array | undefined };
  changes: {
    question: { signedLength: number } & Omit<Circumstances, 'unpack'>;
    answer: ChangesSince;
  };
}

/**
 * One union member for each key, so that checking about narrows the rest: for 'list', it is about
 * and an optional password.
 */
export type VersionsQuestion = {
  [About in keyof AboutVersions]: { about: About } & AboutVersions[About]['question'];
}[keyof AboutVersions];

/**
 * Stands in for a file that did not come, which is then read as empty.
 */
const NOTHING = new Uint8Array();

/** In the worker. */
export function answerVersions(files: ReadonlyMap<string, Uint8Array>, question: VersionsQuestion) {
  const file = files.get('file') ?? NOTHING;
  if (question.about === 'list') return listRevisions(file, question.password);
  if (question.about === 'present') return withoutPast(file, question.password);
  if (question.about === 'changes') {
    const { signedLength, ...known } = question;
    // A function can't be posted to a worker, so the question leaves unpack out and it is added
    // here. Its module loads only once a picture needs it.
    const unpack = async (image: PackedImage) => (await import('../pictures/unpackImage')).unpackImage(image);
    return changesSince(file, signedLength, { ...known, unpack });
  }
  // Only 'append' is left here, so the question has a label; it also serves as the options, for
  // keepsSignatures.
  return appendRevision(file, files.get('next') ?? NOTHING, question.label, question);
}
