// The objects of what the rendering engine has open: it tells nothing of fonts, nor of what lies where.
import type { PDFDocument } from '../../../core/pdf/pdflib';
import { createPauses } from '../drawing/inTurn';
import { copyOf, type EngineDocument, fileOf } from './engine';

const known = new WeakMap<EngineDocument, Promise<PDFDocument>>();

/** For who opens a file in the engine and for its objects alike. */
export const keepObjects = (pdf: EngineDocument, objects: Promise<PDFDocument>) => void known.set(pdf, objects);

/** Shared by all who ask: never change them. Fails for a file that only the engine can read. */
export function objectsOf(pdf: EngineDocument): Promise<PDFDocument> {
  const objects = known.get(pdf) ?? open(pdf);
  known.set(pdf, objects);
  return objects;
}

async function open(pdf: EngineDocument) {
  const file = fileOf(pdf);
  if (!file) throw new Error('The engine has not opened this document.');
  const { openPdf } = await import('../../../core/pdf/openPdf');
  return openPdf(await copyOf(file.bytes), file.password, createPauses());
}
