/*
 * Edits one text of an entry in place and hands the result to the matching action. The same field
 * serves name and description; `what` chooses label, text and action.
 */
import type { Attachment } from '../../../core/document/attachment';
import { t } from '../../i18n';
import { useAppWindow } from '../../window/hooks';
import { InlineField } from '../kit/controls/InlineField';
import { describeAttached, renameAttached } from './attachmentActions';

interface EntryFieldProps {
  file: Attachment;
  what: 'name' | 'description';
  onDone(byKey: boolean): void;
}

/** Types the name or the description of an entry anew. */
export function EntryField({ file, what, onDone }: EntryFieldProps) {
  const app = useAppWindow();
  const { name, description = '' } = file;
  const isName = what === 'name';
  return (
    <InlineField
      label={isName ? t('Nouveau nom de {name}', { name }) : t('Description de {name}', { name })}
      placeholder={isName ? '' : t('Description (ex. Plan cadastral)')}
      text={isName ? name : description}
      onDone={(typed, byKey) => {
        // The field is closed first, since the change itself is asynchronous. An undefined text
        // means that there is nothing to write; an empty one is still passed on.
        onDone(byKey);
        if (typed !== undefined) void (isName ? renameAttached : describeAttached)(app, file, typed);
      }}
    />
  );
}
