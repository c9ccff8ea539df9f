/*
 * Fills in a loading page: the language and version once, then a bar and status text that follow
 * the progress reported over the bridge.
 */
import { pageSide } from '../bridge/pageSide';
import { splashMembers } from '../bridge/splash';
import { clamp } from '../shared/clamp';
import { line } from './desktop';
import { lang, t } from './i18n';

const part = (selector: string) => document.querySelector(selector) as HTMLElement;

function progress(value: number, text: string) {
  // A value of 0 still shows 5% of the bar, and 0.426 gives 43%.
  part('.bar > *').style.width = `${Math.round(clamp(value, 0.05, 1) * 100)}%`;
  part('[role=status]').textContent = text;
}

const version = new URLSearchParams(location.search).get('version');
document.documentElement.lang = lang;
if (version) part('.version').textContent = `${t('Version')} ${version}`;
progress(0, t('Chargement en cours…'));
pageSide(splashMembers, line).onProgress(progress);
