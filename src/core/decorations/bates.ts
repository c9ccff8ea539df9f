import {
  type BatesCounter,
  DEFAULT_HEADER_FOOTER,
  EMPTY_BAND,
  type HeaderFooterSettings,
  mapTemplates,
  templatesOf,
} from './headerFooter';

const BATES_TOKEN = /\{bates\d*\}/g;

/** A number that outgrows its digits is written whole. */
export const batesNumber = ({ prefix, start, digits, suffix = '' }: BatesCounter, page: number) =>
  `${prefix}${String(start + page - 1).padStart(digits, '0')}${suffix}`;

/** For a file that comes after others, of which so many pages have their numbers: all counters go on. */
export function continueBates(settings: HeaderFooterSettings, pagesBefore: number): HeaderFooterSettings {
  const goOn = (counter: BatesCounter) => ({ ...counter, start: counter.start + pagesBefore });
  const { bates, batesMore } = settings;
  return { ...settings, bates: goOn(bates), ...(batesMore && { batesMore: batesMore.map(goOn) }) };
}

/** The first and the last number of a file. */
export const batesRange = ({ bates }: HeaderFooterSettings, pagesBefore: number, pageCount: number) => ({
  first: batesNumber(bates, pagesBefore + 1),
  last: batesNumber(bates, pagesBefore + Math.max(1, pageCount)),
});

export const hasBates = (settings: HeaderFooterSettings) =>
  templatesOf(settings).some(template => template.match(BATES_TOKEN));

/** Takes the tokens out of the templates, with the gaps that they leave. The counters stay. */
export const withoutBates = (settings: HeaderFooterSettings) => withoutTokens(settings, BATES_TOKEN);

export const withoutTokens = (settings: HeaderFooterSettings, token: string | RegExp): HeaderFooterSettings =>
  mapTemplates(settings, template =>
    template
      .replaceAll(token, '')
      .replace(/\s{2,}/g, ' ')
      .trim(),
  );

/** The settings with a Bates number at the bottom right, unless they have one already. */
export function withBates(settings: HeaderFooterSettings | null): HeaderFooterSettings {
  if (settings && templatesOf(settings).some(template => template.includes('{bates}'))) return settings;
  const blank = { ...DEFAULT_HEADER_FOOTER, header: EMPTY_BAND, footer: EMPTY_BAND };
  const { footer, ...rest } = settings ?? blank;
  return { ...rest, footer: { ...footer, right: footer.right ? `${footer.right} {bates}` : '{bates}' } };
}
