import { useState } from 'react';
import { t } from '../../i18n';
import { Button } from '../kit/Button';
import { Dialog } from '../kit/Dialog';
import { Field } from '../kit/fields';
import { onEnter } from '../kit/onEnter';

interface OfficePagesDialogProps {
  /** Of the documents that will be converted. */
  names: readonly string[];
  /** Those to keep of each document, such as "1-3, 8". How many there are is known only then. */
  onConvert(pages: string): void;
  onClose(): void;
}

const isPageList = (text: string) =>
  /\d/.test(text) && text.split(/[,;]/).every(item => /^\s*\d*\s*([-–—]\s*\d*\s*)?$/.test(item));

export function OfficePagesDialog({ names, onConvert, onClose }: OfficePagesDialogProps) {
  const [pages, setPages] = useState('');
  const isSound = isPageList(pages);
  const convert = () => isSound && onConvert(pages);
  const footer = (
    <>
      <Button onClick={onClose}>{t('Annuler')}</Button>
      <Button kind="primary" disabled={!isSound} onClick={convert}>
        {t('Convertir')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Office → PDF, pages choisies')} size="small" footer={footer} onClose={onClose} onEnter={convert}>
      <p className="hint">
        {names.length === 1 ? names[0] : t('{n} documents : {names}', { n: names.length, names: names.join(', ') })}
      </p>
      <Field
        label={t('Pages à garder')}
        hint={t(
          'Le document est converti en entier, puis seules ces pages sont gardées (signets et propriétés compris). Pour Excel, une page est une page imprimée de la feuille.',
        )}
      >
        <input
          type="text"
          autoFocus
          placeholder={t('ex. 1-3, 8, 10-')}
          value={pages}
          onChange={({ target }) => setPages(target.value)}
          onKeyDown={onEnter(convert)}
        />
      </Field>
    </Dialog>
  );
}
