import type { PdfALevel } from '../../metadata/standard';

/** What is asked of a copy for the archive. */
export interface ArchiveCopy {
  level: PdfALevel;
  /** The program that the file names as its maker; ours when absent. */
  creator?: string;
}

export interface PdfAExportReport {
  level: PdfALevel;
  /** Still without a program. */
  nonEmbeddedFonts: string[];
  /** Now attached to a profile. */
  cmykImages: number;
  cmykContent: boolean;
  annotationsWithoutAppearance: number;
  /** For levels u and a. */
  unicodeMissing: string[];
  fontsEmbedded: string[];
  scriptsRemoved: number;
  attachmentsRemoved: number;
  /** Comments and fields that nobody saw, or of kinds that no archive has. */
  hiddenRemoved?: number;
  protectionRemoved: boolean;
  /** They hold only in the file that was signed. */
  signaturesRemoved?: number;
  /** In PDF/A-1 only, as the next two. */
  transparenciesRemoved?: number;
  layersRemoved?: number;
  jpxImages?: number;
  /** All else in which the copy doesn't keep to its level, for the user. */
  remaining: string[];
}
