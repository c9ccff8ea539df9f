/*
 * Draws the provided pictures on square canvases and encodes each one as a file for the library.
 * `PICTURES` pairs a translated name with a function that draws by way of `line`, `shape` and
 * `disc`, and `systemImages` runs each on a canvas of its own. The names are translated once, as
 * the module loads, so the language must be settled before that.
 */
import type { NewFile } from '../../../bridge/files';
import { t } from '../../i18n';
import { encodeCanvas, penOf } from '../../pdf/pictures/canvas';

type Pen = OffscreenCanvasRenderingContext2D;
type Points = readonly (readonly [x: number, y: number])[];

/**
 * The coordinates of the drawings are written for this side: changing it alone doesn't scale them.
 */
const SIDE = 256;

/**
 * Each list of points is a stroke of its own within one path: its first point, at index 0, takes
 * `moveTo`, the others `lineTo`. So the two bars of the cross aren't joined.
 */
function line(pen: Pen, color: string, width: number, ...lines: Points[]) {
  pen.strokeStyle = color;
  pen.lineWidth = width;
  pen.beginPath();
  for (const points of lines) for (const [index, point] of points.entries()) pen[index ? 'lineTo' : 'moveTo'](...point);
  pen.stroke();
}

/** Its corners are as round as the line around it is wide. */
function shape(pen: Pen, color: string, points: Points, edge = color, width = 8) {
  pen.fillStyle = color;
  pen.strokeStyle = edge;
  pen.lineWidth = width;
  pen.beginPath();
  // On an empty path the first `lineTo` acts as a `moveTo`, so the first point needs no case of
  // its own.
  for (const point of points) pen.lineTo(...point);
  pen.closePath();
  pen.fill();
  pen.stroke();
}

/**
 * By default it is centred and leaves 20 pixels to each side: 128 - 108.
 */
function disc(pen: Pen, color: string, x = SIDE / 2, y = SIDE / 2, radius = 108) {
  pen.fillStyle = color;
  pen.beginPath();
  pen.arc(x, y, radius, 0, 2 * Math.PI);
  pen.fill();
}

/**
 * Ten corners, 36 degrees apart and clockwise from the top, lie by turns 114 and 46 from the
 * centre (128, 136). Corner 0 is at (128, 22), corner 1 at about (155, 99).
 */
const STAR: Points = Array.from({ length: 10 }, (_, corner) => {
  const [angle, radius] = [(corner * Math.PI) / 5, corner % 2 ? 46 : 114];
  return [128 + radius * Math.sin(angle), 136 - radius * Math.cos(angle)];
});

const [GREEN, RED, BLUE, YELLOW, DARK, SKIN, SKIN_EDGE] = [
  '#1e8e3e',
  '#c5221f',
  '#1a5fb4',
  '#f5c211',
  '#3d3846',
  '#f3c9a5',
  '#a86f45',
];

const PICTURES: readonly [name: string, draw: (pen: Pen) => void][] = [
  [
    t('Coche'),
    pen =>
      line(pen, GREEN, 40, [
        [40, 136],
        [100, 196],
        [216, 64],
      ]),
  ],
  [
    t('Croix'),
    pen =>
      line(
        pen,
        RED,
        40,
        [
          [52, 52],
          [204, 204],
        ],
        [
          [204, 52],
          [52, 204],
        ],
      ),
  ],
  [
    t('Flèche'),
    pen =>
      line(
        pen,
        BLUE,
        36,
        [
          [32, 128],
          [216, 128],
        ],
        [
          [148, 56],
          [220, 128],
          [148, 200],
        ],
      ),
  ],
  [t('Étoile'), pen => shape(pen, YELLOW, STAR)],
  [
    t('Attention'),
    pen => {
      shape(
        pen,
        YELLOW,
        [
          [128, 36],
          [232, 216],
          [24, 216],
        ],
        DARK,
        14,
      );
      line(pen, DARK, 22, [
        [128, 100],
        [128, 150],
      ]);
      disc(pen, DARK, 128, 186, 13);
    },
  ],
  [
    t('Main'),
    pen => {
      const finger = (x: number, y: number, width: number, height: number) =>
        shape(
          pen,
          SKIN,
          [
            [x, y],
            [x + width, y],
            [x + width, y + height],
            [x, y + height],
          ],
          SKIN_EDGE,
          10,
        );
      // What is drawn later covers what came before: the large square, the long finger, then three
      // short ones. These start 27 apart and are 24 high, so their edges, 10 wide, overlap in the
      // gap of 3.
      finger(40, 92, 100, 108);
      finger(116, 92, 116, 26);
      for (const y of [120, 147, 174]) finger(108, y, 44, 24);
    },
  ],
  [t('Pastille verte'), pen => disc(pen, GREEN)],
  [t('Pastille rouge'), pen => disc(pen, RED)],
];

/** The pictures that come with the program, drawn when they are wanted. */
export const systemImages = (): Promise<NewFile[]> =>
  Promise.all(
    PICTURES.map(async ([name, draw]) => {
      const canvas = new OffscreenCanvas(SIDE, SIDE);
      const pen = penOf(canvas);
      // `line` and `shape` don't set these themselves: the round ends and corners of all the
      // drawings come from here.
      pen.lineCap = 'round';
      pen.lineJoin = 'round';
      draw(pen);
      return { name: `${name}.png`, bytes: await encodeCanvas(canvas) };
    }),
  );
