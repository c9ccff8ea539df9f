/*
 * Shows a grid of symbols and inserts the one that is clicked, reporting it in a status line
 * beside the answer. If insertSymbol reports failure, the dialog closes instead.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { EditorDialogProps } from '../dialogs';
import { insertSymbol, SYMBOLS } from './symbols';

/** The dialog stays, so that several symbols can be inserted. */
export function SymbolDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  // Set only after an insertion that succeeded, so the status line never names a symbol that was
  // not put in.
  const [last, setLast] = useState('');
  const said = last ? t('Inséré : {last}', { last }) : t('Un clic insère le symbole au point d’insertion.');
  return (
    <Dialog title={t('Insérer un symbole')} onClose={onClose} aside={<span role="status">{said}</span>}>
      <div className="symbol-grid">
        {SYMBOLS.map(symbol => (
          <button
            key={symbol}
            type="button"
            title={symbol}
            onClick={() => (insertSymbol(app, symbol) ? setLast(symbol) : onClose())}
          >
            {symbol}
          </button>
        ))}
      </div>
    </Dialog>
  );
}
