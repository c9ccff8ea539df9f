import { DEFAULT_PDFA_LEVEL, PDFA_LEVELS } from '../../../core/metadata/standard';
import { storedWord } from '../storage/storage';

/** The level that the user has chosen last for a copy. */
export const storedPdfALevel = storedWord('quorvin-pdf.pdfa-level', [DEFAULT_PDFA_LEVEL, ...PDFA_LEVELS]);
