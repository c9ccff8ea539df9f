// The actions of a file as targets. Scripts, programs and unsafe addresses give none.
import { compact } from '../../shared/compact';
import { storedAttachments } from '../attachments/readAttachments';
import { isLinkableFile, isSafeFilePath, isSafeUrl } from '../document/addresses';
import { type FileAction, isLinkCommand, type LinkTarget, viewTop } from '../document/linkTarget';
import { readActionDict } from '../forms/actions/actionDict';
import { isFormAction } from '../forms/actions/formAction';
import { asNumber, deleteEntries, dictAt, dictsAt, entryAt, listAt, nameAt, objectAt, textAt } from '../pdf/objects';
import type { PDFDict, PDFObject } from '../pdf/pdflib';
import { type DestResolver, destName, topOf } from './destinations';

/**
 * The set of seen actions also holds the starting one, so 20 others can follow it.
 */
const MAX_CHAINED = 20;
/** In points: so near to the upper edge, a height means that edge. */
const AT_THE_EDGE = 0.5;

export interface TargetReading {
  resolver: DestResolver;
  /** Nothing for a page that the document doesn't have. */
  pageIdOf(pageIndex: number): string | undefined;
  /** For what the editor has written: a named destination stays one, rather than becoming its page. */
  keepsNames?: boolean;
}

/**
 * Null when the destination can't be resolved or its page has no id here.
 */
export function targetOfDest(dest: PDFObject | undefined, reading: TargetReading): LinkTarget | null {
  const { resolver, pageIdOf, keepsNames } = reading;
  // The name is kept without being looked up, so this gives a target even for a name that leads
  // nowhere.
  const name = keepsNames && destName(dest);
  if (name) return { kind: 'dest', name };
  const resolved = resolver.resolve(dest);
  const pageId = resolved && pageIdOf(resolved.pageIndex);
  if (!resolved || !pageId) return null;

  // Fit and FitB show the whole page, FitH and FitBH its width. Other kinds, such as XYZ, leave
  // the zoom out.
  const fit = String(resolved.view[0]);
  const zoom = /^FitB?$/.test(fit) ? 'fit' : /^FitB?H$/.test(fit) ? 'width' : undefined;
  const top = viewTop(resolved.view);
  // A missing height counts as the edge itself. With the edge at 842, a top of 841.7 is left out
  // as being the edge, while 700 is kept.
  const [, edge = 0] = topOf(resolver.doc, resolver.doc.getPage(resolved.pageIndex).ref) ?? [];
  return compact({ kind: 'page', pageId, zoom, top: Math.abs((top ?? edge) - edge) > AT_THE_EDGE ? top : undefined });
}

/**
 * Null means that the action has no target of its own here; chainOf still records such a one by
 * its type.
 */
export function targetOfAction(action: PDFDict, reading: TargetReading): LinkTarget | null {
  switch (nameAt(action, 'S')) {
    case 'GoTo':
      return targetOfDest(objectAt(action, 'D'), reading);
    case 'URI': {
      const url = textAt(action, 'URI') ?? '';
      return isSafeUrl(url) ? { kind: 'url', url } : null;
    }
    case 'Named': {
      const command = nameAt(action, 'N') ?? '';
      return isLinkCommand(command) ? { kind: 'command', command } : null;
    }
    case 'GoToE': {
      const step = dictAt(action, 'T');
      // Only a file embedded directly in this document counts: R must be C, for a child, and a
      // further T would lead on into another file.
      const key = nameAt(step, 'R') === 'C' && !entryAt(step, 'T') && textAt(step, 'N');
      if (!key) return null;
      const files = storedAttachments(reading.resolver.doc);
      const file = files.find(({ keyText }) => keyText === key);
      // The id is given only where the name is shared: the attachment of rank 2 then gets "#2". A
      // key that no attachment has serves as the name itself.
      const hasTwin = files.some(other => other !== file && other.name === file?.name);
      return compact({
        kind: 'attachment',
        name: file?.name ?? key,
        id: file && hasTwin ? `#${file.rank}` : undefined,
      });
    }
    case 'GoToR':
    case 'Launch': {
      const file = dictAt(action, 'F');
      // The file may be a dictionary, whose Unicode name goes first, or a plain string in F.
      const path = textAt(file, 'UF') ?? textAt(file, 'F') ?? textAt(action, 'F') ?? '';
      if (entryAt(action, 'Win') || !isLinkableFile(path)) return null;
      // Pages of another file are counted from 0 in D, so a first entry of 2 becomes page 3.
      const index = isSafeFilePath(path) ? asNumber(listAt(action, 'D')?.[0]) : undefined;
      return compact({ kind: 'file', path, page: index === undefined ? undefined : index + 1 });
    }
    default: {
      const form = readActionDict(action);
      return isFormAction(form) ? { kind: 'form', action: form } : null;
    }
  }
}

/** The actions that follow this one, in the order in which readers carry them out. */
export function chainedActions(action: PDFDict | undefined): PDFDict[] {
  // Holds the starting action too, so a chain that leads back to it ends there.
  const seen = new Set([action]);
  const follow = (before: PDFDict | undefined): PDFDict[] =>
    dictsAt(before, 'Next').flatMap(next => {
      if (seen.has(next) || seen.size > MAX_CHAINED) return [];
      seen.add(next);
      // Depth first: if B and C follow the action and D follows B, the order is B, D, C.
      return [next, ...follow(next)];
    });
  return follow(action);
}

export function chainOf(action: PDFDict | undefined, reading: TargetReading): LinkTarget[] {
  const actions = chainedActions(action);
  return actions.flatMap((next, index): LinkTarget[] => {
    const target = targetOfAction(next, reading);
    const type = nameAt(next, 'S');
    if (target) return [target];
    // A jump to nowhere is nothing to keep.
    if (!type || type === 'GoTo') return [];
    // The rank counts the earlier actions of the same type, including those that gave a target: in
    // a chain of JavaScript, URI, JavaScript, the last has rank 1. keptAction finds the action
    // again by type and rank, so it needs the same chain in the same order.
    return [{ kind: 'other', type, rank: ofType(actions.slice(0, index), type).length }];
  });
}

const ofType = (actions: readonly PDFDict[], type: string) => actions.filter(action => nameAt(action, 'S') === type);

/** The one that a target stands for, alone. */
export const keptAction = (actions: readonly PDFDict[], { type, rank }: FileAction): PDFDict | undefined => {
  // Next is taken from a clone, so the file's own chain stays whole.
  const copy = ofType(actions, type)[rank]?.clone();
  deleteEntries(copy, 'Next');
  return copy;
};
