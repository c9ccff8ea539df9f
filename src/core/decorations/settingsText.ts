import { sha256 } from '@noble/hashes/sha2.js';
import type { DocumentExtras } from '../document/extras';
import { toHex } from '../pdf/strings';
import type { HeaderFooterSettings } from './headerFooter';
import type { PageDecorations } from './pageDecorations';
import { bandStyle } from './placeDecorations';
import { bandsFor } from './sections';
import { formatTemplate, watermarkText } from './templates';
import type { WatermarkSettings } from './watermark';

type Settings = Pick<DocumentExtras, 'headerFooter' | 'watermark'>;

/** Settings as a file keeps them. */
export interface SettingsText {
  json: string;
  /** The pictures and PDF pages of the settings in base64, by the names that stand for them in the text. */
  files: ReadonlyMap<string, string>;
  lookOf(decorations: PageDecorations): DecorationsLook;
}

/** A few letters that are the same for all that looks the same. */
export interface DecorationsLook {
  page: string;
  watermarks: string;
}

const digest = (text: string) => toHex(sha256(new TextEncoder().encode(text)).subarray(0, 16));

/** Pictures may be large, and all parts of a document have the same. */
const fileNames = new WeakMap<object, string>();

/** Most pages have the same watermarks. */
function once<Key, Value>(make: (key: Key) => Value) {
  const known = new Map<Key, Value>();
  return (key: Key): Value => {
    const value = known.get(key) ?? make(key);
    known.set(key, value);
    return value;
  };
}

export function settingsText({ headerFooter, watermark }: Settings): SettingsText {
  const files = new Map<string, string>();
  const named = <Held extends { base64: string }>(item: Held) => {
    const { base64, ...held } = item;
    const file = fileNames.get(item) ?? digest(base64);
    fileNames.set(item, file);
    files.set(file, base64);
    return { ...held, file };
  };
  const storedItem = once(({ image, pdf, extra: _, ...item }: WatermarkSettings) => ({
    ...item,
    ...(image && { image: named(image) }),
    ...(pdf && { pdf: named(pdf) }),
  }));
  const json = JSON.stringify({
    headerFooter,
    watermark: watermark && {
      ...storedItem(watermark),
      ...(watermark.extra && { extra: watermark.extra.map(storedItem) }),
    },
  });

  const lookOfItem = once((item: WatermarkSettings) =>
    digest(JSON.stringify({ ...storedItem(item), range: undefined })),
  );
  const lookOfBands = once((bands: HeaderFooterSettings) => {
    const { margin, marginTop, marginBottom } = bands;
    return digest(JSON.stringify([bandStyle(bands), margin, marginTop, marginBottom]));
  });
  const shortened = once(digest);

  return {
    json,
    files,
    lookOf({ under, over, show, headerFooter, place, context }) {
      const onPage = (item: WatermarkSettings) => [
        lookOfItem(item),
        item.kind === 'text' && watermarkText(item.text, context),
        item.jitter ? context.page : item.mirrorEven && context.page % 2,
      ];
      const watermarks = shortened(JSON.stringify([place, show, under.map(onPage), over.map(onPage)]));
      if (!headerFooter) return { page: watermarks, watermarks };
      const { header, footer } = bandsFor(headerFooter, context.page, context.pages);
      const texts = [header, footer].flatMap(({ left, center, right }) =>
        [left, center, right].map(text => formatTemplate(text, headerFooter, context)),
      );
      return { page: digest(JSON.stringify([watermarks, lookOfBands(headerFooter), texts])), watermarks };
    },
  };
}
