/*
 * Puts pages of other files in the place of pages of the document. Loading, choosing the range and
 * gathering comments and form answers all come first; one synchronous update then changes pages
 * and extras together. An error or a cancel before that update therefore leaves the document's
 * pages as they were. At the end the new pages are selected and a message tells what was kept and
 * what needs a look.
 */
import { type PageIds, type Pages, pagesAt } from '../../../core/document/pageList';
import { replacedBy } from '../../../core/document/replacedBy';
import { parsePageRange } from '../../../core/pages/parsePageRange';
import { t } from '../../i18n';
import type { DocumentFile } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { selection, selectPages } from '../../state/selection';
import type { AppWindow } from '../../window/appWindow';
import { pagesOf } from '../files/incoming/addFiles';
import { tellCreated } from '../files/incoming/finishCreated';

/** The pages of `range` in the files, or all, take the places of the targets, and all that led there leads to them. */
export async function replacePages(
  app: AppWindow,
  files: readonly DocumentFile[],
  targets: PageIds = app.get(selection).pages,
  range = '',
  signal?: AbortSignal,
) {
  // Without files or targets no run is started, and the caller finds its pages unchanged.
  if (files.length === 0 || targets.size === 0) return;
  await app.run(t('remplacement'), async running => {
    try {
      // A blank range takes all pages. One that can't be read, or doesn't fit the number of pages,
      // gives undefined: '9' for a file of three pages. It serves twice, as `take` for pagesOf and
      // on the pages that come back.
      const choose = (all: Pages) => {
        if (!range.trim()) return all;
        const numbers = parsePageRange(range, all.length);
        return numbers ? pagesAt(all, numbers) : undefined;
      };
      const found = await pagesOf(app, files, { replacing: { replaced: targets, take: choose } });
      // The user may have cancelled during loading; throwing still passes through `finally`.
      signal?.throwIfAborted();
      if (!found) return;
      const { pages: all, join, unlocked } = found;
      // The range counts through the pages found as a whole, not through each file anew.
      const taken = choose(all);
      if (!taken) throw new Error(t('Étendue incompréhensible pour « {name} ».', { name: join }));

      const { keepComments } = await import('../comments/exchange/keepComments');
      const { pages: chosen, kept, astray, isOtherFormat } = await keepComments(running, targets, taken);
      // Form answers are carried over only from a single file that has fields; otherwise `keep`
      // stays undefined and the extras are left unchanged.
      const form = files.length === 1 ? app.doc.source(chosen[0]?.sourceId ?? '') : undefined;
      const { keepAnswers } = form?.fieldCount ? await import('../../state/forms/keptAnswers') : {};
      const keep = form && (await keepAnswers?.(app, form, chosen));
      // The last point where a cancel counts. Nothing waits between here and the update, so it
      // can't be half done.
      signal?.throwIfAborted();
      // Read before the update, after which these pages are no longer in the list.
      const old = app.get(documentState).pages.filter(({ id }) => targets.has(id));
      const removed = old.length;
      const zones = old.flatMap(({ redactions, foreignRedactions = [] }) => [
        ...redactions,
        ...foreignRedactions,
      ]).length;
      // Who then redacts the document would take the new page for redacted.
      const unmarked =
        zones && t('{zones} zone(s) à caviarder ne sont plus marquées : vérifiez la nouvelle page.', { zones });
      // Kept answers are worked out against the new pages, so both have to change in one step.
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
      const elsewhere = isOtherFormat ? t('Page d’un autre format : vérifiez la place des commentaires.') : '';
      tellCreated(app, [said, ...rest].join(' ; '), unlocked, unmarked || '', elsewhere);
    } finally {
      // Runs after success, error and cancel alike, so that a file loaded in vain doesn't remain
      // among the sources.
      app.doc.releaseUnused();
    }
  });
}
