/*
 * Draws an added image, text or shape on the screen, scaled to the page's zoom. Images become an
 * `img`; text and shapes become SVG in page units under one scaling group. Geometry and text
 * placement come from the core functions, and colours of text and shapes pass through
 * `ShownColors` before they are painted. `ShapeReach` is a separate layer that uses the same
 * geometry as the drawn shape, so what is hit matches what is seen.
 */
import { memo, use, useEffect, useMemo, useState } from 'react';
import { visualSize } from '../../../core/document/viewGeometry';
import type { AddedImage, AddedObject, AddedShape, AddedText } from '../../../core/objects/addedObject';
import { cssFamily } from '../../../core/objects/cssFamily';
import { type PlacedRun, placeText, type TextStroke } from '../../../core/objects/placeText';
import { shapeGeometry } from '../../../core/objects/shapes';
import { loadFaces } from '../../../core/objects/textRuns';
import { binaryUrl } from '../kit/binaryUrl';
import { ShownColors } from '../kit/readingColors';
import { stepsPath } from '../kit/svgPaths';

/** What the editor has put on a page, as its file will show it. It fills a box whose content is upright. */
export const ObjectPicture = memo(function ObjectPicture({ object, scale }: { object: AddedObject; scale: number }) {
  // An image needs no scale, as it is laid out by its box instead of in page units.
  if (object.kind === 'image') return <Picture image={object} />;
  return (
    <svg className="object-drawing" aria-hidden="true">
      <g transform={`scale(${scale})`}>{object.kind === 'text' ? <Text text={object} /> : <Shape shape={object} />}</g>
    </svg>
  );
});

function Picture({ image: { binary, format, opacity } }: { image: AddedImage }) {
  // Without a URL nothing is drawn.
  const url = binaryUrl(binary, format === 'png' ? 'image/png' : 'image/jpeg');
  return url && <img className="object-image" src={url} alt="" draggable={false} style={{ opacity }} />;
}

/**
 * The size is taken as seen with the object's rotation, because the drawing itself is not turned
 * again.
 */
function geometryOf({ shape, rect, rotation, width, points }: AddedShape) {
  const size = visualSize(rect, rotation);
  return shapeGeometry(shape, size.width, size.height, width, points);
}

/** In pixels: a thin line is hard to hit. */
const LEAST_REACH = 10;

/** Where the pointer reaches a shape: what lies within a bare outline is reached itself. */
export function ShapeReach({ shape, scale }: { shape: AddedShape; scale: number }) {
  const { outline, head = [] } = geometryOf(shape);
  // The path is scaled, so the least width is divided by the scale: at scale 2, ten pixels are 5
  // units. A line of width 1 is then reached over 5 units, while one of width 8 keeps its 8. A
  // filled shape is reached inside as well, a bare one on its stroke.
  return (
    <svg className="object-drawing" aria-hidden="true">
      <path
        className="object-reach"
        transform={`scale(${scale})`}
        d={stepsPath([...outline, ...head])}
        strokeWidth={Math.max(shape.width, LEAST_REACH / scale)}
        pointerEvents={shape.fill ? 'all' : 'stroke'}
      />
    </svg>
  );
}

function Shape({ shape }: { shape: AddedShape }) {
  const { shown } = use(ShownColors);
  const { stroke, width, opacity } = shape;
  const { outline, closed, head } = geometryOf(shape);
  // Without a stroke colour there is no line, and the head is left out with it.
  const line = stroke && shown(stroke);
  const drawn = { stroke: line ?? 'none', strokeWidth: width };
  // SVG would fill an open path as if its ends were joined, so a fill colour counts for closed
  // outlines alone.
  const fill = closed && shape.fill ? shown(shape.fill) : 'none';
  // Opacity lies on the group: where head and outline overlap, the colour does not become denser.
  return (
    <g opacity={opacity} strokeLinecap="round" strokeLinejoin="round">
      <path d={stepsPath(outline)} {...drawn} fill={fill} />
      {head && line && <path d={stepsPath(head)} {...drawn} fill={line} />}
    </g>
  );
}

function Text({ text }: { text: AddedText }) {
  // The value is not used for drawing. It changes once fonts are loaded, which makes the memo
  // place the text again with the right widths.
  const faces = useFaces(text);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the widths are those of the faces that are loaded
  const { runs, strokes } = useMemo(() => placeText(text), [text, faces]);
  return (
    <>
      {runs.map(run => (
        <Run key={`${run.x} ${run.y}`} {...run} />
      ))}
      {strokes.map(stroke => (
        <Stroke key={`${stroke.x} ${stroke.y}`} {...stroke} />
      ))}
    </>
  );
}

/** Another value once its installed families can be measured. */
function useFaces({ style, spans }: AddedText) {
  const [faces, setFaces] = useState<unknown>();
  useEffect(() => {
    // Loading may end after the text has changed or gone; the flag keeps such a late result out of
    // the state. An empty result is ignored too, which spares a second placement.
    let isOver = false;
    void loadFaces(style, spans).then(loaded => isOver || !loaded.length || setFaces(loaded));
    return () => {
      isOver = true;
    };
  }, [style, spans]);
  return faces;
}

function Run({ text, x, y, size, width, foreign, style }: PlacedRun) {
  const { shown } = use(ShownColors);
  const { family, bold, italic, color, charSpacing, hScale = 100, outline, outlineColor } = style;
  // An outline without a colour of its own gives hollow letters, drawn in the text colour. With
  // one, the letters are filled and outlined.
  const isHollow = outline && !outlineColor;
  const wide = hScale / 100;
  // The matrix stretches the run horizontally, so a forced length is divided by the same factor: a
  // width of 60 at 80 % is given as 75, which the matrix brings back to 60. The outline is 4 % of
  // the font size, 0.48 at size 12, but not below 0.3, which takes effect under size 7.5.
  return (
    <text
      transform={`matrix(${[wide, 0, 0, 1, x, y]})`}
      fill={isHollow ? 'none' : shown(color)}
      stroke={outline ? shown(outlineColor ?? color) : 'none'}
      strokeWidth={Math.max(0.3, size * 0.04)}
      fontFamily={cssFamily(family)}
      fontSize={size}
      fontWeight={bold ? 700 : undefined}
      fontStyle={italic ? 'italic' : undefined}
      letterSpacing={charSpacing}
      // The screen has these letters in a font of its own.
      {...(foreign && { textLength: width / wide, lengthAdjust: 'spacingAndGlyphs' })}
    >
      {text}
    </text>
  );
}

/**
 * A horizontal line that runs to the right from its start; an empty dash list leaves it solid.
 */
function Stroke({ x, y, length, width, dash, color }: TextStroke) {
  const { shown } = use(ShownColors);
  return (
    <path
      d={`M${x} ${y}h${length}`}
      stroke={shown(color)}
      strokeWidth={width}
      strokeDasharray={dash.length ? dash.join(' ') : undefined}
    />
  );
}
