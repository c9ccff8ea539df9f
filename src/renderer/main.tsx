import './look/look.css';
// Listens from the start: other pages may tell it of a choice before any feature asks.
import './state/storage/sessionChoices';
import { startTransition } from 'react';
import { createRoot } from 'react-dom/client';
import { setFontSource } from '../core/systemFonts/systemFonts';
import { App } from './App';
import { askAhead } from './components/files/opening/openDocuments';
import { ErrorBoundary } from './failure/ErrorBoundary';
import { lang, storedLanguage } from './i18n';
import { applyTheme, loadTheme } from './look/theme';
import { prepareOpening } from './pdf/opening/openSource';
import { createDesktopPlatform } from './platform/platform';
import { plugTextSources } from './text/plugTextSources';

document.documentElement.lang = lang;
applyTheme(loadTheme());

const root = document.getElementById('root');
if (root && window.desktop) {
  prepareOpening();
  const platform = askAhead(createDesktopPlatform());
  platform.language.sync(storedLanguage());
  setFontSource(platform.fonts.read, platform.fonts.readFor);
  plugTextSources();
  const tabs = await platform.tabs.list().catch(() => undefined);
  // In small steps: between them the engine opens the first document.
  startTransition(() =>
    createRoot(root).render(
      <ErrorBoundary>
        <App platform={platform} tabs={tabs} />
      </ErrorBoundary>,
    ),
  );
}
