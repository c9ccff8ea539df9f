/*
 * Finishes the output once its pages are placed, by running a fixed list of stages over one shared
 * Build. Stages speak to each other only through it: `places` gathers the keys that links and
 * bookmarks need, `losses` what was taken away, and `result` what the caller is told. Attachments
 * and destinations therefore come before links and bookmarks, redactions before the form, and
 * flattening before the tags are settled. Some stages replace `places` or `info` by a new object,
 * so each reads them from the Build when it starts.
 */
import { disownStructure } from '../accessibility/storedAccessibility';
import { removeStructure } from '../accessibility/tagging/removeStructure';
import { carryAttachments, dropFiles } from '../attachments/carryAttachments';
import { keepOpenedFiles } from '../attachments/keepOpenedFiles';
import { carryCatalogue } from '../cleaning/carryCatalogue';
import { isCovered } from '../comments/commentsLeft';
import { redactBeside } from '../comments/redactBeside';
import { makeContentOf } from '../decorations/makeContentOf';
import { SETTINGS_KEY, writeSettings } from '../decorations/settingsInFile';
import { isCorrection } from '../document/bookmarks';
import { concernTags } from '../document/losses';
import { labelsFromFiles, pageLabelsOfRanges } from '../document/pageLabels';
import { layersOfFiles } from '../document/readLayers';
import { flattenNoting } from '../flattening/flattenNoting';
import { writePageActions } from '../forms/actions/pageActions';
import { applyFormValues } from '../forms/answers/applyFormValues';
import { giveAnswersLooks } from '../forms/answers/giveAnswersLooks';
import { writeCalculationOrder } from '../forms/calculation/writeCalculation';
import { changedFeatures } from '../forms/fields/changedFeatures';
import { actionScript } from '../forms/file/fieldScripts';
import { formOf, fullName } from '../forms/file/fieldTree';
import { joinAnswered, rebuildAcroForm } from '../forms/file/rebuildAcroForm';
import { answerAt } from '../forms/formValue';
import { writeFields } from '../forms/writing/writeFields';
import { writeTabOrder } from '../forms/writing/writeTabOrder';
import { loseLayers } from '../layers/loseLayers';
import { mergeLayers, writeSourceLayers } from '../layers/writeSourceLayers';
import { carryArticles } from '../links/carryArticles';
import { carryDestinations, settleOpening } from '../links/carryDestinations';
import { writeNewLinks } from '../links/linkAnnotations';
import { outlineNodes } from '../links/outlineTree';
import { settleViews } from '../links/settleViews';
import { keepPageBookmarks, writeBookmarks, writeOutline } from '../links/writeOutline';
import { pdfaPart } from '../metadata/pdfaPart';
import { renewXmp } from '../metadata/renewXmp';
import { writeInfo } from '../metadata/storedInfo';
import { labelsOfOpened, writePageLabels } from '../pages/storedPageLabels';
import { silenceTocMarks } from '../pages/toc/tocMark';
import { annotations } from '../pdf/annotations';
import { asDict, deleteEntries, entryAt, flagAt, setEntry } from '../pdf/objects';
import { isOneFile } from '../pdf/sourceCopy';
import { hexText } from '../pdf/textString';
import { layerDicts } from '../redaction/ownLayer';
import { redactedAreas } from '../redaction/redactedAreas';
import { silenceBookmarks, silencedTitle } from '../redaction/silenceTitles';
import { textsBeside } from '../redaction/traces/removedTexts';
import { storedPageNames } from '../sharedReview/pageNames';
import { dropStrayAttributes } from '../structure/dropStrayAttributes';
import { keepFigureNumbers } from '../structure/fileFigures';
import { finishStructure } from '../structure/finishStructure';
import { isTagged, mergeStructure } from '../structure/mergeStructure';
import { type Build, copiesOf, type DocumentStage, type PlacedPage } from './build';
import { carryNames } from './carryNames';
import { dropStrays } from './dropStrays';
import { describeKept } from './tagged';

/**
 * Makes a stage that does nothing but report, so that a message appears at its place in the list.
 */
const announce =
  (text: string): DocumentStage =>
  build =>
    build.step(text);

