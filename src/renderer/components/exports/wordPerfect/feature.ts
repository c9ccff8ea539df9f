/*
 * Registers two commands that ask for one dialog under two format names, so a single host serves
 * both. The host's module is loaded through a dynamic import.
 */
import { askExport } from '../../../state/exports/exportDialog';
import type { Feature } from '../../../window/feature';
import { lateDialog } from '../../kit/dialogs/lateDialog';
import { whileExporting } from '../whileExporting';

const WordPerfectHost = lateDialog(() => import('./WordPerfectHost'));

/** The document as an RTF or WordPerfect file. */
export const wordPerfectFeature: Feature = {
  commands: { exportWordPerfect: askExport('wordPerfect'), exportRtf: askExport('rtf') },
  dialogs: { wordPerfect: whileExporting(WordPerfectHost, 'wordPerfect', 'rtf') },
};
