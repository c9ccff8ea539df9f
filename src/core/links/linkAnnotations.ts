// The editor's links as Link annotations (ISO 32000-1, 12.5.6.5), written and read back.
import { compact, unlessEmpty } from '../../shared/compact';
import type { TakenLink } from '../document/pageRef';
import { normalizeRect } from '../geometry/geometry';
import { annotations, appendAnnotations, removeAnnotationRefs } from '../pdf/annotations';
import {
  asDict,
  deleteEntries,
  dictAt,
  entryAt,
  flagAt,
  nameAt,
  numberAt,
  numbersAt,
  objectAt,
  objectId,
  setEntries,
  setEntry,
  textAt,
} from '../pdf/objects';
import { rectOf } from '../pdf/pageBoxes';
import type { PDFDict, PDFDocument, PDFPage, PDFRef } from '../pdf/pdflib';
import { textString } from '../pdf/textString';
import { resolverOf } from './destinations';
import { DEFAULT_LINK_STYLE, type LinkStyle, type NewLink, newLinkId } from './newLink';
import { chainedActions, chainOf, type TargetReading, targetOfAction, targetOfDest } from './readTargets';
import { actionFor, actionsFor, type Places, setActions } from './writeTargets';

const PRINT_FLAG = 4;
const LOCKED_FLAG = 128;

const HIGHLIGHTS = { none: 'N', invert: 'I', outline: 'O', push: 'P' } as const;
const DASHES = { solid: 'S', dashed: 'D', underline: 'U' } as const;
/** Under /OPdfWindow: the standard /NewWindow can't tell a choice from none. */
const WINDOWS = { new: 'New', same: 'Same' } as const;

const meaningOf = <Word extends string>(names: Record<Word, string>, name: string | undefined) =>
  (Object.keys(names) as Word[]).find(word => names[word] === name);

/** The file's links that were taken over, by their ranks in the source page's /Annots. */
export type TakenAnnotations = ReadonlyMap<number, PDFRef>;

interface Originals {
  taken: TakenAnnotations;
  /** The links that have lost their target. */
  orphans: ReadonlySet<PDFDict>;
}

/** Says how many were written: one that leads nowhere is not. One that came from the file is changed in its place. */
export function writeNewLinks(
  out: PDFDocument,
  page: PDFPage,
  links: readonly NewLink[],
  places: Places,
  { taken, orphans }: Originals = { taken: new Map(), orphans: new Set() },
): number {
  const left = new Map(taken);
  const present = new Set(annotations(page).map(({ ref }) => ref));
  const added: PDFRef[] = [];
  let count = 0;
  for (const link of links) {
    const ref = left.get(link.origin?.index ?? -1);
    const original = ref && asDict(out.context.lookup(ref));
    const dict = original ?? out.context.obj({ Type: 'Annot', Subtype: 'Link', NM: textString(link.id) });
    const before = original && link.origin?.read;
    const keepsTarget = before && !orphans.has(dict) && isSame(aimOf(link), aimOf(before));
    if (!keepsTarget && !writeAim(out, dict, link, places)) continue;
    count++;
    left.delete(link.origin?.index ?? -1);
    if (!before || !isSame(link.rect, before.rect)) {
      setEntry(dict, 'Rect', normalizeRect(...link.rect));
      // These entries say where the link was.
      deleteEntries(dict, 'QuadPoints', 'AP', 'AS');
    }
    if (!before || !isSame(link.style, before.style)) writeStyle(dict, link.style);
    const flags = numberAt(dict, 'F') ?? PRINT_FLAG;
    setEntries(dict, {
      F: link.locked ? flags | LOCKED_FLAG : flags & ~LOCKED_FLAG,
      OPdfWindow: link.window && WINDOWS[link.window],
      OPdfLink: textString(link.id),
    });
    if (!ref || !present.has(ref)) added.push(ref ?? out.context.register(dict));
  }
  removeAnnotationRefs(page, [...left.values()]);
  if (added.length) appendAnnotations(page, added);
  return count;
}

const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

const aimOf = ({ target, then, window }: Omit<NewLink, 'origin'>) => [target, then ?? [], window];

