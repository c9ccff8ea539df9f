import type { TagQuestion } from '../../../core/accessibility/tags/tagQuestion';
import type { FileOrder, FileToBuild, NumberPages } from '../../../core/batch/building/fileToBuild';
import type { BuildOptions, BuildResult, ProgressKind } from '../../../core/build/build';
import type { Part } from '../../../core/build/buildParts';
import type { CombineFile, CombineOptions } from '../../../core/build/combineFiles';
import type { AccessibilityFacts } from '../../../core/checker/checkAccessibility';
import type { CheckResult } from '../../../core/checker/checkResult';
import type { SanitizeInventory } from '../../../core/cleaning/sanitizing';
import type { SummaryPdfOptions } from '../../../core/comments/summary/sheets/commentSummaryPdf';
import type { SummaryPage } from '../../../core/comments/summary/sheets/layoutSheets';
import type { PageRef } from '../../../core/document/pageRef';
import type { Rect } from '../../../core/geometry/geometry';
import type { DownsampleOptions } from '../../../core/reduction/reduction';
import type { TaggedFigure } from '../../../core/structure/readStructure';
import type { VersionsQuestion } from '../versions/answerVersions';

/** The worker brings the rest itself. */
export type AskedOptions = Omit<BuildOptions, 'pictures' | 'codec' | 'drawThumbnails'>;
/** The pictures and files that the records name come before the order, as its files do. */
type SentOptions = Omit<AskedOptions, 'onStep' | 'onProgress' | 'binaries'>;

/** The pictures that tags of our own name, and the document in which they can be drawn if there are any. */
export interface BuiltFigures {
  figures: TaggedFigure[];
  bytes?: Uint8Array;
}

/** What can be asked about the document that a build would write, each with its answer. */
export interface AboutBuilt {
  tags: { question: TagQuestion; answer: Uint8Array[] };
  /** What nobody sees of it. */
  inventory: { question: undefined; answer: SanitizeInventory };
  /** What keeps people who don't see it from reading it. */
  accessibility: { question: AccessibilityFacts; answer: CheckResult[] };
  figures: { question: undefined; answer: BuiltFigures };
}
export type Subject = keyof AboutBuilt;

type Asking = {
  [About in Subject]: {
    type: 'ask';
    about: About;
    question: AboutBuilt[About]['question'];
    pages: readonly PageRef[];
    options: SentOptions;
  };
}[Subject];

/** A file as the rendering engine has read it. What its pages are made of is sent before the order. */
interface ReadPages extends Pick<FileToBuild, 'structure'> {
  pages: readonly PageRef[];
  options: SentOptions & Required<Pick<SentOptions, 'extras'>>;
}

export type BuildOrder =
  /** One file of a batch; with `read`, as the rendering engine has read it. */
  | { type: 'file'; order: FileOrder; password?: string | undefined; read?: ReadPages | undefined }
  /** The number of pages of the one file; 0 when that can't be told. */
  | { type: 'count'; password: string | undefined }
  | { type: 'largestPicture' }
  | { type: 'build'; pages: readonly PageRef[]; options: SentOptions }
  | { type: 'parts'; parts: readonly Part[]; options: SentOptions }
  | Asking
  /** The sizes of the pages of the one file. */
  | { type: 'measure'; password: string | undefined; isProtected: boolean }
  /** Where the one file still holds what was removed from it. */
  | { type: 'traces'; removed: readonly string[]; fileName: string; password: string | undefined }
  /** About what the one file holds of earlier versions. */
  | { type: 'versions'; question: VersionsQuestion }
  /** The pictures of the one file are brought down to a lower resolution. */
  | { type: 'downsample'; options: DownsampleOptions; password: string | undefined }
  /** The bytes are those of the files that came before, by their ranks. */
  | { type: 'combine'; files: readonly Omit<CombineFile, 'bytes'>[]; options: Omit<CombineOptions, 'onStep'> }
  /** A summary of the comments on these pages, which the one file has; without pages there is no file. */
  | { type: 'commentSummary'; pages: readonly SummaryPage[]; options: Omit<SummaryPdfOptions, 'onProgress'> };

/** Draws what a page shows itself, with the zones black. */
export type DrawPage = (page: PageRef, zones: readonly Rect[]) => Promise<ImageBitmap>;

/** What the worker of builds asks of its page. */
export interface BuildPage {
  onStep(text: string): Promise<void>;
  onProgress(done: number, total: number, what?: ProgressKind): Promise<void>;
  pagePicture: DrawPage;
  numberPages: NumberPages;
  takePart(part: BuildResult): Promise<void>;
  /** Of these, the ones that are in a dictionary. */
  knownWords(words: readonly string[]): Promise<readonly string[]>;
}
