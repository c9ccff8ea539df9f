import { editableSlides } from '../../../core/exports/slides/editableSlides';
import { pagesToPptx } from '../../../core/exports/slides/pagesToPptx';
import type { Rgb } from '../../../core/geometry/color';
import { type ColorMode, convertColors } from '../../../core/images/pixelColors';
import { uprightFrame } from '../../../core/pdf/pageBoxes';
import type { ExportSource } from './exportSource';
import { noteLostText, notePicturedText } from './reading/noteLostText';
import { type PagePictures, renderPages } from './renderPages';

export interface PowerPointOptions extends PagePictures {
  /** Texts become text boxes over a picture of all else. */
  editable: boolean;
  /** The recognised text of scans too. */
  ocrText?: boolean;
}

export async function writePowerPoint(source: ExportSource, { editable, ocrText, ...pictures }: PowerPointOptions) {
  const doc = await source.doc();
  const sizes = doc.getPages().map(uprightFrame);
  if (!editable) return { bytes: await pagesToPptx(await renderPages(source, sizes, pictures)) };

  // Each page is gone through twice.
  const total = sizes.length;
  const half = (done: number) => source.onProgress(Math.floor(done / 2), total);
  const note = ocrText ? noteLostText : notePicturedText;
  for (const [index, page] of doc.getPages().entries()) note(source, index, page);
  const { textless, texts } = await editableSlides(doc, ocrText, half);
  const file = new Blob([textless as Uint8Array<ArrayBuffer>]);
  const drawn = { file, password: undefined, onProgress: (done: number) => half(total + done) };
  const rendered = await renderPages(drawn, sizes, pictures);
  for (const { runs } of texts.flat().flatMap(({ lines }) => lines))
    for (const run of runs) run.color = asDrawn(run.color, pictures.colors);
  return { bytes: await pagesToPptx(rendered.map((page, index) => ({ ...page, texts: texts[index] ?? [] }))) };
}

/** As a letter of the picture would be. */
function asDrawn(color: Rgb, colors: ColorMode): Rgb {
  const pixel = Uint8Array.from([...color, 1], part => Math.round(255 * part));
  convertColors(pixel, colors);
  const [red = 0, green = 0, blue = 0] = Array.from(pixel, value => value / 255);
  return [red, green, blue];
}
