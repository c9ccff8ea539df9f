import { createRoot } from 'react-dom/client';
import { App } from './App';
import { lang } from './i18n';
import { interfaceShown } from './startUp';

document.documentElement.lang = lang;
window.desktop?.setLanguage(lang);

const root = document.getElementById('root');
if (root && window.desktop) createRoot(root).render(<App desktop={window.desktop} onShown={interfaceShown} />);
