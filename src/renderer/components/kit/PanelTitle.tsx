import './PanelTitle.css';
import { createContext, type ReactNode, use } from 'react';
import { t } from '../../i18n';
import { IconButton } from './controls/Button';

/** What closes the side panel, where there is one around. */
export const PanelCloseContext = createContext<(() => void) | null>(null);

/** The first line of a side panel. */
export function PanelTitle({ children }: { children: ReactNode }) {
  const close = use(PanelCloseContext);
  return (
    <header className="panel-title">
      <h2>{children}</h2>
      {close && <IconButton icon="dismiss" label={t('Fermer le volet')} onClick={close} />}
    </header>
  );
}
