// What a document can be measured by.

/** Of PDF/A (ISO 19005), in the order in which every list shows them. */
export const PDFA_LEVELS = ['1b', '1a', '2b', '2u', '2a', '3b', '3u', '3a', '4', '4f'] as const;
export type PdfALevel = (typeof PDFA_LEVELS)[number];

/** Copies never have what the last one is for: the films and scenes of engineers. */
export const CHECKED_LEVELS = [...PDFA_LEVELS, '4e'] as const;
export type CheckedLevel = (typeof CHECKED_LEVELS)[number];

export const DEFAULT_PDFA_LEVEL: PdfALevel = '2b';

/** The letter is in upper case, and empty for plain PDF/A-4. */
export const pdfaPartOf = (level: CheckedLevel) => ({
  part: Number(level[0]),
  conformance: (level[1] ?? '').toUpperCase(),
});

/** An accessible level, or PDF/UA. */
export const needsTags = ({ pdfa, pdfua }: { pdfa?: PdfALevel | null; pdfua?: boolean }) =>
  !!pdfua || (!!pdfa && pdfaPartOf(pdfa).conformance === 'A');

/** PDF/A-1 doesn't allow for a declaration of PDF/UA-1, and PDF/A-4 is for PDF 2.0, on which that doesn't build. */
export const allowsPdfUa = (level: PdfALevel) => ['2', '3'].includes(level[0] as string);

/** For the header of a file. */
export const versionOf = (level: PdfALevel) => ({ 1: '1.4', 4: '2.0' })[pdfaPartOf(level).part] ?? '1.7';

/** For printers (ISO 15930), engineers (ISO 24517-1) and the United States patent office, in the order of every list. */
export const PRINT_STANDARDS = ['X-1a', 'X-3', 'X-4', 'X-4p', 'X-5g', 'X-5pg', 'E-1', 'USPTO'] as const;
export type PrintStandard = (typeof PRINT_STANDARDS)[number];

export interface StandardInfo {
  label: string;
  /** What a file says that it is. */
  declared?: string;
  /** For the header of a copy. */
  pdf: string;
}

export const STANDARD_INFO: Readonly<Record<PrintStandard, StandardInfo>> = {
  'X-1a': { label: 'PDF/X-1a:2003', declared: 'PDF/X-1a:2003', pdf: '1.4' },
  'X-3': { label: 'PDF/X-3:2003', declared: 'PDF/X-3:2003', pdf: '1.4' },
  'X-4': { label: 'PDF/X-4', declared: 'PDF/X-4', pdf: '1.6' },
  'X-4p': { label: 'PDF/X-4p', declared: 'PDF/X-4p', pdf: '1.6' },
  'X-5g': { label: 'PDF/X-5g', declared: 'PDF/X-5g', pdf: '1.6' },
  'X-5pg': { label: 'PDF/X-5pg', declared: 'PDF/X-5pg', pdf: '1.6' },
  'E-1': { label: 'PDF/E-1', declared: 'PDF/E-1', pdf: '1.6' },
  USPTO: { label: 'USPTO (EFS-Web)', pdf: '1.6' },
};

export type Standard = `A-${CheckedLevel}` | PrintStandard | 'UA-1';

/** Standards that have their rules in common. */
export type Family = 'A-1' | 'A-2' | 'A-3' | 'A-4' | 'X-1a' | 'X-3' | 'X-4' | 'E-1' | 'USPTO' | 'UA-1';

export function familyOf(standard: Standard): Family {
  if (standard.startsWith('A-')) return standard.slice(0, 3) as Family;
  return /^X-[45]/.test(standard) ? 'X-4' : (standard as Family);
}

/** The letter of a level of PDF/A: each also asks what the ones before it ask. */
export const conformanceOf = (standard: Standard) => (/^A-[123]([bua])/.exec(standard)?.[1] ?? 'b') as 'b' | 'u' | 'a';