/** What is done to the whole once all pages are placed, in this order. */
export const DOCUMENT_STAGES: readonly DocumentStage[] = [
  carryCatalogue,
  announce('calques, pièces jointes, liens et signets'),
  decorations,
  layers,
  ({ overlays }) => overlays.finish(),
  finalLayers,
  ({ layer, decorations, options }) => layer.finish(decorations.asContent || !!options.flatten),
  attachments,
  destinations,
  pageActions,
  newLinks,
  // After all that puts something on a page, and before the form, which loses the fields that are gone.
  redactions,
  bookmarks,
  ({ out, options }) => options.isExtract && keepPageBookmarks(out),
  views,
  titles,
  articles,
  pageLabels,
  announce('formulaire'),
  form,
  fields,
  calculations,
  tabOrder,
  answers,
  flattened,
  // After all that removes annotations.
  ({ out, losses }) => dropFiles(out, losses.files),
  structure,
  dropStrays,
  ({ out, options, result }) => {
    // Runs after `dropFiles`, so files that went with redacted or flattened annotations are no
    // longer there to be kept.
    if (options.isExtract) result.attachmentsLeft = keepOpenedFiles(out);
  },
  carryNames,
  information,
  review,
];

/** Of the files, at most one still has settings that draw its headers and watermarks. What the others have is content. */
async function decorations({ out, pages, sources, extras, options, decorations: plan, layer }: Build) {
  const { decorationsFrom } = extras;
  // A single file whose settings are kept needs nothing: neither its drawings nor its settings
  // change.
  if (plan.areKept && sources.length === 1) return;
  // A single file without new decorations is left alone too, unless files were joined or the copy
  // is flattened; then its decorations must become content.
  const isUntouched = sources.length === 1 && !decorationsFrom && !extras.headerFooter && !extras.watermark;
  if (isUntouched && !options.isJoined && !options.flatten) return;
  // The layers of pages that keep theirs, handed on so that `makeContentOf` knows them.
  const kept = new Set(pages.flatMap(({ page, keepsLayer }) => (keepsLayer ? layerDicts(page) : [])));
  // With settings in files A and B and `decorationsFrom` naming A, only B is turned into content.
  // With no name given, both are.
  for (const { id, copy } of sources)
    if (id !== decorationsFrom && entryAt(copy.catalog, SETTINGS_KEY)) makeContentOf(copy, kept);
  if (!plan.areKept) await writeSettings(out, plan.settings, layer.pictureOf);
}

/**
 * Merging happens at once, but layers to be flattened are only noted in `finalLayers`, since the
 * overlays still have to finish before that stage runs.
 */
function layers(build: Build) {
  const { out, sources, extras, options } = build;
  const { merges, flatten } = writeSourceLayers(
    out,
    sources.map(({ id, copy }) => ({ copy, states: options.layerStates?.get(id), edits: extras.layerEdits?.[id] })),
  );
  mergeLayers(out, merges);
  build.finalLayers = flatten;
}

/** Of a flattened copy perhaps all, but for a watermark that only the screen or paper shows. */
async function finalLayers(build: Build) {
  const { out, options, losses } = build;
  // A copy with flattened layers reads them anew from the output, after the merge, and leaves
  // aside the list that `layers` has noted.
  const final = options.flatten?.layers ? layersOfFiles(out) : build.finalLayers;
  await loseLayers(out, final, losses);
}

function attachments(build: Build) {
  const { out, main, sources, extras, options, places } = build;
  // The main file may have no page among the sources and still bring its attachments. The set
  // keeps it from being carried twice.
  const files = [...new Set([main, ...sources])];
  const attachmentKeys = carryAttachments(out, files, extras, extras.portfolio ?? null, options.binaries);
  // Must be set before `newLinks` and `bookmarks`, which are given `places`.
  build.places = { ...places, attachmentKeys };
}

function destinations(build: Build) {
  const { out, sources, pages, main, extras, places } = build;
  const copies = sources.map(source => source.copy);
  const records = pages.map(({ record }) => record);
  // Files that only serve as corrections are told apart, here for their destinations and in
  // `bookmarks` for their outlines.
  const corrected = new Set(sources.flatMap(({ id, copy }) => (isCorrection(id, records) ? copy : [])));
  const { orphans, destKeyOf } = carryDestinations(out, copies, extras.destinations, places.pageRefOf, corrected);
  settleOpening(out, main.copy);
  // Kept for `newLinks` and `bookmarks`, which run later. One orphan is enough to count
  // annotations as lost, and `||=` keeps a loss that was noted earlier.
  build.losses.orphans = orphans;
  build.losses.annotations ||= orphans.size > 0;
  build.places = { ...places, destKeyOf };
}

