/*
 * Reads a geometry or a matrix from a property that may be a text, an element held in place, or
 * one named in the resources. Text goes to the path parser and an element to the element reader,
 * whose result is then moved by the element's own Transform.
 */
import type { Matrix } from '../geometry/geometry';
import { geometryFromElement } from './geometryFromElement';
import { parsePathData } from './parsePathData';
import type { XpsGeometry } from './path';
import { remember } from './remember';
import { propertyOf, type ResourceScope } from './resourceScope';
import { parseMatrix } from './values';
import { attribute, type XmlNode } from './xpsElement';

/** What is pressed flat can't be seen, and has no way back. */
export const hasArea = ([a, b, c, d]: Matrix) => Math.abs(a * d - b * c) > 1e-12;

export function readMatrix(node: XmlNode, name: string, scope?: ResourceScope): Matrix | undefined {
  const value = propertyOf(node, name, scope);
  const text = typeof value === 'object' ? attribute(value, 'Matrix') : value;
  return text === undefined ? undefined : parseMatrix(text);
}

/** Office cuts out each piece of text with the same rectangle. */
const pathDataOf = remember(parsePathData);
/**
 * Elements are compared by identity, and the same geometry may be handed out again: callers must
 * not change its paths.
 */
const elementGeometryOf = remember(geometryFromElement);

export function readGeometry(node: XmlNode, name: string, scope?: ResourceScope): XpsGeometry | undefined {
  const value = propertyOf(node, name, scope);
  if (typeof value !== 'object') return value === undefined ? undefined : pathDataOf(value);
  const geometry = elementGeometryOf(value);
  const matrix = readMatrix(value, 'Transform', scope);
  if (!geometry || !matrix) return geometry;
  // Builds new paths, since the remembered geometry has to stay as it was before the transform.
  return { ...geometry, path: geometry.path.under(matrix), outline: geometry.outline?.under(matrix) };
}
