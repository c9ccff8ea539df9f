import { groupBy } from '../../shared/groupBy';
import { escapeXml } from '../../shared/xml';
import { coreLocale, t } from '../i18n';
import { type CheckResult, STATUS_LABEL } from './checkResult';

const STYLE = `body { margin: 2em; font-family: "Segoe UI", Arial, sans-serif }
table { width: 100%; border-collapse: collapse; margin-bottom: 1.5em }
th, td { padding: 0.4em 0.6em; border: 1px solid #ccc; text-align: left; vertical-align: top }
th { background: #f2f2f2 }
.fail td:nth-child(2) { color: #8b0000; font-weight: 600 }
.warning td:nth-child(2) { color: #7a4b00; font-weight: 600 }
.ok td:nth-child(2) { color: #1a6b1a }`;

const cells = (tag: 'th' | 'td', texts: readonly string[]) =>
  texts.map(text => `<${tag}>${escapeXml(text)}</${tag}>`).join('');

/** What was checked, as a page that can be kept or sent, in the language of the user. */
export function accessibilityReportHtml(
  title: string,
  results: readonly CheckResult[],
  date = new Date(),
  heading = t('Rapport d’accessibilité'),
): string {
  const locale = coreLocale();
  const count = (status: CheckResult['status']) => results.filter(result => result.status === status).length;
  const checked = t('vérifié le {date} à {time} par Ostrel PDF.', {
    date: date.toLocaleDateString(locale),
    time: date.toLocaleTimeString(locale, { hour: '2-digit', minute: '2-digit' }),
  });
  const counts = t(
    '{ok} {ok|conforme|conformes}, {fail} non {fail|conforme|conformes}, {warning} à surveiller, {info} {info|information|informations}.',
    {
      ok: count('ok'),
      fail: count('fail'),
      warning: count('warning'),
      info: count('info'),
    },
  );
  const categories = [...groupBy(results, ({ category }) => category)].flatMap(([category, lines]) => [
    `<h2>${escapeXml(t(category))}</h2>`,
    `<table><tr>${cells('th', [t('Contrôle'), t('Résultat'), t('Détail')])}</tr>`,
    ...lines.map(
      ({ label, status, detail }) =>
        `<tr class="${status}">${cells('td', [label, t(STATUS_LABEL[status]), detail])}</tr>`,
    ),
    '</table>',
  ]);
  return [
    `<!DOCTYPE html><html lang="${locale.slice(0, 2)}"><head><meta charset="utf-8">`,
    `<title>${escapeXml(`${heading} — ${title}`)}</title>`,
    `<style>${STYLE}</style></head><body>`,
    `<h1>${escapeXml(heading)}</h1>`,
    `<p><strong>${escapeXml(title)}</strong> — ${escapeXml(checked)}</p>`,
    `<p>${escapeXml(counts)}</p>`,
    ...categories,
    '</body></html>',
  ].join('\n');
}
