import { sha256 } from '@noble/hashes/sha2.js';
import type { DocumentExtras } from '../document/extras';
import { toHex } from '../pdf/strings';
import type { PageDecorations } from './pageDecorations';
import { bandStyle } from './placeDecorations';
import { bandsFor } from './sections';
import { formatTemplate, watermarkText } from './templates';
import type { WatermarkSettings } from './watermark';

type Settings = Pick<DocumentExtras, 'headerFooter' | 'watermark'>;
type Item = Omit<WatermarkSettings, 'extra'>;

/** Settings as a file keeps them. */
export interface SettingsText {
  json: string;
  /** Their pictures and PDF pages in base64, by the names that stand for them in the text. */
  files: ReadonlyMap<string, string>;
  lookOf(decorations: PageDecorations): DecorationsLook;
}

/** A few letters that are the same for all that looks the same. */
export interface DecorationsLook {
  page: string;
  watermarks: string;
}

const digest = (text: string) => toHex(sha256(new TextEncoder().encode(text)).subarray(0, 16));

export function settingsText({ headerFooter, watermark }: Settings): SettingsText {
  const files = new Map<string, string>();
  const named = <Held extends { base64: string }>({ base64, ...held }: Held) => {
    const file = digest(base64);
    files.set(file, base64);
    return { ...held, file };
  };
  const items = new Map<Item, object>();
  const stored = ({ image, pdf, ...item }: Item) => ({
    ...item,
    ...(image && { image: named(image) }),
    ...(pdf && { pdf: named(pdf) }),
  });
  function once(item: Item) {
    const { extra: _, ...own } = item as WatermarkSettings;
    const known = items.get(item) ?? stored(own);
    items.set(item, known);
    return known;
  }
  const json = JSON.stringify({
    headerFooter,
    watermark: watermark && { ...once(watermark), ...(watermark.extra && { extra: watermark.extra.map(once) }) },
  });

  return {
    json,
    files,
    lookOf({ under, over, show, headerFooter, place, context }) {
      const watermarkOf = (item: Item) => ({
        ...once(item),
        range: undefined,
        text: item.kind === 'text' ? watermarkText(item.text, context) : '',
        page: item.jitter ? context.page : item.mirrorEven && context.page % 2,
      });
      const watermarks = digest(JSON.stringify([place, show, under.map(watermarkOf), over.map(watermarkOf)]));
      if (!headerFooter) return { page: watermarks, watermarks };
      const { header, footer } = bandsFor(headerFooter, context.page, context.pages);
      const texts = [header, footer].flatMap(({ left, center, right }) =>
        [left, center, right].map(text => formatTemplate(text, headerFooter, context)),
      );
      const { margin, marginTop, marginBottom } = headerFooter;
      const bands = [texts, bandStyle(headerFooter), margin, marginTop, marginBottom];
      return { page: digest(JSON.stringify([watermarks, ...bands])), watermarks };
    },
  };
}
