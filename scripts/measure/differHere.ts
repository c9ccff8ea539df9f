/*
 * Opens two versions of a document with the PDF engine, draws the same page of each on a canvas
 * and has visualDiff compare the pixels. Both are opened once and then serve for every page. The
 * answer holds one boolean for each index below the count, true where the pages differ.
 */
import { createCanvas } from '@napi-rs/canvas';
import { AT_A_GLANCE } from '../../src/core/comparison/visual/precision';
import { type ComparedImage, visualDiff } from '../../src/core/comparison/visual/visualDiff';
import type { PageFile } from '../../src/core/redaction/pictures';
import { ENGINE_DATA, loadEngine } from './loadEngine';

/** `Pictures.differ` without a browser. */
export async function differHere(before: PageFile, after: PageFile, count: number): Promise<boolean[]> {
  const { getDocument } = await loadEngine();
  const open = (file: PageFile) =>
    getDocument({ data: new Uint8Array(Buffer.concat(file)), verbosity: 0, ...ENGINE_DATA }).promise;
  const versions = await Promise.all([before, after].map(open));
  async function draw(version: (typeof versions)[number], index: number) {
    const page = await version.getPage(index + 1);
    // A page whose userUnit is 2 is drawn at half the scale.
    const viewport = page.getViewport({ scale: AT_A_GLANCE.scale / page.userUnit });
    const canvas = createCanvas(Math.round(viewport.width), Math.round(viewport.height));
    await page.render({ canvas: canvas as never, viewport }).promise;
    return canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height) as unknown as ComparedImage;
  }
  async function differs(index: number) {
    const [one, other] = await Promise.all(versions.map(version => draw(version, index)));
    return !one || !other || visualDiff(one, other, AT_A_GLANCE).zones.length > 0;
  }
  const differ: boolean[] = [];
  // A page that one version lacks, or that fails to draw, counts as different; a file that can't
  // be opened rejects the whole call.
  for (let index = 0; index < count; index++) differ.push(await differs(index).catch(() => true));
  return differ;
}
