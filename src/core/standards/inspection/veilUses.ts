import { asName, dictAt, dictOf, nameAt, numberAt, oneOrManyAt, streamAt } from '../../pdf/objects';
import type { PDFDict } from '../../pdf/pdflib';
import type { Listener } from './listener';

/** Few readers see a difference, and writers round. */
export const OPAQUE = 0.999999;
export const PLAIN_MODES = ['Normal', 'Compatible'];

/** Through what the ground can be seen, and which page draws it. */
export function createVeilUses() {
  /** What each page, form, pattern and font draws by name. */
  const drawn = new Map<PDFDict, Set<PDFDict>>();
  const looks = new Map<number, PDFDict[]>();

  return {
    resource(_kind, _name, resource, { holder }) {
      const dict = dictOf(resource);
      if (!dict) return;
      const known = drawn.get(holder) ?? new Set();
      drawn.set(holder, known.add(dict));
    },
    content({ holder, page, isAnnotation }) {
      if (isAnnotation) looks.set(page, [...(looks.get(page) ?? []), holder]);
    },

    /** All that a page draws, its comments included, but not its text and its paths. */
    drawnOn(page: PDFDict, index: number): PDFDict[] {
      const all = new Set([page, ...(looks.get(index) ?? [])]);
      for (const holder of all) for (const dict of drawn.get(holder) ?? []) all.add(dict);
      return [...all].slice(1);
    },
  } satisfies Listener & Record<string, unknown>;
}

export const isGroup = (dict: PDFDict) => nameAt(dictAt(dict, 'Group'), 'S') === 'Transparency';

/** An image, a form, a comment or graphics parameters. */
export function isVeil(dict: PDFDict): boolean {
  if (nameAt(dict, 'Subtype') === 'Image') return !!streamAt(dict, 'SMask') || !!numberAt(dict, 'SMaskInData');
  const isMasked = dictAt(dict, 'SMask') !== undefined;
  return isMasked || isGroup(dict) || isBlended(dict) || isBlended(dictAt(dict, 'ExtGState'));
}

export function isBlended(parameters: PDFDict | undefined): boolean {
  const [mode] = oneOrManyAt(parameters, 'BM').map(asName);
  const isOpaque = ['CA', 'ca'].every(key => (numberAt(parameters, key) ?? 1) >= OPAQUE);
  return !isOpaque || (mode !== undefined && !PLAIN_MODES.includes(mode));
}
