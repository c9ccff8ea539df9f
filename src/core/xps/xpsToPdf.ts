import type { Matrix, Rect } from '../document/geometry';
import { producer } from '../document/storedInfo';
import { t } from '../i18n';
import { setEntries } from '../pdf/objects';
import { PDFDocument } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { standsAt } from '../pdf/strings';
import { Conversion } from './conversion';
import { openPackage } from './package';
import { PageRenderer } from './pageRenderer';
import { pagesOf } from './pagesOf';
import { parseXml } from './parseXml';
import { numberIn } from './values';

const POINTS_PER_UNIT = 0.75;
/** In XPS units: 8.5 × 11 inches. */
const DEFAULT_SIZE = { width: 816, height: 1056 };
/** In points. Not every program opens larger ones. */
const LARGEST_PAGE = 14_400;

/** An XPS or OpenXPS file, page by page. Fails with a sentence for the user. */
export async function xpsToPdf(file: Uint8Array, title: string): Promise<Uint8Array> {
  if (!standsAt(file, 'PK', 0)) throw new Error(t('ce fichier n’est pas un document XPS'));
  const parts = openPackage(file);
  const pages = pagesOf(parts);
  const doc = await PDFDocument.create({ updateMetadata: false });
  doc.setProducer(producer());
  if (title) doc.setTitle(title);

  const conversion = new Conversion(doc, parts);
  for (const { part, width: announcedWidth, height: announcedHeight } of pages) {
    const page = parseXml(parts.text(part), part).children[0];
    if (!page) continue;
    const width = numberIn(page, 'Width') || announcedWidth || DEFAULT_SIZE.width;
    const height = numberIn(page, 'Height') || announcedHeight || DEFAULT_SIZE.height;
    const scale = Math.min(POINTS_PER_UNIT, LARGEST_PAGE / Math.max(width, height));
    const box: Rect = [0, 0, width * scale, height * scale];
    const matrix: Matrix = [scale, 0, 0, -scale, 0, height * scale];
    const content = new PageRenderer(conversion).render(page, matrix, box);
    const { resources } = content;
    setEntries(doc.addPage([box[2], box[3]]).node, { Contents: conversion.stream(content), Resources: resources });
    await conversion.settle();
  }
  if (doc.getPageCount() === 0) throw new Error(t('ce document XPS ne contient aucune page'));
  await conversion.finish();
  return savePdf(doc);
}