function pageActions({ pages, places }: Build) {
  for (const { page, record } of pages)
    if (record.pageActions) writePageActions(page.node, record.pageActions, places.pageRefOf);
}

function newLinks({ out, pages, places, losses: { orphans } }: Build) {
  // A page without taken links gets an empty map.
  for (const { page, record, takenLinks: taken = new Map() } of pages)
    writeNewLinks(out, page, record.newLinks, places, { taken, orphans });
}

function redactions({ pages, extras, losses, result }: Build) {
  for (const { page, sourcePage, record, commentZones } of pages) {
    if (record.redactions.length + commentZones.length === 0) continue;
    // The list from before is compared with the one left, by dictionary: of a, b and c with a and
    // c left, the texts of b are noted as removed. It has to be read before `redactBeside`.
    const before = annotations(page);
    // Files that hung on removed annotations are only collected here; `dropFiles` deals with them
    // after flattening, which may remove more annotations.
    losses.files.push(...redactBeside(page, redactedAreas(sourcePage, record.redactions), commentZones));
    const left = new Set(annotations(page).map(({ dict }) => dict));
    for (const { dict } of before)
      if (!left.has(dict)) result.removedTexts.push(...textsBeside(dict, extras.formValues));
  }
}

function bookmarks({ out, sources, pages, extras, places, losses: { orphans } }: Build) {
  // Without an outline from the extras, the files' own outlines are joined. Correction files bring
  // none.
  if (!extras.outline) {
    const records = pages.map(({ record }) => record);
    const bringing = sources.filter(({ id }) => !isCorrection(id, records));
    return writeOutline(
      out,
      bringing.map(source => source.copy),
      orphans,
    );
  }
  // Finds the original entry behind each bookmark by file and rank.
  const originals = new Map(
    sources.map(({ id, copy }) => {
      // In a share, some bookmarks are missing, so a position is not a rank: with ranks 0, 4 and
      // 7, the second entry is found under 4. Without a share, the position is the rank.
      const { bookmarkRanks = [] } = copy.share ?? {};
      return [id, new Map(outlineNodes(copy).map(({ dict }, index) => [bookmarkRanks[index] ?? index, dict]))];
    }),
  );
  writeBookmarks(out, extras.outline, places, ({ sourceId, rank }) => {
    const original = originals.get(sourceId)?.get(rank);
    // An original among the orphans is not handed over.
    return original && !orphans.has(original) ? original : undefined;
  });
}

function views({ out, pages }: Build) {
  // Only pages that replace others are settled. `flatMap` adds the page itself or, through the
  // empty array, nothing.
  settleViews(
    out,
    pages.flatMap(({ page, record }) => (record.replaces ? page : [])),
  );
}

function titles(build: Build) {
  const { out, info, losses } = build;
  // Works on the outline in the output, so it must follow `bookmarks`.
  silenceBookmarks(out, losses.words);
  silenceTocMarks(out, losses.words);
  // The title of a document stands on its first page, and perhaps at the head of others.
  const first = losses.words.get(out.getPage(0));
  if (!first) return;
  const [title, subject] = [silencedTitle(info.title, first), silencedTitle(info.subject, first)];
  // A new object, so the info that the caller gave stays as it was. `information` writes this one
  // later, which is why it must run after.
  build.info = { ...info, title, subject };
}

function articles(build: Build) {
  if (!isOneFile(copiesOf(build))) carryArticles(build.out, copiesOf(build));
}

function pageLabels(build: Build) {
  const { out, sources, extras } = build;
  const records = build.pages.map(({ record }) => record);
  // Labels from the extras win. If the ranges give none, an empty list is written.
  if (extras.pageLabels) return writePageLabels(out, pageLabelsOfRanges(extras.pageLabels, records) ?? []);
  // A single file keeps the labels it has. Only several files need theirs put together, read from
  // the sources by record.
  if (isOneFile(copiesOf(build))) return;
  const labels = new Map(sources.map(({ id, copy }) => [id, labelsOfOpened(copy.source)]));
  writePageLabels(out, labelsFromFiles(records, labels));
}

