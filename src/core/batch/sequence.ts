import { byText } from '../../shared/byText';
import { newId } from '../../shared/newId';
import type { SanitizeOptions } from '../cleaning/sanitizing';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import type { Overlay } from '../decorations/overlays';
import type { WatermarkSettings } from '../decorations/watermark';
import type { BatchOutput } from '../document/outputs';
import { t } from '../i18n';
import type { PdfALevel, PrintStandard } from '../metadata/standard';
import type { DocumentSecurity } from '../protection/security';
import type { OptimizeLevel } from '../reduction/levels';
import type { PropertyCriterion } from '../search/fileHits';
import type { RedactPatternId } from '../search/redactPatterns';
import type { SignatureRequest } from '../signing/request';
import type { ColorProfileChoice } from '../standards/colors/colorProfileChoice';
import type { BatchCommand } from './batchCommands';
import type { BatchInsert } from './insertPages';
import type { ScanPreparation } from './options';
import type { BatchStamp } from './stamp';

/** What the user has chosen for a batch, as he sees it: all of it is kept, also what the output doesn't allow. */
export interface SequenceSettings {
  ocr: string | null;
  ocrAll: boolean;
  scanPrep: ScanPreparation;
  redact: {
    on: boolean;
    /** As typed, as the masks are. */
    terms: string;
    patterns: readonly RedactPatternId[];
    masks: string;
    text: string;
    /** Without it the criteria are only kept. */
    advanced: boolean;
    criteria: readonly PropertyCriterion[];
  };
  applyMarks: boolean;
  insertPages: BatchInsert | null;
  headerFooter: HeaderFooterSettings | null;
  watermark: WatermarkSettings | null;
  overlay: Overlay | null;
  stamp: BatchStamp | null;
  sanitize: SanitizeOptions | null;
  optimize: OptimizeLevel | null;
  grayscale: boolean;
  removeTags: boolean;
  web: boolean;
  order: readonly BatchCommand[] | null;

  output: BatchOutput;
  pdfa: PdfALevel | null;
  standard: PrintStandard | null;
  pdfua: boolean;
  colorProfile: ColorProfileChoice | null;
  /** Of a creation profile; empty for none. */
  profileId: string;

  combine: boolean;
  /** `combine` for formats other than PDF. */
  combineOther: boolean;
  /** Of these, the first one that is set counts; without any, `folder`. */
  mail: boolean;
  askEach: boolean;
  sameFolder: boolean;
  folder: string | null;
  prefix: string;
  suffix: string;
  overwrite: boolean;
}

/** All that is chosen for a run. Password and signature are given anew each time, and never kept. */
export interface BatchChoices {
  settings: SequenceSettings;
  security: DocumentSecurity | null;
  signature: Omit<SignatureRequest, 'pdf'> | null;
}

/** Kept under a name. */
export interface BatchSequence {
  id: string;
  name: string;
  settings: SequenceSettings;
  /** Protection and signature were chosen. Their passwords and certificate aren't kept: the user gives them again. */
  protect: boolean;
  sign: boolean;
  /** An ISO date. */
  saved: string;
}

export const DEFAULT_SEQUENCE: Readonly<SequenceSettings> = {
  ocr: null,
  ocrAll: false,
  scanPrep: { straighten: false, orient: false, clean: false, removeBlank: false },
  redact: {
    on: false,
    terms: '',
    patterns: ['phone', 'email', 'iban', 'nir', 'card'],
    masks: '',
    text: '',
    advanced: false,
    criteria: [],
  },
  applyMarks: false,
  insertPages: null,
  headerFooter: null,
  watermark: null,
  overlay: null,
  stamp: null,
  sanitize: null,
  optimize: null,
  grayscale: false,
  removeTags: false,
  web: false,
  order: null,
  output: 'pdf',
  pdfa: null,
  standard: null,
  pdfua: false,
  colorProfile: null,
  profileId: '',
  combine: false,
  combineOther: false,
  mail: false,
  askEach: false,
  sameFolder: false,
  folder: null,
  prefix: '',
  suffix: '',
  overwrite: false,
};

const LONGEST_NAME = 60;

export const sequenceName = (typed: string) => typed.replace(/\s+/g, ' ').trim().slice(0, LONGEST_NAME).trim();

type Sequences = readonly BatchSequence[];

const hasName = (name: string) => (sequence: BatchSequence) => sequence.name.toLowerCase() === name.toLowerCase();
const sorted = (sequences: Sequences) => sequences.toSorted((a, b) => byText(a.name, b.name));

function givenName(typed: string): string {
  const name = sequenceName(typed);
  if (!name) throw new Error(t('Donnez un nom à la séquence.'));
  return name;
}

/** In the place of the one with its name, whatever its capitals. */
export function saveSequence(
  sequences: Sequences,
  typed: string,
  { settings, security, signature }: BatchChoices,
  now = new Date(),
): Sequences {
  const name = givenName(typed);
  const existing = sequences.find(hasName(name));
  const saved: BatchSequence = {
    id: existing?.id ?? newId('seq-'),
    name,
    settings,
    protect: !!security,
    sign: !!signature,
    saved: now.toISOString(),
  };
  return sorted([...sequences.filter(sequence => sequence !== existing), saved]);
}

export function renameSequence(sequences: Sequences, id: string, typed: string): Sequences {
  const name = givenName(typed);
  if (sequences.filter(hasName(name)).some(sequence => sequence.id !== id))
    throw new Error(t('Une séquence s’appelle déjà « {clean} ».', { clean: name }));
  return sorted(sequences.map(sequence => (sequence.id === id ? { ...sequence, name } : sequence)));
}
