/*
 * Times the flattening of layers in 60 drawn plans, against qpdf packing the same file anew. The
 * plans come from a seeded sequence, so a page has the same content whenever it is made. `start`
 * makes the folder for the results of both sides, and `stop` removes it, while the plans
 * themselves stay with the other material.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { PDFDocument, type PDFRef } from '@cantoo/pdf-lib';
import { layerKey, layersOfFiles } from '../../../src/core/document/readLayers';
import { openDocument } from '../../../test/openDocument';
import { material } from './material';
import { runPeer, runTask, timed } from './processes';
import type { Row } from './row';

const PAGES = 60;
const A1 = [2384, 1684] as const;
const LAYERS = ['Murs', 'Portes', 'Cotes', 'Textes', 'Réseaux', 'Mobilier', 'Axes', 'Hachures'];
/** The content changes its layer so often, as drawing programs write it. */
const RUNS = 400;
const LINES_PER_RUN = 25;

/** Plans as drawing programs write them. The last two layers are hidden. */
const plans = () =>
  material('plans.pdf', async () => {
    const doc = await PDFDocument.create();
    const { context } = doc;
    const font = context.register(context.obj({ Type: 'Font', Subtype: 'Type1', BaseFont: 'Helvetica' }));
    const layers = LAYERS.map(name => context.register(context.obj({ Type: 'OCG', Name: name })));
    // The content names a layer by these keys, so they must match the `/oc` names that `planOf`
    // writes.
    const Properties = Object.fromEntries(layers.map((layer, index) => [`oc${index}`, layer]));
    for (let page = 0; page < PAGES; page++) {
      const { node } = doc.addPage([...A1]);
      node.set(context.obj('Contents'), context.register(context.flateStream(planOf(page))));
      node.set(context.obj('Resources'), context.obj({ Font: { F1: font }, Properties }));
    }
    // Six layers are on; Axes and Hachures are off.
    const D = { ON: layers.slice(0, -2), OFF: layers.slice(-2), Order: layers };
    doc.catalog.set(context.obj('OCProperties'), context.obj({ OCGs: layers, D }));
    return doc.save();
  });

function planOf(page: number) {
  // Starts at 1 or more, as a seed of 0 would give 0 for ever.
  let seed = page + 1;
  const upTo = (limit: number) => {
    // The product stays far below 2^53, so the remainder is exact.
    seed = (seed * 48271) % 0x7fffffff;
    // Counts in hundredths of a point: the first number of page 0 has seed 48271, which is less
    // than 2384 * 100, and gives 482.71. The result stays below the limit.
    return ((seed % (limit * 100)) / 100).toFixed(2);
  };
  const at = () => `${upTo(A1[0])} ${upTo(A1[1])}`;
  const runs = Array.from({ length: RUNS }, (_, run) => {
    const lines = Array.from({ length: LINES_PER_RUN }, () => `${at()} m ${at()} l S`);
    const text = `BT /F1 8 Tf ${at()} Td (Cote ${run}) Tj ET`;
    // The layers take turns: run 10 belongs to `oc2`, as 10 % 8 = 2, and each layer gets 50 of the
    // 400 runs. `BDC` and `EMC` must enclose the run, and `q` and `Q` keep its line width to
    // itself.
    return `/OC /oc${run % LAYERS.length} BDC\nq 0.25 w\n${lines.join('\n')}\n${text}\nQ\nEMC`;
  });
  return runs.join('\n');
}

export async function flattenLayersHere(file: string, built: string) {
  const { docs, build } = await openDocument([readFileSync(file)]);
  // Flattens the first six layers and leaves the last two, matching the number of visible and
  // hidden ones in the plans.
  const edits = layersOfFiles(docs[0] as (typeof docs)[number]).map((layer: PDFRef, index) => [
    layerKey(layer),
    { flatten: index < LAYERS.length - 2 },
  ]);
  return timed(async () => {
    // Writing the file is part of the time, as qpdf writes its result too.
    const { bytes } = await build(undefined, { layerEdits: { s1: Object.fromEntries(edits) } });
    writeFileSync(built, bytes);
  });
}

export const flattenLayers: Row = {
  work: 'layers of 60 plans flattened',
  peer: 'qpdf, which unpacks and packs the same pages',
  unit: 'ms',
  goal: 1.5,
  async start() {
    const folder = mkdtempSync(join(tmpdir(), 'ostrel-measure-'));
    const file = await plans();
    return {
      ours: () => runTask('flattenLayersHere', file, join(folder, 'ours.pdf')).ms,
      theirs: () => runPeer('qpdf', '--recompress-flate', file, join(folder, 'theirs.pdf')).ms,
      stop: () => rmSync(folder, { recursive: true }),
    };
  },
};
