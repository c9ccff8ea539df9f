import { compact } from '../../shared/compact';
import { isRecord } from '../../shared/json';
import { readStored, readStoredJson, writeStored, writeStoredJson } from './storage';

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

const textIn = (value: unknown) => (typeof value === 'string' && value ? value : undefined);

export function loadSignChoice(): SignChoice {
  const stored = readStoredJson(CHOICE);
  const { source, thumbprint, visible, imageId } = isRecord(stored) ? stored : {};
  return compact({
    source: source === 'file' ? 'file' : 'windows',
    thumbprint: textIn(thumbprint),
    visible: visible !== false,
    imageId: textIn(imageId),
  });
}

export const saveSignChoice = (choice: SignChoice) => writeStoredJson(CHOICE, choice);

/** Whether what proves a signature for years is added to it. */
export type LongTermChoice = 'ask' | 'always' | 'never';

const LONG_TERM = 'quorvin-pdf.ltv';

export function loadLongTermChoice(): LongTermChoice {
  const stored = readStored(LONG_TERM);
  return stored === 'always' || stored === 'never' ? stored : 'ask';
}

export const saveLongTermChoice = (choice: LongTermChoice) => writeStored(LONG_TERM, choice);

/** Where the signed document goes: to its own file, or to another one. */
export type SignedFile = 'same' | 'new';

const SIGNED_FILE = 'ostrel.signature.enregistrer';

export const loadSignedFile = (): SignedFile => (readStored(SIGNED_FILE) === 'same' ? 'same' : 'new');
export const saveSignedFile = (file: SignedFile) => writeStored(SIGNED_FILE, file);
