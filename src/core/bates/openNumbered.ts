import { continueBates, withoutBates } from '../decorations/bates';
import type { HeaderFooterSettings } from '../decorations/headerFooter';
import { openForSample } from './openForSample';
import { type NumberedPart, readNumbered } from './readNumbered';

/** A page that is to be seen with its number. */
export interface WantedPage {
  /** The settings of the job. */
  settings: HeaderFooterSettings;
  shrink: boolean;
  portfolios: boolean;
  /** How many pages of other files have their numbers before. The file has none as long as that isn't known. */
  before?: number | undefined;
  /** From 1, through all PDFs of a portfolio. */
  number: number;
}

export interface SamplePage {
  /** This page alone, as a PDF. */
  bytes: Uint8Array;
  /** Within a portfolio: which of its PDFs, and which page of that one, from 1. */
  inside?: { pdf: number; page: number };
}

/** A file that is to be numbered: what is known of it, and how its pages will look. */
export async function openNumbered(name: string, bytes: Uint8Array) {
  const { facts, inside } = await readNumbered(bytes);
  const own: NumberedPart = { name, bytes, ...facts };

  let opened: { key: string; draw: ReturnType<typeof openForSample> } | undefined;
  function open(part: NumberedPart, { settings, shrink }: WantedPage) {
    // The numbers change with the files that come before, and ask for no other room.
    const key = JSON.stringify([inside.indexOf(part), shrink && { ...settings, bates: 0, batesMore: 0 }]);
    if (opened?.key !== key)
      opened = { key, draw: openForSample(part.name, part.bytes, shrink ? settings : undefined) };
    return opened.draw;
  }

  return {
    facts,
    async page(wanted: WantedPage): Promise<SamplePage> {
      const parts = wanted.portfolios && inside.length ? inside : [own];
      let [page, pdf] = [wanted.number, 1];
      for (const { pages } of parts.slice(0, -1)) {
        if (page <= pages) break;
        page -= pages;
        pdf++;
      }
      const part = parts[pdf - 1] as NumberedPart;
      const draw = await open(part, wanted);
      const { settings, before, number } = wanted;
      const header = before === undefined ? withoutBates(settings) : continueBates(settings, before + number - page);
      return { bytes: await draw(page, header), ...(part !== own && { inside: { pdf, page } }) };
    },
  };
}
