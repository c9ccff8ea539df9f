/*
 * Runs one recognition: it picks the pages, has them read side by side, passes the readings
 * through the dictionary and the zones, and puts the result into the document in one update. Only
 * then does it report and, if wanted, open the check of doubtful words. The answer is false after
 * a stop, and failures of single pages are named in the message without making the run incomplete.
 */
import type { OcrChoice } from '../../../core/ocr/ocrChoice';
import { hasText, withReadings } from '../../../core/ocr/pageReading';
import { withZones } from '../../../core/pages/pageZones';
import { t } from '../../i18n';
import { readPagesSideBySide } from '../../pdf/ocr/readPagesSideBySide';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { documentState, documentTitle, pageCounts, sourceLookup } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import { loadOcrChoice, ocrLanguage } from '../../state/ocr/ocr';
import { recognition } from '../../state/ocr/recognition';
import { selection } from '../../state/selection';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { describeReadings } from './describeReadings';
import { doubtUnknownWords } from './doubtUnknownWords';
import { heedZones } from './heedZones';

/** As the last time, on the pages that the user has chosen, or on those without text. */
function usualChoice(app: AppWindow): OcrChoice {
  const choice = loadOcrChoice(app.get(ocrLanguage).language);
  const { pages, passing } = app.get(selection);
  // The two sets are compared by identity: a selection that is the very set in `passing` doesn't
  // count as the user's choice.
  return { ...choice, scope: pages.size && pages !== passing ? 'selection' : 'textless' };
}

/**
 * Recognises the text of scanned pages, and answers whether it came to its end. A page that fails, or a stop, loses
 * nothing of the others.
 */
export async function runOcr(app: AppWindow, choice: OcrChoice = usualChoice(app)) {
  // Stays false if the action throws, since the assignment below is then never reached.
  let isComplete = false;
  await app.run('OCR', async inner => {
    isComplete = await recognizeText(app, choice, inner);
  });
  return isComplete;
}

async function recognizeText(app: AppWindow, choice: OcrChoice, inner: ActionWindow) {
  const { readScan } = await import('../../pdf/ocr/readScan');
  const { pages } = app.get(documentState);
  const chosen = app.get(selection).pages;
  const source = app.get(sourceLookup);
  // Only the selection is applied here. The other scopes pass every page that has a source, and
  // `readScan` receives the choice.
  const asked = pages.filter(page => source(page.sourceId) && (choice.scope !== 'selection' || chosen.has(page.id)));

  const title = app.get(documentTitle);
  const openPicture = (x: number) => async (bytes: Uint8Array, isStraightened: boolean) => {
    const name = isStraightened
      ? t('{title} (page {x} redressée)', { title, x })
      : t('{title} (page {x} relue)', { title, x });
    const [page] = (await app.doc.load([{ name, bytes }])).pages;
    const file = page && app.doc.source(page.sourceId);
    if (!file) throw new Error(t('Image de page impossible à créer'));
    return { page, source: file };
  };

  const { signal } = inner;
  // The page being read is one more than those done, up to the total: of 4 pages, 0 done gives
  // 1/4, and 4 done gives 4/4, not 5/4.
  const step = inner.track((done, total) =>
    t('OCR : page {x}/{length}… (Échap pour arrêter)', { x: Math.min(done + 1, total), length: total }),
  );
  step(0, asked.length);
  const { read, failed, stopped } = await readPagesSideBySide(
    asked,
    async page => {
      const file = source(page.sourceId);
      return file ? readScan(page, file, { choice, signal, open: openPicture(pages.indexOf(page) + 1) }) : null;
    },
    { signal, onPage: done => signal.aborted || step(done, asked.length) },
  );
  const [failure] = failed.values();
  // With no page read there is nothing to keep, so the whole action fails. Otherwise the failure
  // is only mentioned in the message.
  if (failure && read.size === 0 && !stopped) throw failure;

  // Pages that answered null drop out here but still count in `read`, so the difference in size
  // below tells how many were passed over.
  const found = new Map([...read].flatMap(([id, reading]) => (reading ? [[id, reading] as const] : [])));
  const { readings, moved } = heedZones(app, pages, await doubtUnknownWords(found, choice));
  // Without text the document stays untouched. Pages and extras change together, so that words and
  // moved zones are undone together.
  if ([...readings.values()].some(hasText))
    app.doc.updateBoth(({ pages, extras }) => ({
      pages: withReadings(pages, readings),
      extras: withZones(extras, moved),
    }));
  // A run that read nothing because of a stop or a failure gives no result, but one that simply
  // found no page to read still says so.
  const isTold = readings.size > 0 || !(stopped || failure);
  const said = [
    stopped && t('OCR arrêté.'),
    isTold && describeReadings([...readings.values()], read.size - readings.size),
    failure &&
      t('Page(s) non lue(s) : {pages} ({reason})', {
        pages: pages.flatMap(({ id }, index) => (failed.has(id) ? index + 1 : [])).join(', '),
        reason: describeLoadError(failure),
      }),
  ];
  const tell = failure ? setNotice : setStatus;
  tell(app, said.filter(Boolean).join(' '));
  // Asked after the update, so that the count includes the new words.
  if (choice.verify && !stopped && app.get(pageCounts).hasUncertainWords) app.set(recognition, { verifying: true });
  return !stopped;
}
