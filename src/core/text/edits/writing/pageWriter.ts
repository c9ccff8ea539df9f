import { addResource } from '../../../content/resources';
import { boxPath, formatName, formatNumber } from '../../../content/writeContent';
import type { Rect } from '../../../geometry/geometry';
import { ensureDict, setEntry } from '../../../pdf/objects';
import type { PDFObject, PDFPage } from '../../../pdf/pdflib';
import type { PageText } from '../../pageText';
import type { DocumentFonts } from '../letters/documentFonts';
import type { PenFont } from '../letters/pen';
import type { ContentTag, Setting } from './setting';
import { WRITTEN_FONTS } from './writtenFonts';

/** Enters what new content needs in the resources of a page, which must be its own by now. */
export interface PageWriter {
  /** The name of a font, and the string that shows a text with it. */
  nameOf(font: PenFont): string;
  encode(font: PenFont, text: string): string;
  /** Draws as if the content stood where this is in force; `wasIn` is the box of the text that stood there. */
  within(setting: Setting, content: string, wasIn?: Rect): string;
  /** Sets all graphics parameters as they are where a page begins. */
  plainState(): string;
}

const PLAIN = {
  ca: 1,
  CA: 1,
  BM: 'Normal',
  SMask: 'None',
  OP: false,
  op: false,
  OPM: 0,
  AIS: false,
  TK: true,
};

/** Gives a new number for text that had this tag. Without it, text is written untagged. */
export type Retag = (tag: ContentTag) => number;

export function pageWriter(
  page: PDFPage,
  { fontAliases }: PageText,
  newFonts: DocumentFonts,
  retag?: Retag,
): PageWriter {
  const resources = ensureDict(page.node, 'Resources');
  const names = new Map<unknown, string>();
  const enter = (kind: string, key: unknown, object: () => PDFObject, prefix?: string) => {
    const name = names.get(key) ?? addResource(resources, kind, object(), prefix);
    names.set(key, name);
    return name;
  };

  function parametersOf({ parameters, opacity }: Setting) {
    const entries = {
      ...parameters,
      ca: opacity.fill < 1 ? opacity.fill : undefined,
      CA: opacity.stroke < 1 ? opacity.stroke : undefined,
    };
    const key = Object.entries(entries)
      .flatMap(([key, value]) => (value === undefined ? [] : `${key} ${value}`))
      .join();
    return (
      key &&
      `${formatName(enter('ExtGState', key, () => page.doc.context.obj(entries as never) as unknown as PDFObject))} gs\n`
    );
  }

  function tagged(tag: ContentTag | undefined, content: string) {
    if (!tag || !retag) return content;
    const mark = tag.mcid === undefined ? 'BMC' : `<</MCID ${retag(tag)}${tag.lang ? `/Lang ${tag.lang}` : ''}>> BDC`;
    return `${formatName(tag.name)} ${mark}\n${content}\nEMC`;
  }

  return {
    nameOf(font) {
      if ('key' in font) {
        const entry = fontAliases.get(font.key);
        if (entry) setEntry(ensureDict(resources, 'Font'), font.key, entry);
        return font.key;
      }
      const [key, prefix] =
        'face' in font ? [font.face, WRITTEN_FONTS.installed] : [font.standard, WRITTEN_FONTS.standard];
      return enter('Font', key, () => newFonts.embed(font).ref, prefix);
    },

    encode: (font, shown) => ('key' in font ? '' : newFonts.embed(font).encodeText(shown).toString()),

    plainState: () =>
      `${formatName(enter('ExtGState', PLAIN, () => page.doc.context.obj(PLAIN) as unknown as PDFObject))} gs`,

    within(setting, content, wasIn) {
      const { clip, stroke, lineWidth, layers, tag } = setting;
      // Most clips only follow the text that they hold, and would cut a longer one.
      const cuts =
        clip && wasIn?.some((side, at) => (at < 2 ? side < (clip[at] as number) - 1 : side > (clip[at] as number) + 1));
      const before = [
        clip && cuts ? `${boxPath(clip)} W n\n` : '',
        parametersOf(setting),
        stroke === '0 G' ? '' : `${stroke}\n`,
        lineWidth === 1 ? '' : `${formatNumber(lineWidth)} w\n`,
      ].join('');
      const state = before ? `q\n${before}${tagged(tag, content)}\nQ` : tagged(tag, content);
      return layers.reduceRight<string>(
        (inner, layer) => `/OC ${formatName(enter('Properties', layer, () => layer))} BDC\n${inner}\nEMC`,
        state,
      );
    },
  };
}
