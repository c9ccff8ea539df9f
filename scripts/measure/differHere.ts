import { createCanvas } from '@napi-rs/canvas';
import type { ComparedImage } from '../../src/core/comparison/visual/visualDiff';
import type { PageFile, Pictures } from '../../src/core/redaction/pictures';
import { ENGINE_DATA, loadEngine } from './loadEngine';

/** Draws the pages in this process, for copies that are made without a browser. */
export const differHere =
  (isOther: (before: ComparedImage, after: ComparedImage) => boolean): Pictures['differ'] =>
  async (before, after, count) => {
    const { getDocument } = await loadEngine();
    const open = (file: PageFile) =>
      getDocument({ data: new Uint8Array(Buffer.concat(file)), verbosity: 0, ...ENGINE_DATA }).promise;
    const versions = await Promise.all([open(before), open(after)]);
    const draw = async (version: (typeof versions)[number], index: number) => {
      const page = await version.getPage(index + 1);
      const viewport = page.getViewport({ scale: 1 / page.userUnit });
      const canvas = createCanvas(Math.round(viewport.width), Math.round(viewport.height));
      await page.render({ canvas: canvas as never, viewport }).promise;
      return canvas.getContext('2d').getImageData(0, 0, canvas.width, canvas.height) as unknown as ComparedImage;
    };
    const differ: boolean[] = [];
    for (let index = 0; index < count; index++) {
      const drawn = Promise.all(versions.map(version => draw(version, index)));
      differ.push(
        await drawn.then(
          ([one, other]) => isOther(one as ComparedImage, other as ComparedImage),
          () => true,
        ),
      );
    }
    return differ;
  };
