/*
 * Draws one added object: an image as an img element, a text or a shape as SVG scaled from points
 * to pixels. ShapeReach draws the same outline again for the pointer, and both take it from
 * geometryOf, so that what is seen and what is hit agree. Shapes and the lines of a text pass
 * their colors through ShownColors. Images are drawn with their own.
 */
import { memo, use, useMemo } from 'react';
import type { AddedImage, AddedObject, AddedShape, AddedText } from '../../../core/addedObjects/addedObject';
import { type ObjectStroke, placeText } from '../../../core/addedObjects/placeText';
import { shapeGeometry } from '../../../core/addedObjects/shapes';
import { visualSize } from '../../../core/geometry/viewGeometry';
import { binaryUrl } from '../kit/binaryUrl';
import { ShownColors } from '../kit/pageLayers/readingColors';
import { stepsPath } from '../kit/pageLayers/svgPaths';
import { TextRunSvg, useFaces } from '../kit/pageLayers/TextRunSvg';

/** What the editor has put on a page, as its file will show it. It fills a box whose content is upright. */
export const ObjectPicture = memo(function ObjectPicture({ object, scale }: { object: AddedObject; scale: number }) {
  if (object.kind === 'image') return <Picture image={object} />;
  return (
    <svg className="object-drawing" aria-hidden="true">
      <g transform={`scale(${scale})`}>{object.kind === 'text' ? <Text text={object} /> : <Shape shape={object} />}</g>
    </svg>
  );
});

function Picture({ image: { binary, format, opacity } }: { image: AddedImage }) {
  // Any format other than png is served as JPEG. While there is no address, nothing is drawn.
  const url = binaryUrl(binary, format === 'png' ? 'image/png' : 'image/jpeg');
  return url && <img className="object-image" src={url} alt="" draggable={false} style={{ opacity }} />;
}

function geometryOf({ shape, rect, rotation, width, points }: AddedShape) {
  // The outline is made for the size as seen, rotation included, because the box that it fills is
  // upright already.
  const size = visualSize(rect, rotation);
  return shapeGeometry(shape, size.width, size.height, width, points);
}

/** In pixels: a thin line is hard to hit. */
const LEAST_REACH = 10;

/** Where the pointer reaches a shape: what lies within a bare outline is reached itself. */
export function ShapeReach({ shape, scale }: { shape: AddedShape; scale: number }) {
  const { outline, head = [] } = geometryOf(shape);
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
  // Without a stroke there is no line, and then no head either, since the head is filled with the
  // color of the line.
  const line = stroke && shown(stroke);
  const drawn = { stroke: line ?? 'none', strokeWidth: width };
  // An open outline stays unfilled even if the shape has a fill: SVG would close it with a
  // straight edge and fill that.
  const fill = closed && shape.fill ? shown(shape.fill) : 'none';
  // The opacity is set on the group, not on the paths: otherwise the fill would show through the
  // inner half of the stroke, and the line through its head.
  return (
    <g opacity={opacity} strokeLinecap="round" strokeLinejoin="round">
      <path d={stepsPath(outline)} {...drawn} fill={fill} />
      {head && line && <path d={stepsPath(head)} {...drawn} fill={line} />}
    </g>
  );
}

function Text({ text }: { text: AddedText }) {
  const faces = useFaces(text.style, text.spans);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the widths are those of the faces that are loaded
  const { runs, strokes } = useMemo(() => placeText(text), [text, faces]);
  return (
    <>
      {runs.map(run => (
        <TextRunSvg key={`${run.x} ${run.y}`} {...run} />
      ))}
      {strokes.map(stroke => (
        <Stroke key={`${stroke.x} ${stroke.y}`} {...stroke} />
      ))}
    </>
  );
}

/**
 * One horizontal line from its left end: x 10, y 20 and length 50 give "M10 20h50". An empty dash
 * list leaves the attribute out, so the line is solid.
 */
function Stroke({ x, y, length, width, dash, color }: ObjectStroke) {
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
