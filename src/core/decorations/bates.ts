import { type BatesCounter, type HeaderFooterSettings, mapTemplates, templatesOf } from './headerFooter';

const BATES_TOKEN = /\{bates\d*\}/g;

/** A number that outgrows its digits is written whole. */
export const batesNumber = ({ prefix, start, digits, suffix = '' }: BatesCounter, page: number) =>
  `${prefix}${String(start + page - 1).padStart(digits, '0')}${suffix}`;

export const hasBates = (settings: HeaderFooterSettings) =>
  templatesOf(settings).some(template => template.match(BATES_TOKEN));

/** Takes the tokens out of the templates, with the gaps that they leave. The counters stay. */
export const withoutBates = (settings: HeaderFooterSettings): HeaderFooterSettings =>
  mapTemplates(settings, template =>
    template
      .replace(BATES_TOKEN, '')
      .replace(/\s{2,}/g, ' ')
      .trim(),
  );