function form(build: Build) {
  const { out, extras, options, losses, result } = build;
  const { flatten, sanitize, reduce, isGray, pdfa, standard, isExtract, isJoined } = options;
  // Each of these makes a separate copy rather than a new state of the document.
  const isCopy = flatten?.fields || sanitize || reduce || isGray || pdfa || standard;
  // The signed document stays beside it, as do the files whose pages were added to the document.
  const isBeside = options.isBeside || isCopy || isExtract || isJoined;
  // `changed` names the main file only when the output takes the place of the document. For a
  // copy, an extract or a join it is undefined.
  const choices = {
    clearSignatureFields: extras.clearSignatureFields,
    changed: isBeside ? undefined : build.main.copy,
  };
  // What the rebuilding reports lands directly in `result`, over entries of the same name.
  Object.assign(result, rebuildAcroForm(out, copiesOf(build), choices));
  losses.annotations ||= !!extras.clearSignatureFields;
}

async function fields(build: Build) {
  const { out, pages, places, commentStreams, result } = build;
  // All pages are written in one call, and the maps come back in the same order. `calculations`
  // and `answers` look at `fieldWidgets`, so they must come later.
  const written = await writeFields(
    out,
    pages.map(placed => ({ page: placed.page, fields: fieldsLeft(placed, build), taken: placed.takenWidgets })),
    {
      pageRefOf: places.pageRefOf,
      pictureOf: commentStreams.picture,
      onMissing: letter => void result.missingLetters.add(letter),
      onLost: () => void result.lostBinaries++,
    },
  );
  for (const [at, placed] of pages.entries()) placed.fieldWidgets = written[at] ?? new Map();
}

/** A new field under a zone is never written. */
function fieldsLeft({ sourcePage, record, takenWidgets }: PlacedPage, { extras, result }: Build) {
  // Without zones or fields, the list goes back as it is.
  const { fields, redactions } = record;
  if (redactions.length === 0 || fields.length === 0) return fields;
  const zones = redactedAreas(sourcePage, redactions);
  return fields.filter(field => {
    // A field whose widget was taken from the file stays on the list even under a zone: widgets
    // already on the page were dealt with by `redactions`.
    if (takenWidgets.has(field.id) || !isCovered(field.rect, zones)) return true;
    // What the field would have shown counts as removed text: the answer, else the default, else
    // nothing. `??` lets an empty answer stand, so the default does not replace it.
    result.removedTexts.push(String(answerAt(extras.formValues, field.name) ?? field.defaultValue ?? ''));
    return false;
  });
}

function tabOrder({ pages, extras: { fieldTabOrder: order, manualTabOrder } }: Build) {
  // Without a chosen order, nothing is written. An order made by hand is looked up by record, so
  // it follows its page to a new place.
  if (order) for (const placed of pages) writeTabOrder(placed, order, manualTabOrder?.[placed.record.id]);
}

/** An order that the user has not chosen stays the file's, but for new sums. */
function calculations({ out, pages, extras: { calculationOrder }, options }: Build) {
  // Flattened fields have nothing left to calculate.
  if (options.flatten?.fields) return;
  const changed = pages.flatMap(({ record, fieldWidgets }) =>
    record.fields.flatMap(field => {
      // A field that was not written, such as one under a zone, has no widget here and is passed
      // over.
      const widget = asDict(out.context.lookup(fieldWidgets.get(field.id)));
      const features = changedFeatures(field);
      // A field that has left another one of its name calculates for itself.
      const isSum = widget && features.has('name') && !!actionScript(widget, 'C');
      // The name is read from the written widget, not from the record, as the order lists fields
      // as they are in the output.
      return widget && (isSum || features.has('calculation')) ? fullName(widget) : [];
    }),
  );
  // A chosen order is written even if no field changed. The set names a field once, however many
  // of its widgets changed.
  if (calculationOrder || changed.length) writeCalculationOrder(out, calculationOrder, new Set(changed));
}

