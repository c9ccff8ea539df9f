import { dashes, drawingPath, pathOf, ROUND, strokeColor } from '../../comments/file/contentPaths';
import { fillColor, formatName, operator, place } from '../../content/writeContent';
import { type Matrix, multiplyMatrices } from '../../geometry/geometry';
import { localFrame } from '../../geometry/viewGeometry';
import { asStream } from '../../pdf/objects';
import type { PDFDocument, PDFRef } from '../../pdf/pdflib';
import { isStandardFamily } from '../../pdfFonts/standardFonts';
import { uprightMatrix } from '../../pictures/embedPicture';
import type { FontsFor, WrittenPart } from '../../systemFonts/fontsFor';
import { fontTextWidth, loadedFontFace } from '../../systemFonts/systemFonts';
import { documentFonts } from '../../text/edits/letters/documentFonts';
import type { AddedImage, AddedShape, AddedText } from '../addedObject';
import { drawnBox } from '../drawnBox';
import { type ObjectStroke, type PlacedRun, placeText } from '../placeText';
import { shapeGeometry } from '../shapes';
import { loadFaces } from '../textRuns';
import { createForm, type LayerForm, registerForm } from './layerForm';

/** What is drawn is in page space, and leaves the state as it was. */
export interface DrawingTools {
  out: PDFDocument;
  fontsFor: FontsFor;
}

export const opacityState = (form: LayerForm, opacity: number) =>
  opacity < 1
    ? [`${form.use('ExtGState', form.resources.context.obj({ Type: 'ExtGState', ca: opacity, CA: opacity }))} gs`]
    : [];

export function drawImage(form: LayerForm, { rect, rotation, opacity }: AddedImage, picture: PDFRef) {
  const { matrix, width, height } = localFrame(rect, rotation);
  form.operators.push('q', ...opacityState(form, opacity), place(matrix));
  const name = drawPicture(form, picture, [width, 0, 0, height, 0, 0]);
  form.operators.push('Q');
  return name;
}

/** Gives the name under which the form has it. `matrix` leads from the unit square to where the picture stands upright. */
export function drawPicture(form: LayerForm, picture: PDFRef, matrix: Matrix) {
  const image = asStream(form.resources.context.lookup(picture));
  const name = form.use('XObject', picture);
  form.operators.push(place(matrix), ...(image ? [place(uprightMatrix(image))] : []), `${name} Do`);
  return name;
}

/** As one group where it is translucent: an arrow's head is no darker where it covers its shaft. */
export async function drawShape(form: LayerForm, shape: AddedShape, { out, fontsFor }: DrawingTools) {
  const operators = shapeOperators(shape);
  if (operators.length === 0) return;
  if (shape.opacity >= 1) return void form.operators.push('q', ...operators, 'Q');
  const whole = createForm(out.context, fontsFor);
  whole.operators.push(...operators);
  const group = await registerForm(out.context, whole, drawnBox(shape), { Group: { S: 'Transparency' } });
  form.operators.push('q', ...opacityState(form, shape.opacity), `${form.use('XObject', group)} Do`, 'Q');
}

function shapeOperators({ rect, rotation, shape, stroke, fill, width: line, points }: AddedShape): string[] {
  const { matrix, width, height } = localFrame(rect, rotation);
  const { outline, closed, head } = shapeGeometry(shape, width, height, line, points);
  const filling = closed ? fill : undefined;
  if (!stroke && !filling) return [];
  const downwards: Matrix = [1, 0, 0, -1, 0, height];
  return [
    place(multiplyMatrices(downwards, matrix)),
    ...(filling ? [fillColor(filling)] : []),
    ...(stroke ? [strokeColor(stroke), operator('w', line), ROUND] : []),
    drawingPath(outline),
    stroke ? (filling ? 'B' : 'S') : 'f',
    ...(stroke && head ? [fillColor(stroke), drawingPath(head), 'B'] : []),
  ];
}

export async function drawText(form: LayerForm, text: AddedText, tools: DrawingTools) {
  await loadFaces(text.style, text.spans);
  const { matrix, height } = localFrame(text.rect, text.rotation);
  const { runs, strokes } = placeText(text);
  const upwards = runs.map(run => ({ ...run, y: height - run.y }));
  form.operators.push(
    ...['q', place(matrix)],
    ...(await drawRuns(form, upwards, tools)),
    ...strokes.flatMap(stroke => drawStroke(stroke, height)),
    'Q',
  );
}

/** The places of their baselines go upwards here. */
export async function drawRuns(form: LayerForm, runs: readonly PlacedRun[], tools: DrawingTools) {
  await fontsReady(runs, tools);
  return runs.flatMap(run => drawRun(form, run, partsOf(run, tools)));
}

/** Before `partsOf` is called. */
export async function fontsReady(runs: readonly PlacedRun[], { out }: DrawingTools) {
  if (runs.some(run => !isStandardFamily(run.style.family))) await documentFonts(out).ready();
}

export const partsOf = (run: PlacedRun, { out, fontsFor }: DrawingTools) =>
  isStandardFamily(run.style.family) ? fontsFor(run, run.style) : inFace(run, out);

function inFace({ text, style }: PlacedRun, out: PDFDocument): WrittenPart[] {
  const face = loadedFontFace(style.family, style.bold, style.italic);
  return face ? [{ font: documentFonts(out).embed({ face }), text, width: fontTextWidth(face, text, 1) }] : [];
}

/** The horizontal scale, in percent. */
export function scaleOf({ size, width, style, foreign }: PlacedRun, parts: readonly WrittenPart[]) {
  const { charSpacing = 0, hScale = 100 } = style;
  const letters = parts.reduce((sum, part) => sum + part.width * size + charSpacing * [...part.text].length, 0);
  return foreign && letters > 0 ? (100 * width) / letters : hScale;
}

export const outlineOf = ({ size, style: { color, outline, outlineColor } }: PlacedRun) =>
  outline
    ? { color: strokeColor(outlineColor ?? color), width: Math.max(0.3, size * 0.04), tr: outlineColor ? 2 : 1 }
    : undefined;

function drawRun({ fonts }: LayerForm, run: PlacedRun, parts: readonly WrittenPart[]) {
  const { x, y, size, style } = run;
  const { color, charSpacing = 0 } = style;
  const scale = scaleOf(run, parts);
  const outline = outlineOf(run);
  const settings = [
    ...(scale === 100 ? [] : [operator('Tz', scale)]),
    ...(charSpacing ? [operator('Tc', charSpacing)] : []),
    ...(outline ? [outline.color, operator('w', outline.width), `${outline.tr} Tr`] : []),
  ];
  const shown = [
    `BT ${fillColor(color)} ${operator('Td', x, y)}`,
    ...parts.map(
      part => `${formatName(fonts.nameOf(part.font))} ${operator('Tf', size)} ${part.font.encodeText(part.text)} Tj`,
    ),
    'ET',
  ];
  return settings.length ? ['q', ...settings, ...shown, 'Q'] : shown;
}

export const drawStroke = ({ x, y, length, width, dash, color }: ObjectStroke, height: number) => [
  `${strokeColor(color)} ${operator('w', width)} ${dashes(dash)}`,
  `${pathOf([
    [x, height - y],
    [x + length, height - y],
  ])} S`,
];
