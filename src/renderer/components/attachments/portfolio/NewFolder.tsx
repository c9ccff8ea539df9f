/*
 * Asks for the name of a new folder within another, and creates it through `createFolder` once
 * `nameError` has nothing to object. A refused name leaves the form open with the reason below it;
 * Escape or the cancel button closes it without creating anything.
 */
import { useState } from 'react';
import { nameError } from '../../../../core/attachments/folders';
import { childPath } from '../../../../core/document/attachment';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Button } from '../../kit/controls/Button';
import { Row, Trouble } from '../../kit/controls/fields';
import { createFolder } from './portfolioActions';

interface NewFolderProps {
  within: string;
  /** The names of the folders there. */
  taken: readonly string[];
  onClose(): void;
}

export function NewFolder({ within, taken, onClose }: NewFolderProps) {
  const app = useAppWindow();
  const [name, setName] = useState('');
  const [error, setError] = useState<string | null>(null);
  return (
    <form
      className="new-folder"
      onSubmit={event => {
        // Otherwise the browser would submit the form itself and load the page anew.
        event.preventDefault();
        const error = nameError(name, taken);
        // Set even when null, so that the reason of an earlier try goes away.
        setError(error);
        if (error) return;
        // The form closes without waiting for the folder, so whatever becomes of the creation
        // can't be shown here.
        onClose();
        void createFolder(app, childPath(within, name.trim()));
      }}
      onKeyDown={press => {
        if (press.key !== 'Escape') return;
        press.preventDefault();
        onClose();
      }}
    >
      <Row>
        <input
          // biome-ignore lint/a11y/noAutofocus: the user has asked to type here
          autoFocus
          aria-label={t('Nom du nouveau dossier')}
          placeholder={t('Nom du nouveau dossier')}
          value={name}
          onChange={event => setName(event.target.value)}
        />
        <Button type="submit">{t('Créer')}</Button>
        <Button onClick={onClose}>{t('Annuler')}</Button>
      </Row>
      <Trouble>{error}</Trouble>
    </form>
  );
}
