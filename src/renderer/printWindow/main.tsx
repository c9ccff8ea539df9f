import '../look/look.css';
import { createRoot } from 'react-dom/client';
import { lang } from '../i18n';
import { applyTheme, loadTheme } from '../look/theme';
import { PrintApp } from './PrintApp';
import { FailureNotice } from './PrintNotice';
import { reportFailure, watchFailures } from './reportFailure';

document.documentElement.lang = lang;
applyTheme(loadTheme());
watchFailures();

const query = new URLSearchParams(location.search);
const mode = query.get('mode') === 'profiles' ? 'profiles' : 'job';
const host = document.getElementById('root');
if (host) {
  const onUncaughtError = (error: unknown) => {
    reportFailure(error);
    // React has taken all of it away.
    setTimeout(() => createRoot(host).render(<FailureNotice />));
  };
  createRoot(host, { onUncaughtError }).render(<PrintApp mode={mode} jobId={query.get('job') ?? ''} />);
}
