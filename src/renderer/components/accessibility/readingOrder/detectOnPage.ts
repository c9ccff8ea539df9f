/*
 * Asks the reader for the zones that the layout of a page suggests, then puts them in place of the
 * present ones. The request carries the edits, objects and words of the page, so that the answer
 * can rest on more than the source file. Only if the change is accepted is the selection emptied
 * and the count told.
 */
import { contentEdits } from '../../../../core/pageObjects/contentEdits';
import { wordsLeft } from '../../../../core/text/scans/wordsLeft';
import { t } from '../../../i18n';
import { askReader } from '../../../pdf/editing/askReader';
import { loadAccessibility } from '../../../state/accessibility';
import { documentState, sourceLookup } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { changeZones } from '../../../state/readingZones';
import { selectPlaced } from '../../../state/selection';
import type { AppWindow } from '../../../window/appWindow';

/** Zones found by the layout take the place of those that the page has. */
export const detectOnPage = (app: AppWindow, pageId: string) =>
  app.run(t('détection des zones'), async app => {
    const page = app.get(documentState).pages.find(({ id }) => id === pageId);
    const source = page && app.get(sourceLookup)(page.sourceId);
    // A page that is gone, or has no source, ends the task without a message.
    if (!source) return;
    const shownToo = { objects: page.objects, words: wordsLeft(page) };
    const { zones, found } = await askReader(source, page.pageIndex, (ask, name) =>
      ask(
        'readingZones',
        name,
        contentEdits(page),
        shownToo,
        loadAccessibility().layoutTags || !!app.get(documentState).extras.tagLayout,
      ),
    );
    // When the change is refused, the selection and the status stay as they were.
    if (!changeZones(app, pageId, () => zones)) return;
    // The ids selected before belong to zones that have been replaced.
    selectPlaced(app, 'readingZones', pageId, []);
    const count = zones.length;
    setStatus(
      app,
      found
        ? t(
            '{count} zone(s) proposée(s) d’après la mise en page, dont {found} tableau(x) ou liste(s) : vérifiez leur ordre et leur type.',
            { count, found },
          )
        : t('{count} zone(s) proposée(s) d’après la mise en page : vérifiez leur ordre et leur type.', { count }),
    );
  });
