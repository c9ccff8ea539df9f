import { cssFamily } from '../../../core/addedObjects/cssFamily';
import type { PlacedRun } from '../../../core/addedObjects/placeText';
import { loadFaces } from '../../../core/addedObjects/textRuns';
import { lineRuns, type PlacedLine, placeWatermark, watermarkStyle } from '../../../core/decorations/placeDecorations';
import type { Base64Image } from '../../../core/document/base64Image';
import { hexOf } from '../../../core/geometry/color';
import type { Matrix, Size } from '../../../core/geometry/geometry';
import { paintLetterhead } from './paintLetterhead';
import { pictureUrl } from './pictureUrl';
import type { Underlay } from './underlay';

/** Leaves the state of the context as it was. `toPixels` leads there from page space. */
export async function paintUnderlay(context: CanvasRenderingContext2D, underlay: Underlay, toPixels: Matrix) {
  for (const settings of underlay.watermarks) {
    const isText = settings.kind === 'text';
    if (isText) await loadFaces(watermarkStyle(settings));
    const picture = isText ? undefined : await pictureOf(settings.image);
    const placed = placeWatermark(settings, underlay.view, underlay.rotation, underlay.context);
    if (!placed) continue;
    context.save();
    context.transform(...toPixels);
    context.transform(...placed.matrix);
    context.scale(1, -1);
    context.globalAlpha = settings.opacity;
    if (placed.line) drawLine(context, placed.line);
    if (picture && placed.size) drawPicture(context, picture, placed.size);
    context.restore();
  }
  for (const laid of underlay.letterheads) await paintLetterhead(context, laid, underlay, toPixels);
}

function drawLine(context: CanvasRenderingContext2D, line: PlacedLine) {
  context.fontKerning = 'none';
  context.textRendering = 'geometricPrecision';
  for (const run of lineRuns(line)) drawRun(context, run);
}

/** As `TextRunSvg` does. */
function drawRun(context: CanvasRenderingContext2D, { text, x, y, size, width, foreign, style }: PlacedRun) {
  const { family, bold, italic, color, outline } = style;
  context.save();
  context.font = `${italic ? 'italic' : 'normal'} ${bold ? 700 : 400} ${size}px ${cssFamily(family)}`;
  context.translate(x, -y);
  const own = foreign ? context.measureText(text).width : 0;
  if (own) context.scale(width / own, 1);
  if (outline) {
    context.strokeStyle = hexOf(color);
    context.lineWidth = Math.max(0.3, size * 0.04);
    context.strokeText(text, 0, 0);
  } else {
    context.fillStyle = hexOf(color);
    context.fillText(text, 0, 0);
  }
  context.restore();
}

const pictures = new WeakMap<Base64Image, Promise<HTMLImageElement | undefined>>();

/** Nothing for a damaged picture: the file goes without it too. */
function pictureOf(image: Base64Image | undefined) {
  if (!image) return undefined;
  const known = pictures.get(image);
  if (known) return known;
  const picture = Object.assign(new Image(), { src: pictureUrl(image) ?? '' });
  const ready = picture.decode().then(
    () => picture,
    () => undefined,
  );
  pictures.set(image, ready);
  return ready;
}

const drawPicture = (context: CanvasRenderingContext2D, picture: HTMLImageElement, { width, height }: Size) =>
  context.drawImage(picture, -width / 2, -height / 2, width, height);
