/*
 * Serves two commands with one dialog: the format 'rtf' fixes the file type, and any other leaves
 * it to be chosen when saving.
 */
import type { ExportHostProps } from '../whileExporting';
import { exportWordPerfect } from './exportWordPerfect';
import { WordPerfectDialog } from './WordPerfectDialog';

export default function WordPerfectHost({ app, format, ...props }: ExportHostProps<'wordPerfect' | 'rtf'>) {
  const only = format === 'rtf' ? format : undefined;
  return <WordPerfectDialog {...props} only={only} onExport={choice => exportWordPerfect(app, only, choice)} />;
}
