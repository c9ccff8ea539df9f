import { compact } from '../../../shared/compact';
import { isRecord, textOrNone } from '../../../shared/json';
import { readStoredJson, storedWord, writeStoredJson } from '../storage/storage';

/** How the user has signed last on this workstation. */
export interface SignChoice {
  /** Where the certificate comes from: the system with its cards, or a file. */
  source: 'windows' | 'file';
  /** Of the system's certificate. */
  thumbprint?: string;
  visible: boolean;
  /** Of the handwritten signature. */
  imageId?: string;
}

const CHOICE = 'quorvin-pdf.signature.choix';

export function loadSignChoice(): SignChoice {
  const stored = readStoredJson(CHOICE);
  const { source, thumbprint, visible, imageId } = isRecord(stored) ? stored : {};
  return compact({
    source: source === 'file' ? 'file' : 'windows',
    thumbprint: textOrNone(thumbprint),
    visible: visible !== false,
    imageId: textOrNone(imageId),
  });
}

export const saveSignChoice = (choice: SignChoice) => writeStoredJson(CHOICE, choice);

/** Whether what proves a signature for years is added to it. */
export type LongTermChoice = 'ask' | 'always' | 'never';

export const { load: loadLongTermChoice, save: saveLongTermChoice } = storedWord<LongTermChoice>('quorvin-pdf.ltv', [
  'ask',
  'always',
  'never',
]);

/** Where the signed document goes: to its own file, or to another one. */
export type SignedFile = 'same' | 'new';

export const { load: loadSignedFile, save: saveSignedFile } = storedWord<SignedFile>('ostrel.signature.enregistrer', [
  'new',
  'same',
]);
