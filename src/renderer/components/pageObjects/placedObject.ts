/*
 * Joins an object of the page with its edit and with the box it takes up on screen.
 */
import { transformRect } from '../../../core/geometry/geometry';
import { editedBBox } from '../../../core/pageObjects/editGeometry';
import type { ObjectEdit } from '../../../core/pageObjects/objectEdit';
import type { PageObject } from '../../../core/pageObjects/pageObject';
import { type Box, boxOfRect } from '../../../core/viewer/pageLayout';
import type { PageFrame } from '../kit/pageLayers/pageFrame';

/** An object as it is shown. */
export interface PlacedObject {
  object: PageObject;
  edit: ObjectEdit;
  /** Around it, in pixels from the page's corner. */
  box: Box;
}

/**
 * The edit is applied first, in the page's own coordinates, and the result is then taken to the
 * layer's pixels. The other way round, offsets would be counted in pixels.
 */
export const placeObject = ({ toLayer }: PageFrame, object: PageObject, edit: ObjectEdit): PlacedObject => ({
  object,
  edit,
  box: boxOfRect(transformRect(toLayer, editedBBox(object.bbox, edit))),
});
