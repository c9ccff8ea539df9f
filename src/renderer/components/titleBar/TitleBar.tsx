import './TitleBar.css';
import { t } from '../../i18n';
import { windowTitle } from '../../state/frame/frame';
import { hasUnsaved } from '../../state/typing/typing';
import { useSlice } from '../../window/hooks';
import { QuickAccessBar } from './QuickAccessBar';

/** The system draws its own buttons over the right end. */
export function TitleBar() {
  const title = useSlice(windowTitle);
  const dirty = useSlice(hasUnsaved);
  return (
    <header className="title-bar">
      <AppLogo />
      <QuickAccessBar />
      <h1>
        {dirty && <span title={t('Modifications non enregistrées')}>• </span>}
        {title ? `${title} — Ostrel PDF` : 'Ostrel PDF'}
      </h1>
    </header>
  );
}

/** The page of the program's icon, light, for the dark title bar. */
const AppLogo = () => (
  <svg className="app-logo" viewBox="0 0 18 18" aria-hidden="true">
    <path d="M4 1h6.5L16 6.5V15a2 2 0 0 1-2 2H4a2 2 0 0 1-2-2V3a2 2 0 0 1 2-2Z" fill="currentcolor" />
    <path d="M10 1h.5L16 6.5V7h-4.5A1.5 1.5 0 0 1 10 5.5Z" fill="#f2a33a" />
    <path d="M5 10.5h8m-8 3h5" stroke="var(--titlebar-bg)" />
  </svg>
);
