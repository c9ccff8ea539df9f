import { isRecord } from '../../shared/json';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND, type HeaderFooterSettings } from './headerFooter';
import { isHeaderFooter } from './storedDecorations';

const complete = (defaults: object, saved: unknown) => (isRecord(saved) ? { ...defaults, ...saved } : defaults);

/** Saved settings, with the default of each field that they lack. Nothing for those that can't be used. */
export function completeHeaderFooter(saved: unknown): HeaderFooterSettings | undefined {
  if (!isRecord(saved)) return undefined;
  const usual = { ...DEFAULT_HEADER_FOOTER };
  const settings = {
    ...usual,
    ...saved,
    header: complete(EMPTY_BAND, saved.header),
    footer: saved.footer ? complete(EMPTY_BAND, saved.footer) : usual.footer,
    bates: complete(usual.bates, saved.bates),
    range: complete(usual.range, saved.range),
  };
  return isHeaderFooter(settings) ? (settings as HeaderFooterSettings) : undefined;
}
