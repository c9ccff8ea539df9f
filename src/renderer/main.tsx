import { createRoot } from 'react-dom/client';
import { setCMapSource } from '../core/pdfFonts/standardCMaps';
import { setFontSource } from '../core/systemFonts/systemFonts';
import { App } from './App';
import { lang } from './i18n';
import { createDesktopPlatform } from './platform/platform';
import { interfaceShown } from './startUp';
import { fetchCMap } from './text/fetchCMap';

document.documentElement.lang = lang;

const root = document.getElementById('root');
if (root && window.desktop) {
  const platform = createDesktopPlatform();
  platform.language.sync(lang);
  setFontSource(platform.fonts.read);
  setCMapSource(fetchCMap);
  createRoot(root).render(<App platform={platform} onShown={interfaceShown} />);
}
