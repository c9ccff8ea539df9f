// Targets as the action dictionaries of a document being written.

import { storedAttachments } from '../attachments/readAttachments';
import { asciiUrl, isLinkableFile, isSafeFilePath, isSafeUrl } from '../document/addresses';
import { extensionOf } from '../document/canOpenAttachment';
import { isLinkCommand, type LinkTarget } from '../document/linkTarget';
import { actionDict, type PageRefOf } from '../forms/actions/actionDict';
import { isFormAction } from '../forms/actions/formAction';
import { entryAt, type Literal, type LiteralDict, nameAt, setEntry } from '../pdf/objects';
import type { PDFDict, PDFDocument, PDFObject, PDFRef } from '../pdf/pdflib';
import { hexText, textString } from '../pdf/textString';
import { topOf } from './destinations';
import { keptAction } from './readTargets';

/** What targets can lead to in the document being written. */
export interface Places {
  pageRefOf: PageRefOf;
  /** A named destination as it is spelt there, if it is written and leads to that page. */
  destKeyOf(name: string, page?: PDFRef): PDFObject | undefined;
  /** By the ids of the document's attachments. */
  attachmentKeys: ReadonlyMap<string, PDFObject>;
}

/** Nothing for a target that leads nowhere or is not safe. */
export function actionFor(out: PDFDocument, target: LinkTarget, places: Places, newWindow = true): PDFDict | undefined {
  if (target.kind === 'other') return undefined;
  if (target.kind === 'form') return isFormAction(target.action) ? actionDict(out.context, target.action) : undefined;
  const entries = entriesFor(out, target, places, newWindow);
  return entries ? out.context.obj(entries) : undefined;
}

function entriesFor(
  out: PDFDocument,
  target: Exclude<LinkTarget, { kind: 'form' | 'other' }>,
  { pageRefOf, destKeyOf, attachmentKeys }: Places,
  NewWindow: boolean,
): LiteralDict | false | undefined {
  const goTo = (D: Literal) => D !== undefined && { S: 'GoTo', D };
  switch (target.kind) {
    case 'page': {
      const page = pageRefOf(target.pageId);
      if (!page) return undefined;
      const [left = null, edge = null] = topOf(out, page) ?? [];
      const top = target.top ?? edge;
      const views = { fit: ['Fit'], width: ['FitH', top], keep: ['XYZ', left, top, null] };
      return goTo([page, ...views[target.zoom ?? 'keep']]);
    }
    case 'dest':
      return goTo(destKeyOf(target.name));
    case 'url':
      return isSafeUrl(target.url) && { S: 'URI', URI: textString(asciiUrl(target.url)) };
    case 'command':
      return isLinkCommand(target.command) && { S: 'Named', N: target.command };
    case 'attachment': {
      const D = extensionOf(target.name) === 'pdf' ? [0, 'Fit'] : undefined;
      // Readers look for its key, which need not be its name.
      const N =
        attachmentKeys.get(target.id ?? '') ??
        storedAttachments(out).find(file => file.name === target.name)?.key ??
        hexText(target.name);
      return target.name !== '' && { S: 'GoToE', T: { R: 'C', N }, D, NewWindow };
    }
    case 'file': {
      const path = target.path.replaceAll('\\', '/');
      const F = { Type: 'Filespec', F: textString(path), UF: hexText(path) };
      const D = [Math.max(0, (target.page ?? 1) - 1), 'Fit'];
      return isSafeFilePath(path)
        ? { S: 'GoToR', F, D, NewWindow }
        : isLinkableFile(path) && { S: 'Launch', F, NewWindow };
    }
  }
}

/** Gives a link or a bookmark its action and those chained after it. A mere jump is written as a destination. */
export function setActions(holder: PDFDict, action: PDFDict, chained: readonly PDFDict[]) {
  if (chained.length) setEntry(action, 'Next', chained.length === 1 ? chained[0] : chained);
  if (nameAt(action, 'S') === 'GoTo' && !chained.length) setEntry(holder, 'Dest', entryAt(action, 'D'));
  else setEntry(holder, 'A', action);
}

/** Targets that lead nowhere are left out. `former` are the actions of the file among which some are to be kept. */
export const actionsFor = (
  out: PDFDocument,
  targets: readonly LinkTarget[] = [],
  places: Places,
  newWindow = true,
  former: readonly PDFDict[] = [],
) =>
  targets.flatMap(
    target => (target.kind === 'other' ? keptAction(former, target) : actionFor(out, target, places, newWindow)) ?? [],
  );
