import { readMarkup } from '../../../shared/markup';
import { escapeXml } from '../../../shared/xml';
import { t } from '../../i18n';
import type { FormValue, FormValues } from '../formValue';
import { gatherAnswers, parseReadable, readableAnswer } from './answerText';

const STYLE = [
  'body { font-family: "Segoe UI", Arial, sans-serif; margin: 24px; }',
  'table { border-collapse: collapse; }',
  'th, td { border: 1px solid #ccc; padding: 4px 10px; text-align: left; vertical-align: top; white-space: pre-wrap; }',
  'th { background: #e8eef5; }',
].join(' ');

export function exportHtml(values: FormValues, fileName: string): string {
  const title = escapeXml(
    fileName ? t('Données du formulaire « {name} »', { name: fileName }) : t('Données du formulaire'),
  );
  const rows = Object.entries(values).map(([name, value]) => {
    const field = escapeXml(name);
    const answer = escapeXml(readableAnswer(value));
    return `      <tr data-field="${field}"><th scope="row">${field}</th><td class="valeur">${answer}</td></tr>`;
  });
  return [
    '<!DOCTYPE html>',
    '<html lang="fr">',
    '<head>',
    '  <meta charset="utf-8">',
    `  <title>${title}</title>`,
    `  <style>${STYLE}</style>`,
    '</head>',
    '<body>',
    `  <h1>${title}</h1>`,
    '  <table>',
    `    <thead><tr><th>${escapeXml(t('Champ'))}</th><th>${escapeXml(t('Valeur'))}</th></tr></thead>`,
    '    <tbody>',
    ...rows,
    '    </tbody>',
    '  </table>',
    '</body>',
    '</html>',
    '',
  ].join('\n');
}

/** The table that `exportHtml` writes, or what a form sends to a server. */
export function importHtml(html: string): FormValues {
  const rows: [string, FormValue][] = [];
  let name: string | undefined;
  let cell: string[] | undefined;
  for (const part of readMarkup(html)) {
    if (part.kind === 'text') cell?.push(part.text);
    else if (part.kind === 'start') {
      if (part.name === 'tr') name = part.attributes.get('data-field');
      if (part.name === 'td' && part.attributes.get('class') === 'valeur') cell = [];
    } else if (part.name === 'td') {
      if (name && cell) rows.push([name, parseReadable(cell.join(''))]);
      cell = undefined;
    }
  }
  if (rows.length) return Object.fromEntries(rows);
  if (!html.includes('<') && html.includes('=')) return parseUrlEncoded(html.trim());
  throw new Error(t('Page HTML sans données de formulaire (tableau exporté par Ostrel PDF attendu)'));
}

function parseUrlEncoded(text: string): FormValues {
  const decode = (piece: string) => decodeURIComponent(piece.replaceAll('+', ' '));
  const pairs = text.split('&').map(piece => {
    const [name = '', answer = ''] = piece.split('=').map(decode);
    return [name, answer] as const;
  });
  return gatherAnswers(pairs.filter(([name]) => name));
}
