import { pagesToXps } from '../../../core/exports/xps/pagesToXps';
import { xpsTexts } from '../../../core/exports/xps/xpsTexts';
import { t } from '../../../core/i18n';
import { uprightFrame } from '../../../core/pdf/pageBoxes';
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { nextTask } from '../workers/nextTask';
import type { ExportSource } from './exportSource';
import { noteLostText } from './reading/noteLostText';
import { type PagePictures, renderPages } from './renderPages';

export interface XpsExportOptions extends PagePictures {
  title: string;
  /** To be searched and copied. */
  text: boolean;
  openXps: boolean;
}

export async function writeXps(source: ExportSource, { title, text, openXps, ...pictures }: XpsExportOptions) {
  const doc = await source.doc();
  const font = text ? await xpsFont() : undefined;
  const rendering = renderPages(source, doc.getPages().map(uprightFrame), pictures);
  const [rendered, texts] = await Promise.all([rendering, text ? textsOf(source, doc) : []]);
  const pages = rendered.map((page, index) => ({ ...page, texts: texts[index] ?? [] }));
  return { bytes: pagesToXps(pages, title, { openXps, font }) };
}

/** While others draw the pages, who ask for the next one in between. */
async function textsOf(source: ExportSource, doc: PDFDocument) {
  const texts = [];
  for (const [index, page] of doc.getPages().entries()) {
    noteLostText(source, index, page);
    texts.push(xpsTexts(page));
    await nextTask();
  }
  return texts;
}

/** A font that comes with the rendering engine. */
async function xpsFont() {
  const response = await fetch(`${location.origin}/pdfjs/standard_fonts/LiberationSans-Regular.ttf`).catch(() => null);
  if (!response?.ok) throw new Error(t('Police du texte XPS introuvable'));
  return new Uint8Array(await response.arrayBuffer());
}
