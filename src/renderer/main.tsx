import './look/look.css';
// Listens from the start: other pages may tell it of a choice before any feature asks.
import './state/storage/sessionChoices';
import { startTransition, use } from 'react';
import { createRoot } from 'react-dom/client';
import { setCMapSource } from '../core/pdfFonts/cmapSource';
import { setFontSource } from '../core/systemFonts/systemFonts';
import { App } from './App';
import { askAhead } from './components/files/opening/openDocuments';
import { ErrorBoundary } from './failure/ErrorBoundary';
import { lang, storedLanguage } from './i18n';
import { applyTheme, loadTheme } from './look/theme';
import { prepareOpening } from './pdf/opening/openSource';
import { createDesktopPlatform } from './platform/platform';
import { fetchCMap } from './text/fetchCMap';

document.documentElement.lang = lang;
applyTheme(loadTheme());

/** The window. */
function Until({ settled }: { settled: Promise<unknown> }) {
  use(settled);
  return null;
}

const root = document.getElementById('root');
if (root && window.desktop) {
  prepareOpening();
  const { platform, underWay } = askAhead(createDesktopPlatform());
  platform.language.sync(storedLanguage());
  setFontSource(platform.fonts.read, platform.fonts.readFor);
  setCMapSource(fetchCMap);
  const tabs = await platform.tabs.list().catch(() => undefined);
  // In small steps: between them the engine opens the first document.
  startTransition(() =>
    createRoot(root).render(
      <ErrorBoundary>
        <App platform={platform} tabs={tabs} />
        <Until settled={underWay} />
      </ErrorBoundary>,
    ),
  );
}
