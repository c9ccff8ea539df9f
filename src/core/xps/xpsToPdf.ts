/*
 * Turns an XPS package into PDF bytes. The package gives a list of pages; each one whose part has
 * a root is drawn by its own renderer and registered as a PDF page, while one conversion is shared
 * by them all. Links are gathered along the way and written after the loop, as is the outline,
 * because both refer to pages by their place among those really drawn. The conversion has to
 * finish before the document is saved.
 */
import { newDocument } from '../creation/newDocument';
import type { Matrix, Rect } from '../geometry/geometry';
import { t } from '../i18n';
import { setEntries } from '../pdf/objects';
import { PDFPageLeaf, type PDFRef } from '../pdf/pdflib';
import { savePdf } from '../pdf/savePdf';
import { standsAt } from '../pdf/strings';
import { writePageTree } from '../pdf/writePageTree';
import { Conversion } from './conversion';
import { writeLinks, writeOutline, type XpsLink } from './links';
import { openPackage, tooLarge } from './package';
import { PageRenderer } from './pageRenderer';
import { pagesOf, type XpsPageRef } from './pagesOf';
import { numberIn } from './values';
import { rootOf } from './xpsElement';

/**
 * The default page of 816 × 1056 units thus becomes 612 × 792 points.
 */
const POINTS_PER_UNIT = 0.75;
/** In XPS units: 8.5 × 11 inches. */
const DEFAULT_SIZE = { width: 816, height: 1056 };
/** In points. Not every program opens larger ones. */
const LARGEST_PAGE = 14_400;

/** A file can name one page a million times. */
const MOST_PAGES = 50_000;

export interface XpsAsPdf {
  bytes: Uint8Array;
  /** How many pictures are missing, since they can't be read. */
  lostPictures: number;
}

/** An XPS or OpenXPS file, page by page. Fails with a sentence for the user. */
export async function xpsToPdf(file: Uint8Array, title: string): Promise<XpsAsPdf> {
  if (!standsAt(file, 'PK', 0)) throw new Error(t('ce fichier n’est pas un document XPS'));
  const parts = openPackage(file);
  const pages = pagesOf(parts);
  if (pages.length > MOST_PAGES) throw tooLarge();
  const doc = await newDocument(title);

  const conversion = new Conversion(doc, parts);
  const written: PDFRef[] = [];
  // Grows in step with `written`: a page that is skipped is in neither, so one index fits both.
  const drawn: XpsPageRef[] = [];
  const links: XpsLink[] = [];
  for (const announced of pages) {
    const page = rootOf(parts, announced.part);
    if (!page) continue;
    // With `||` a width of 0 also falls back to the announced one, and then to the default.
    const width = numberIn(page, 'Width') || announced.width || DEFAULT_SIZE.width;
    const height = numberIn(page, 'Height') || announced.height || DEFAULT_SIZE.height;
    // A longer side of up to 19,200 units keeps the usual scale. One of 38,400 gets 0.375 instead,
    // which makes it 14,400 points, and the shorter side shrinks alike.
    const scale = Math.min(POINTS_PER_UNIT, LARGEST_PAGE / Math.max(width, height));
    const box: Rect = [0, 0, width * scale, height * scale];
    // XPS counts y downwards from the top, PDF upwards from the bottom: y = 0 lands at the full
    // height, and the lower edge at 0.
    const matrix: Matrix = [scale, 0, 0, -scale, 0, height * scale];
    const renderer = new PageRenderer(conversion);
    renderer.render(page, matrix, box);
    // Must come before the page is pushed, as the length is still the index this page will get.
    for (const link of renderer.links) links.push({ ...link, page: written.length });
    const node = PDFPageLeaf.fromMapWithContext(new Map(), doc.context);
    setEntries(node, {
      Type: 'Page',
      MediaBox: box,
      Resources: renderer.content.resources,
      Contents: conversion.stream(renderer.content),
    });
    written.push(doc.context.register(node));
    drawn.push(announced);
    await conversion.settle();
  }
  if (!written.length) throw new Error(t('ce document XPS ne contient aucune page'));
  writePageTree(doc, written);
  writeLinks(doc, drawn, links);
  writeOutline(doc, parts, drawn);
  await conversion.finish();
  return { bytes: await savePdf(doc), lostPictures: conversion.lostPictures };
}
