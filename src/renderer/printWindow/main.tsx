import '../look/look.css';
import { createRoot } from 'react-dom/client';
import { lang } from '../i18n';
import { applyTheme, loadTheme } from '../look/theme';
import { PrintApp } from './PrintApp';

document.documentElement.lang = lang;
applyTheme(loadTheme());

const query = new URLSearchParams(location.search);
const mode = query.get('mode') === 'profiles' ? 'profiles' : 'job';
const root = document.getElementById('root');
if (root) createRoot(root).render(<PrintApp mode={mode} jobId={query.get('job') ?? ''} />);
