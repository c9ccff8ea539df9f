import { drawnRecord } from '../../../core/forms/fields/drawnRecord';
import type { Rect } from '../../../core/geometry/geometry';
import { type Off, Signal } from '../../../shared/signal';
import type { ChangedWidget } from '../../state/forms/changedWidgets';
import type { AnnotationPicture } from '../drawing/drawAnnotation';
import type { Look } from '../drawing/look';
import type { DocumentSource } from '../opening/source';
import { answerSheet, nameOnSheet } from './answerSheet';
import { fontRoom } from './fontRoom';

/** How a page shows its answers. */
export interface Showing {
  source: DocumentSource;
  pageIndex: number;
  /** The total one. */
  rotation: number;
  /** Of the page, as in a `PageView`. */
  box?: Rect | undefined;
  look: Look;
}

/** Null for what can't be drawn. By their pixels per point. */
type Pictures = Map<number, AnnotationPicture | null>;

/** Of those that nobody shows: undo and redo go back to them. */
const BUDGET_BYTES = 16 * 1024 ** 2;
/** The view, thumbnails and the loupe show one answer at a time. Each zoom draws another. */
const MOST_SCALES = 3;
/** How many answers are drawn together: of more, the others wait. */
const AT_ONCE = 12;

/** In the order in which they were last wanted. They go with their file. */
const kept = new WeakMap<DocumentSource, Map<string, Pictures>>();
const holders = new Map<string, number>();
const changed = new Signal();
let version = 0;

export const onAnswerPictures = changed.on;
export const answerPicturesVersion = () => version;

/** A box looks alike whatever else of its field is on. */
const shownBy = ({ widget: { type, exportValue }, answer }: ChangedWidget) =>
  type === 'radio' || type === 'checkbox' ? answer === true || answer === exportValue : answer;

const keyOf = ({ source, rotation, box, look }: Showing, changed: ChangedWidget) =>
  JSON.stringify([source.id, changed.widget.id, shownBy(changed), rotation, box, look]) +
  (drawnRecord(changed.widget)?.text ?? '');

function picturesOf(showing: Showing, changed: ChangedWidget) {
  return kept.get(showing.source)?.get(keyOf(showing, changed));
}

/** The sharpest that there is, unless there is one at this scale. Null when it can't be drawn, nothing until it is. */
export function answerPicture(showing: Showing, changed: ChangedWidget, scale: number) {
  const pictures = picturesOf(showing, changed);
  if (!pictures) return undefined;
  return pictures.get(scale) ?? pictures.get(Math.max(...pictures.keys()));
}

/** Kept pictures go, but not those. */
export function holdAnswers(showing: Showing, shown: readonly ChangedWidget[]): Off {
  const keys = shown.map(one => keyOf(showing, one));
  for (const key of keys) holders.set(key, (holders.get(key) ?? 0) + 1);
  return () => {
    for (const key of keys) {
      const left = (holders.get(key) ?? 1) - 1;
      if (left) holders.set(key, left);
      else holders.delete(key);
    }
  };
}

function keep(showing: Showing, one: ChangedWidget, scale: number, picture: AnnotationPicture | null) {
  const ofSource = kept.get(showing.source) ?? new Map<string, Pictures>();
  kept.set(showing.source, ofSource);
  const key = keyOf(showing, one);
  const pictures: Pictures = ofSource.get(key) ?? new Map();
  ofSource.delete(key);
  ofSource.set(key, pictures.set(scale, picture));
  const [oldest] = pictures.keys();
  if (pictures.size > MOST_SCALES && oldest !== undefined) pictures.delete(oldest);
}

const bytesOf = (pictures: Pictures) =>
  [...pictures.values()].reduce(
    (sum, picture) => sum + 4 * (picture ? picture.canvas.width * picture.canvas.height : 0),
    0,
  );

function keepWithinBudget(source: DocumentSource) {
  const ofSource = kept.get(source);
  const unused = [...(ofSource ?? [])].filter(([key]) => !holders.has(key));
  let bytes = unused.reduce((sum, [, pictures]) => sum + bytesOf(pictures), 0);
  for (const [key, pictures] of unused) {
    if (bytes <= BUDGET_BYTES) return;
    bytes -= bytesOf(pictures);
    ofSource?.delete(key);
  }
}

const underWay = new Set<string>();

/** Draws those of which there is no picture at this scale, the first of them first. */
export async function drawAnswers(
  showing: Showing,
  wanted: readonly ChangedWidget[],
  scale: number,
  signal: AbortSignal,
) {
  const nameOf = (one: ChangedWidget) => `${scale} ${keyOf(showing, one)}`;
  const isMissing = (one: ChangedWidget) => !picturesOf(showing, one)?.has(scale) && !underWay.has(nameOf(one));
  let left = wanted;
  async function drawSome(): Promise<void> {
    const part = left.filter(isMissing).slice(0, AT_ONCE);
    if (part.length === 0 || signal.aborted) return;
    // Each answer is drawn once, even if it is too large to be kept.
    left = left.filter(one => !part.includes(one));
    const names = part.map(nameOf);
    for (const name of names) underWay.add(name);
    try {
      await drawPart(showing, part, scale);
    } finally {
      for (const name of names) underWay.delete(name);
    }
    keepWithinBudget(showing.source);
    version++;
    changed.emit();
    return drawSome();
  }
  // While some are drawn, the next are written.
  await Promise.all([drawSome(), drawSome()]);
}

async function drawPart(showing: Showing, part: readonly ChangedWidget[], scale: number): Promise<void> {
  const { source, pageIndex, rotation, box, look } = showing;
  // Two that were one field in their file may have two answers by now.
  const names = new Map(part.map(one => [nameOnSheet(one.widget), one.widget.name]));
  const apart = part.filter(({ widget }) => names.get(nameOnSheet(widget)) !== widget.name);
  if (apart.length) {
    await drawPart(showing, apart, scale);
    return drawPart(
      showing,
      part.filter(one => !apart.includes(one)),
      scale,
    );
  }
  try {
    const [{ view, placeOf, end }, { drawPlaced }] = await Promise.all([
      answerSheet(source, pageIndex, part),
      import('../drawing/drawAnnotation'),
    ]);
    try {
      const { signal } = new AbortController();
      const draw = ({ widget: { id, rect } }: ChangedWidget) =>
        drawPlaced(
          { ...view, box },
          placeOf(id),
          { rect, blendMode: 'normal', owner: fontRoom() },
          scale,
          rotation,
          look,
          signal,
        );
      const pictures = await Promise.all(part.map(draw));
      for (const [index, one] of part.entries()) keep(showing, one, scale, pictures[index] ?? null);
    } finally {
      end();
    }
  } catch (error) {
    const [first] = part;
    if (first && part.length === 1) {
      console.error(error);
      return keep(showing, first, scale, null);
    }
    // An answer that fails takes no other with it.
    const half = Math.ceil(part.length / 2);
    await drawPart(showing, part.slice(0, half), scale);
    await drawPart(showing, part.slice(half), scale);
  }
}
