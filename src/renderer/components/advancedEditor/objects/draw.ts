// What is drawn on a page with the pointer: shapes, pictures from the library, and the zones of printed tables.

import type { NewFile } from '../../../../bridge/files';
import { isPathShape, type ShapeKind } from '../../../../core/addedObjects/shapes';
import { extraId } from '../../../../core/advancedEditor/additions/advancedExtras';
import { drawnPlace, shapeFrame } from '../../../../core/advancedEditor/additions/placeBox';
import { boundsOf, type Point } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { type Drawing, editorUi, say } from '../../../state/advancedEditor/editorUi';
import { pageInView } from '../../../state/advancedEditor/editorView';
import { finishTyping } from '../../../state/typing/typing';
import type { AppWindow } from '../../../window/appWindow';
import { focusViewer } from '../../kit/keys/viewerKeys';
import { convertTable } from '../tables/convertTable';
import { addBox } from './changeBoxes';
import { insertPicture } from './insertPicture';
import { pushing, shapeLook } from './looks';
import { placeFor } from './placeFor';

/**
 * Typing ends before the drawing starts, and the viewer takes the focus from the ribbon or dialog.
 */
function begin(app: AppWindow, drawing: Drawing, message: string) {
  finishTyping(app);
  app.set(editorUi, { drawing, message });
  focusViewer();
}

/**
 * The message depends on how the shape is drawn. Free hand is tested first, because it would
 * otherwise get the message for straight lines.
 */
export function startShape(app: AppWindow, shape: ShapeKind) {
  const how =
    shape === 'freehand'
      ? t('Main levée : dessinez sur la page, bouton de la souris enfoncé (Échap : annuler).')
      : isPathShape(shape)
        ? t('Tracez le trait sur la page, de son début à sa fin (Échap : annuler).')
        : t('Tracez la forme sur la page à la taille voulue ; un clic : taille par défaut (Échap : annuler).');
  begin(app, { kind: 'shape', shape }, how);
}

/**
 * Only the last extension is cut from the name shown: rose.v2.svg becomes rose.v2.
 */
export const startClipArt = (app: AppWindow, picture: NewFile) =>
  begin(
    app,
    { kind: 'clipArt', picture },
    t(
      '« {name} » : tracez un rectangle sur la page à la taille voulue (un clic : taille par défaut ; Échap : annuler).',
      {
        name: picture.name.replace(/\.[^.]*$/, ''),
      },
    ),
  );

/** Each drawing makes one thing. The points are those of the page as it is shown. */
export function finishDrawing(app: AppWindow, drawing: Drawing, pageId: string, points: readonly Point[]) {
  // Escape may have ended it meanwhile.
  if (app.get(editorUi).drawing !== drawing) return;
  // Cleared before anything is made, so that a message from the steps below, such as that of a
  // stroke too short, is not wiped out.
  app.set(editorUi, { drawing: null, message: '', pageId });
  // A shape is added at once; a picture and a table are started without waiting for them to
  // finish.
  if (drawing.kind === 'shape') drawShape(app, drawing.shape, pageId, points);
  else if (drawing.kind === 'clipArt') void insertPicture(app, drawing.picture, { pageId, place: drawnPlace(points) });
  else void convertTable(app, pageId, boundsOf(points));
}

/**
 * In points of the page as shown: the side of the square for which a place is sought, and the
 * length of a line drawn by key.
 */
const USUAL_LINE = 100;

/** Without a pointer: in its usual size, where the next box comes. A zone and a free hand can't do without one. */
export function drawByKey(app: AppWindow) {
  const { drawing } = app.get(editorUi);
  const page = pageInView(app);
  if (!drawing || !page || drawing.kind === 'table') return;
  // A square is asked for even for a line, which then runs along its top edge: from a place at 50,
  // 200 it goes to 150, 200.
  const { x, y } = placeFor(app, page.id, { width: USUAL_LINE, height: USUAL_LINE }, pushing(app));
  const isLine = drawing.kind === 'shape' && isPathShape(drawing.shape);
  if (isLine && drawing.shape === 'freehand') return;
  // A single point stands for a click, which gives the usual size. With a place at 50, 200 it is
  // 100, 250.
  const middle: Point = [x + USUAL_LINE / 2, y + USUAL_LINE / 2];
  finishDrawing(
    app,
    drawing,
    page.id,
    isLine
      ? [
          [x, y],
          [x + USUAL_LINE, y],
        ]
      : [middle],
  );
}

/**
 * Turns the drawn points into a box with the look chosen last. shapeFrame gives nothing when the
 * stroke is too short, and then only a message appears.
 */
function drawShape(app: AppWindow, shape: ShapeKind, page: string, points: readonly Point[]) {
  const frame = shapeFrame(shape, points);
  if (!frame) return say(app, t('Trait trop court : tracez-le en gardant le bouton de la souris enfoncé.'));
  const look = app.get(shapeLook);
  // Lines have no fill, whatever the look holds. In the new box fill comes after the spread look,
  // so that this null wins; shapeLook itself keeps its fill for the next closed shape.
  const fill = isPathShape(shape) ? null : look.fill;
  addBox(app, { id: extraId('shape'), kind: 'shape', page, shape, ...look, fill, ...frame, ...pushing(app) });
  // Opens the tab of the selected box, which addBox has just made the new shape.
  app.set(editorUi, { tab: 'box' });
}
