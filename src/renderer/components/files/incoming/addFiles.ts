// Pages of other files come into the document. Those files' settings don't come with them.
import {
  insertionIndexAfterSelection,
  insertPages,
  type PageIds,
  type Pages,
  pagesAt,
} from '../../../../core/document/pageList';
import { replacedBy } from '../../../../core/document/replacedBy';
import { type PageZones, withZones } from '../../../../core/pages/pageZones';
import { parsePageRange } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import type { DocumentFile } from '../../../pdf/opening/source';
import { documentState } from '../../../state/document/document';
import type { LoadChoices } from '../../../state/document/documentOpening';
import { isLocked } from '../../../state/document/protection';
import { bookmarksWith } from '../../../state/document/sourceLists';
import { selection, selectPages } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';
import { notOpened } from '../opening/notOpened';
import { tellCreated } from './finishCreated';
import { noLongerLocked, takeableFiles } from './takeable';

/** Of those that may be taken, opened beside the document. Nothing when there is none: the user knows why. */
export async function pagesOf(app: AppWindow, files: readonly DocumentFile[], choices?: LoadChoices) {
  const taken = await takeableFiles(app, files);
  if (taken.length === 0) return undefined;
  try {
    return {
      pages: (await app.doc.load(taken, choices)).pages,
      join: taken.map(({ name }) => name).join(', '),
      unlocked: app.get(isLocked) ? '' : noLongerLocked(taken),
    };
  } catch (error) {
    throw notOpened(error, taken);
  }
}

/** In one step of undo, with their bookmarks and recognition zones. */
export async function insertAdded(app: AppWindow, added: Pages, indexIn: (pages: Pages) => number, zones?: PageZones) {
  const coming = app.get(documentState).extras.outline ? await bookmarksWith(app, added) : [];
  app.doc.updateBoth(({ pages, extras }) => ({
    pages: insertPages(pages, indexIn(pages), added),
    extras: withZones(
      extras.outline && coming.length ? { ...extras, outline: [...extras.outline, ...coming] } : extras,
      zones,
    ),
  }));
  selectPages(app, added);
}

/** After the selected pages, or at the end. */
export async function addFiles(app: AppWindow, files: readonly DocumentFile[]) {
  if (files.length === 0) return;
  await app.run(t('ajout'), async () => {
    const found = await pagesOf(app, files);
    if (!found) return;
    const { pages: added, join, unlocked } = found;
    await insertAdded(app, added, pages => insertionIndexAfterSelection(pages, app.get(selection).pages));
    tellCreated(app, t('{length} page(s) ajoutée(s) depuis {join}', { length: added.length, join }), unlocked);
  });
}

/** The pages of `range` in the files, or all, take the places of the targets, and all that led there leads to them. */
export async function replacePages(
  app: AppWindow,
  files: readonly DocumentFile[],
  targets: PageIds = app.get(selection).pages,
  range = '',
  signal?: AbortSignal,
) {
  if (files.length === 0 || targets.size === 0) return;
  await app.run(t('remplacement'), async running => {
    try {
      const choose = (all: Pages) => {
        if (!range.trim()) return all;
        const numbers = parsePageRange(range, all.length);
        return numbers ? pagesAt(all, numbers) : undefined;
      };
      const found = await pagesOf(app, files, { replacing: { replaced: targets, take: choose } });
      signal?.throwIfAborted();
      if (!found) return;
      const { pages: all, join, unlocked } = found;
      const taken = choose(all);
      if (!taken) throw new Error(t('Étendue incompréhensible pour « {name} ».', { name: join }));

      const { keepComments } = await import('../../comments/exchange/keepComments');
      const { pages: chosen, kept, astray } = await keepComments(running, targets, taken);
      const form = files.length === 1 ? app.doc.source(chosen[0]?.sourceId ?? '') : undefined;
      const { keepAnswers } = form?.fieldCount ? await import('../../../state/forms/keptAnswers') : {};
      const keep = form && (await keepAnswers?.(app, form, chosen));
      signal?.throwIfAborted();
      const old = app.get(documentState).pages.filter(({ id }) => targets.has(id));
      const removed = old.length;
      const zones = old.flatMap(({ redactions, foreignRedactions = [] }) => [
        ...redactions,
        ...foreignRedactions,
      ]).length;
      // Who then redacts the document would take the new page for redacted.
      const unmarked =
        zones && t('{zones} zone(s) à caviarder ne sont plus marquées : vérifiez la nouvelle page.', { zones });
      app.doc.updateBoth(({ pages: before, extras }) => {
        const pages = replacedBy(before, targets, chosen);
        return { pages, extras: keep?.(extras, pages) ?? extras };
      });
      selectPages(app, chosen);
      const said = t('{removed} page(s) remplacée(s) par {length} page(s) de {join}', {
        removed,
        length: chosen.length,
        join,
      });
      const rest = [
        kept && t('{kept} {kept|commentaire gardé|commentaires gardés}', { kept }),
        astray && t('{astray} à vérifier, dont les mots ont changé', { astray }),
      ].filter(Boolean);
      tellCreated(app, [said, ...rest].join(' ; '), unlocked, unmarked || '');
    } finally {
      app.doc.releaseUnused();
    }
  });
}