function writeAim(out: PDFDocument, dict: PDFDict, { target, then, window }: NewLink, places: Places) {
  const newWindow = window !== 'same';
  const action = actionFor(out, target, places, newWindow);
  if (!action) return false;
  const former = chainedActions(dictAt(dict, 'A'));
  deleteEntries(dict, 'Dest', 'A', 'PA');
  setActions(dict, action, actionsFor(out, then, places, newWindow, former));
  return true;
}

function writeStyle(dict: PDFDict, { visible, color, width, dash, highlight }: LinkStyle = DEFAULT_LINK_STYLE) {
  deleteEntries(dict, 'AP', 'AS');
  setEntries(dict, {
    Border: [0, 0, visible ? width : 0],
    H: HIGHLIGHTS[highlight],
    BS: visible ? { W: width, S: DASHES[dash], D: dash === 'dashed' ? [3, 2] : undefined } : { W: 0 },
    C: visible ? color : undefined,
  });
}

/** The links at these ranks of a page's /Annots, which must still be those of its source. */
export const linkRefsAt = (page: PDFPage, indexes: ReadonlySet<number>): TakenAnnotations =>
  new Map(
    annotations(page).flatMap(({ index, ref, dict }) =>
      ref && indexes.has(index) && nameAt(dict, 'Subtype') === 'Link' ? [[index, ref]] : [],
    ),
  );

/** A link of a file, ready for `takeLink` and `setNewLinks`. */
export interface ReadLink extends TakenLink {
  link: NewLink;
}

type PageIdOf = TargetReading['pageIdOf'];

/** The links that the editor has written. One that can't be read is not among them, and stays in the file as it is. */
export const readNewLinks = (page: PDFPage, pageIdOf: PageIdOf, keepsNames = true) =>
  readLinks(page, { pageIdOf, resolver: resolverOf(page.doc), keepsNames }, dict => textAt(dict, 'OPdfLink'));

/** The links of other programs that can be taken over, each with a new id. */
export const readForeignLinks = (page: PDFPage, pageIdOf: PageIdOf) =>
  readLinks(page, { pageIdOf, resolver: resolverOf(page.doc) }, dict =>
    entryAt(dict, 'OPdfLink') ? undefined : newLinkId(),
  );

const readLinks = (page: PDFPage, reading: TargetReading, idOf: (dict: PDFDict) => string | undefined): ReadLink[] =>
  annotations(page).flatMap(({ index, ref, dict }) => {
    const id = nameAt(dict, 'Subtype') === 'Link' && idOf(dict);
    const link = id && convertLink(dict, id, reading);
    return ref && link ? [{ index, annotationId: objectId(ref), link }] : [];
  });

function convertLink(dict: PDFDict, id: string, reading: TargetReading): NewLink | null {
  const rect = rectOf(objectAt(dict, 'Rect'));
  const action = dictAt(dict, 'A');
  const target = action ? targetOfAction(action, reading) : targetOfDest(objectAt(dict, 'Dest'), reading);
  if (!rect || !target) return null;
  const style = readStyle(dict);
  return compact({
    id,
    rect,
    target,
    style: style.visible || style.highlight !== 'invert' ? style : undefined,
    then: unlessEmpty(chainOf(action, reading)),
    locked: (numberAt(dict, 'F') ?? 0) & LOCKED_FLAG ? true : undefined,
    window:
      meaningOf(WINDOWS, nameAt(dict, 'OPdfWindow')) ?? (flagAt(action, 'NewWindow') === false ? 'same' : undefined),
  });
}

/** Of the frame of a link; 0 for one that nobody sees. */
export function frameWidthOf(dict: PDFDict): number {
  const border = dictAt(dict, 'BS');
  const unsaid = border || entryAt(dict, 'Border') ? 0 : 1;
  return numberAt(border, 'W') ?? numbersAt(dict, 'Border')?.[2] ?? unsaid;
}

function readStyle(dict: PDFDict): LinkStyle {
  const width = frameWidthOf(dict);
  const color = numbersAt(dict, 'C') ?? [];
  const [red = 0, green = 0, blue = 0] = color.length >= 3 ? color : DEFAULT_LINK_STYLE.color;
  return {
    visible: width > 0,
    color: [red, green, blue],
    width: width >= 3 ? 3 : width >= 2 ? 2 : 1,
    dash: meaningOf(DASHES, nameAt(dictAt(dict, 'BS'), 'S')) ?? 'solid',
    highlight: meaningOf(HIGHLIGHTS, nameAt(dict, 'H')) ?? 'invert',
  };
}
