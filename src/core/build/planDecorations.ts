import { hasDecorations } from '../addedObjects/file/readOwnLayer';
import { keepsLayer } from '../addedObjects/takenLayer';
import { loadFaces } from '../addedObjects/textRuns';
import { decorationTexts } from '../decorations/decorationTexts';
import { decorationsOn, isCut, type PageDecorations } from '../decorations/pageDecorations';
import { settingsAmong } from '../decorations/settingsAmong';
import { SETTINGS_KEY } from '../decorations/settingsInFile';
import { type DecorationsLook, type SettingsText, settingsText } from '../decorations/settingsText';
import type { TemplateContext } from '../decorations/templates';
import { normalizeRotation } from '../geometry/crop';
import { parsePdfDate } from '../pdf/dates';
import { infoOf, textAt } from '../pdf/objects';
import { pageRotation, shownBox } from '../pdf/pageBoxes';
import { isStandardFamily } from '../pdfFonts/standardFonts';
import { silencedTitle, withoutWords } from '../redaction/silenceTitles';
import { loadedFontFace } from '../systemFonts/systemFonts';
import type { Build, BuildOptions, PlacedPage } from './build';

/** What a build does about headers and watermarks. */
export interface DecorationPlan {
  /** All pages show in their files what they are to show. */
  areKept: boolean;
  /**
   * No settings can draw the file's headers and watermarks on these pages again: they become content like any other.
   */
  asContent: boolean;
  /** The numbers of pages of whose header or footer a part would lie under a redaction, and is left out. */
  cutHeaders: readonly number[];
  /** What the file says of them. */
  settings: SettingsText | undefined;
  /** Whether what the editor has once added to the page stays as it is in its file. */
  keepsLayer(placed: PlacedPage): boolean;
  /** Whether the page shows already what it is to show. */
  isDone(placed: PlacedPage): boolean;
  on(placed: PlacedPage): { decorations: PageDecorations; look: DecorationsLook } | undefined;
}

type Planned = Pick<Build, 'pages' | 'extras' | 'options' | 'info' | 'date' | 'main' | 'losses'>;

export async function planDecorations(build: Planned): Promise<DecorationPlan> {
  const { pages, extras, options, main, date, losses } = build;
  const { headerFooter, watermark, decorationsFrom } = extras;
  const styles = decorationTexts(extras, build.info).map(({ font }) => font);
  for (const style of styles) await loadFaces(style);
  const lacksFont = styles.some(
    ({ family, bold, italic }) => !isStandardFamily(family) && !loadedFontFace(family, bold, italic),
  );

  const created = parsePdfDate(textAt(infoOf(main.copy.source), 'CreationDate'));
  const text = settingsText(extras);
  const leftAlone = new Set(
    pages.filter(({ record, sourcePage }) => decorationsFrom && !record.takenLayer && hasDecorations(sourcePage)),
  );

  /** What a redaction takes from the properties must not come back here. */
  const silenced = () => pages[0] && losses.words.get(pages[0].page);
  const said = (property: string) => (options.silences ? withoutWords(property, options.silences) : property);

  /** Without `takenFrom`, the pages count as they do in the output. */
  function find(placed: PlacedPage, takenFrom: BuildOptions['takenFrom'] | null = options.takenFrom) {
    if (!(headerFooter || watermark) || leftAlone.has(placed)) return undefined;
    const { record, sourcePage, number } = placed;
    // A cover is no page of the document.
    if (takenFrom && !takenFrom.numbers.has(record.id)) return undefined;
    const view = shownBox(sourcePage, record);
    const rotation = normalizeRotation(pageRotation(sourcePage) + record.rotation);
    const place = { view, rotation, zones: record.redactions };
    const words = silenced();
    const { author, subject } = build.info;
    const title = (takenFrom ?? build.info).title;
    const context: TemplateContext = {
      date,
      author: said(author),
      subject: said(words ? silencedTitle(subject, words) : subject),
      created,
      title: said(words ? silencedTitle(title, words) : title),
      page: takenFrom?.numbers.get(record.id) ?? number,
      pages: takenFrom?.numbers.size ?? pages.length,
    };
    const decorations = decorationsOn(extras, place, context);
    return decorations && { decorations, look: text.lookOf(decorations) };
  }
  const planned = new Map(pages.map(placed => [placed, find(placed)]));

  const isOwn = pages.map(placed => !leftAlone.has(placed) || placed.record.sourceId === decorationsFrom);
  const limited = settingsAmong(isOwn, { headerFooter, watermark });
  const looksOtherwise = (placed: PlacedPage) => find(placed, null)?.look.page !== planned.get(placed)?.look.page;
  const asContent =
    !!(headerFooter || watermark) &&
    (!limited ||
      !!(options.flatten || options.isJoined) ||
      (!!options.takenFrom && pages.some(looksOtherwise)) ||
      pages.some(placed => isCut(planned.get(placed)?.decorations)));
  const settings =
    limited && (limited.headerFooter || limited.watermark) && !asContent ? settingsText(limited) : undefined;

  const isDone = (placed: PlacedPage) => {
    const look = planned.get(placed)?.look.page;
    return look === placed.record.takenLayer?.drawn && (!look || keepsLayer(placed.record));
  };
  const areKept =
    !asContent &&
    main.id === decorationsFrom &&
    settings?.json === textAt(main.copy.source.catalog, SETTINGS_KEY) &&
    pages.every(placed => placed.record.redactions.length === 0 && (leftAlone.has(placed) || isDone(placed)));

  const cutHeaders = pages.flatMap(placed => {
    const decorations = planned.get(placed)?.decorations;
    return decorations && isCut({ ...decorations, under: [], over: [] }) ? placed.number : [];
  });

  return {
    areKept,
    asContent,
    cutHeaders,
    settings,
    isDone,
    on: placed => (silenced() ? find(placed) : planned.get(placed)),
    // Once one page is drawn anew, all are, or the file would have its fonts and pictures twice.
    keepsLayer: placed =>
      keepsLayer(placed.record) &&
      (areKept ||
        (lacksFont && !asContent && isDone(placed)) ||
        (!planned.get(placed) && placed.record.takenLayer?.drawn === undefined)),
  };
}