async function answers(build: Build) {
  const { out, pages, extras, result } = build;
  const copies = copiesOf(build);
  // Asked of the sources, because the form of the output has been rebuilt by now.
  const asking = copies.filter(({ source }) => flagAt(formOf(source), 'NeedAppearances'));
  // Of several files, the form asks readers for nothing.
  const undrawn = copies.length > 1 ? asking.flatMap(copy => copy.pages()) : [];
  const onMissing = (letter: string) => void result.missingLetters.add(letter);
  // The failed fields noted here are needed by `flattened` and by the later cleaning and
  // standards, so none of those can come first.
  result.failedFields = await applyFormValues(out, extras.formValues, onMissing, undrawn, extras.pdfua);
  if (copies.length > 1 && Object.keys(extras.formValues).length) joinAnswered(out);
  // Readers would draw changed fields anew, in the form's font, which may lack the letters of their choices.
  const hasChanged = pages.some(({ fieldWidgets }) => fieldWidgets.size > 0);
  // Must follow the answers, since the looks are drawn from the values that are then in the form.
  if (hasChanged && flagAt(formOf(out), 'NeedAppearances')) await giveAnswersLooks(out, () => true);
}

/** After the redactions, which take comments too, and once layers and answers are what they are to be. */
async function flattened(build: Build) {
  const { out, options, losses, result } = build;
  if (!options.flatten) return;
  build.step('aplatissement des commentaires et des champs');
  const { failedFields } = result;
  // Asked before anything is flattened, so that the loss of an annotation can be noted for the
  // tags.
  const hasTags = copiesOf(build).some(isTagged);
  const { keptFields } = await flattenNoting(out, options.flatten, losses, { failedFields, hasTags });
  result.keptFields = keptFields;
}

function structure(build: Build) {
  const { out, sources, losses, extras, options } = build;
  const tagged = sources.map(source => source.copy).filter(isTagged);
  // Tags that are not made by the current wish for tagging lose the editor's mark as their maker.
  if (!extras.tagging) for (const copy of tagged) disownStructure(copy);
  // Leftovers are removed only when no source still has tags; one tagged file is enough to keep
  // the structure.
  if ((extras.tagging === false || options.dropsTags) && tagged.length === 0) {
    removeStructure(out);
    deleteEntries(out.catalog, 'MarkInfo');
  }
  if (tagged.length === 0) return;
  // Even a single file counts as changed once a loss concerns its tags, so this can be known only
  // after redactions and flattening.
  const isWhole = isOneFile(copiesOf(build)) && !concernTags(losses);
  if (!isWhole) {
    build.step(`réunion des balises (${tagged.length} fichier(s))`);
    // Merging comes before the descriptions and the finish, which both work on the joined tree.
    mergeStructure(out, tagged);
    keepFigureNumbers(out);
  }
  // What was said of a picture goes with the part of it that is redacted.
  describeKept(build, true);
  // An untouched single file keeps its tree, so nothing has to be finished.
  if (isWhole) return;

  build.step('balises d’accessibilité');
  // The losses and the references that the copies lack tell which parts of the tree no longer lead
  // anywhere.
  finishStructure(out, losses.tags, new Set(tagged.map(copy => copy.gone)));
  if (tagged.some(copy => copy.lacksPages)) dropStrayAttributes(out);
}

function information({ out, main, infoBefore, info, date, options, result }: Build) {
  const { pdfa, standard, isPrint, isExtract } = options;
  const isDocument = !pdfa && !standard && !isPrint && !isExtract;
  // True only for the document itself, and read from the source, since the XMP data of the output
  // is renewed just below.
  result.wasArchive = isDocument && pdfaPart(main.copy.source) > 0;
  writeInfo(out, infoBefore, info, date);
  renewXmp(out, infoBefore, info, date, main.copy.isCut);
}

/** An extract or a flattened copy is not what is being reviewed: comments would come to the wrong pages, or twice. */
function review({ out, pages, extras: { review }, options: { isExtract, flatten } }: Build) {
  if (!review || isExtract || flatten) return;
  const records = pages.map(({ record }) => record);
  // False when no page has a review name, and spreading false adds nothing: the entry then holds
  // just the folder and the id.
  const named = records.some(({ reviewName }) => reviewName) && { pages: storedPageNames(records) };
  setEntry(out.catalog, 'OPdfReview', hexText(JSON.stringify({ folder: review.folder, id: review.id, ...named })));
}
