import { exportText } from './exportText';
import { WordExportDialog } from './WordExportDialog';
import type { ExportHostProps } from './whileExporting';

export default function WordExportHost({ app, format, ...props }: ExportHostProps<'word' | 'text'>) {
  return <WordExportDialog {...props} kind={format} onExport={choice => exportText(app, format, choice)} />;
}
