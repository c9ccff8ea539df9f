/*
 * Puts a field in place of a portfolio cell. Names and descriptions go to `EntryField`; other
 * kinds are typed here and handed to `setValue`.
 */
import type { PortfolioField } from '../../../../core/attachments/portfolio';
import type { Attachment } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { InlineField } from '../../kit/controls/InlineField';
import { EntryField } from '../EntryField';
import { typedText } from './cellText';
import { setValue } from './portfolioActions';

interface CellFieldProps {
  file: Attachment;
  field: PortfolioField;
  /**
   * `byKey` tells the list whether to give the focus back to the row.
   */
  onDone(byKey: boolean): void;
}

/** Types what a file has in a column anew. */
export function CellField({ file, field, onDone }: CellFieldProps) {
  const app = useAppWindow();
  const { kind, label } = field;
  if (kind === 'name' || kind === 'description') return <EntryField file={file} what={kind} onDone={onDone} />;
  const before = typedText(file, field);
  return (
    <InlineField
      label={t('{label} de {name}', { label, name: file.name })}
      placeholder={kind === 'date' ? t('JJ/MM/AAAA') : ''}
      text={before}
      onDone={(typed, byKey) => {
        // The field closes first, whatever was typed. Text that is undefined or the same as before
        // changes nothing in the document.
        onDone(byKey);
        if (typed !== undefined && typed !== before) void setValue(app, file, field, typed);
      }}
    />
  );
}
