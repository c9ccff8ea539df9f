import { formatDate } from '../document/dates';
import { coreLocale, french } from '../i18n';
import { batesNumber } from './bates';
import type { HeaderFooterSettings } from './headerFooter';

/** What the tokens of a template stand for on one page. */
export interface TemplateContext {
  /** From 1. */
  page: number;
  pages: number;
  /** The moment of writing. */
  date: Date;
  title: string;
  author?: string;
  subject?: string;
  created?: Date;
}

/** The tokens offered for headers and footers. */
export const TEMPLATE_TOKENS = [
  { token: '{page}', label: french('Numéro de page') },
  { token: '{pages}', label: french('Nombre de pages') },
  { token: '{date}', label: french('Date du jour') },
  { token: '{time}', label: french('Heure') },
  { token: '{title}', label: french('Titre du document') },
  { token: '{bates}', label: french('Numéro Bates') },
  { token: '{author}', label: french('Auteur') },
  { token: '{subject}', label: french('Objet') },
  { token: '{created}', label: french('Date de création') },
] as const;

/** The standard fonts of a PDF lack the block that stands for redacted words. */
const inAnyFont = (property: string) => property.replaceAll('█', '•');

/** The text of a header or footer. An unknown token, or that of a missing counter, stays as it was typed. */
export function formatTemplate(template: string, settings: HeaderFooterSettings, context: TemplateContext): string {
  // Most slots are empty, on thousands of pages.
  if (!template.includes('{')) return template;
  const { page, pages, date, title, author = '', subject = '', created } = context;
  const { dateFormat, bates, batesMore = [] } = settings;
  const text = fillInTurn(template, {
    '{page}': () => String(page),
    '{pages}': () => String(pages),
    '{date}': () => formatDate(date, dateFormat),
    '{created}': () => (created ? formatDate(created, dateFormat) : ''),
    '{author}': () => inAnyFont(author),
    '{subject}': () => inAnyFont(subject),
    '{time}': () => formatTime(date),
    '{title}': () => inAnyFont(title),
    '{bates}': () => batesNumber(bates, page),
  });
  return text.replace(/\{bates(\d+)\}/g, (token, rank: string) => {
    const counter = batesMore[Number(rank) - 2];
    return counter ? batesNumber(counter, page) : token;
  });
}

/** The text of a watermark, which has fewer tokens and writes its date as the language of the interface does. */
export const watermarkText = (template: string, { page, pages, date, title }: TemplateContext) =>
  fillInTurn(template, {
    '{page}': () => String(page),
    '{pages}': () => String(pages),
    '{date}': () => date.toLocaleDateString(coreLocale()),
    '{time}': () => formatTime(date),
    '{title}': () => inAnyFont(title),
  });

/**
 * One token after the other, so a value may hold a later token: a title can carry {bates}.
 * The values are functions because `replaceAll` would read "$&" in a string as a pattern.
 */
const fillInTurn = (template: string, values: Record<string, () => string>) =>
  Object.entries(values).reduce((text, [token, value]) => text.replaceAll(token, value), template);

/** Making one takes a millisecond, on each of thousands of pages. */
const clocks = new Map<string, Intl.DateTimeFormat>();
function formatTime(date: Date) {
  const locale = coreLocale();
  const clock = clocks.get(locale) ?? new Intl.DateTimeFormat(locale, { hour: '2-digit', minute: '2-digit' });
  clocks.set(locale, clock);
  return clock.format(date);
}
