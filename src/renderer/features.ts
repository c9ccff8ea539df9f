import { accessibilityFeature } from './components/accessibility/feature';
import { tagsFeature } from './components/accessibility/tags/feature';
import { objectsFeature } from './components/addedObjects/feature';
import { advancedEditorFeature } from './components/advancedEditor/feature';
import { attachmentsFeature } from './components/attachments/feature';
import { backstageFeature } from './components/backstage/feature';
import { batchFeature } from './components/batch/feature';
import { batesFeature } from './components/bates/feature';
import { cleaningFeature } from './components/cleaning/feature';
import { clipArtFeature } from './components/clipArt/feature';
import { clipboardFeature } from './components/clipboard/feature';
import { commentToolsFeature } from './components/comments/creation/feature';
import { commentExchangeFeature } from './components/comments/exchange/feature';
import { commentsFeature } from './components/comments/feature';
import { commentSelectionFeature } from './components/comments/selecting/feature';
import { commentSummaryFeature } from './components/comments/summary/feature';
import { typingFeature } from './components/comments/typing/feature';
import { comparisonFeature } from './components/comparison/feature';
import { visualComparisonFeature } from './components/comparison/visual/feature';
import { creationFeature } from './components/creation/feature';
import { webPdfFeature } from './components/creation/web/feature';
import { decorationsFeature } from './components/decorations/feature';
import { headerFooterFeature } from './components/decorations/headerFooter/feature';
import { letterheadFeature } from './components/decorations/letterhead/feature';
import { watermarkFeature } from './components/decorations/watermark/feature';
import { documentFeature } from './components/document/feature';
import { envelopeFeature } from './components/envelopes/dialog/feature';
import { envelopeTemplatesFeature } from './components/envelopes/templates/feature';
import { exportsFeature } from './components/exports/feature';
import { imageExportFeature } from './components/exports/images/feature';
import { wordFormFeature } from './components/exports/wordForm/feature';
import { wordPerfectFeature } from './components/exports/wordPerfect/feature';
import { favoritesFeature } from './components/favorites/feature';
import { faxFeature } from './components/fax/feature';
import { followWindowsFeature } from './components/followWindows/feature';
import { fontDialogFeature } from './components/fontDialog/feature';
import { formButtonsFeature } from './components/forms/buttons/feature';
import { formCalculationFeature } from './components/forms/calculation/feature';
import { formDataFeature } from './components/forms/data/feature';
import { fieldDetectionFeature } from './components/forms/detection/feature';
import { formDistributionFeature } from './components/forms/distribution/feature';
import { fieldEditingFeature } from './components/forms/editing/feature';
import { formFillingFeature } from './components/forms/filling/feature';
import { answerPicturesFeature } from './components/forms/pictures/feature';
import { fieldPropertiesFeature } from './components/forms/properties/feature';
import { formSettingsFeature } from './components/forms/settings/feature';
import { tabOrderFeature } from './components/forms/tabOrder/feature';
import { xfaFeature } from './components/forms/xfa/feature';
import { frameFeature } from './components/frame/feature';
import { grayscaleFeature } from './components/grayscale/feature';
import { inboxFeature } from './components/inbox/feature';
import { journalFeature } from './components/journal/feature';
import { layersFeature } from './components/layers/feature';
import { linksFeature } from './components/links/feature';
import { loupeFeature } from './components/loupe/feature';
import { mailFeature } from './components/mail/feature';
import { manualFeature } from './components/manual/feature';
import { mrcFeature } from './components/mrc/feature';
import { ocrFeature } from './components/ocr/feature';
import { recognitionFeature } from './components/ocr/recognitionFeature';
import { pageObjectsFeature } from './components/pageObjects/feature';
import { combiningFeature } from './components/pages/combining/feature';
import { croppingFeature } from './components/pages/cropping/feature';
import { extractingFeature } from './components/pages/extracting/feature';
import { pagesFeature } from './components/pages/feature';
import { pageRangesFeature } from './components/pages/ranges/feature';
import { splittingFeature } from './components/pages/splitting/feature';
import { tocFeature } from './components/pages/toc/feature';
import { printingFeature } from './components/printing/feature';
import { propertiesFeature } from './components/properties/feature';
import { protectionFeature } from './components/protection/feature';
import { recipientsFeature } from './components/protection/recipients/feature';
import { protectionSettingsFeature } from './components/protectionSettings/feature';
import { readingFeature } from './components/reading/feature';
import { recoveryFeature } from './components/recovery/feature';
import { redactionDialogsFeature } from './components/redaction/dialogs/feature';
import { redactionFeature } from './components/redaction/feature';
import { reductionFeature } from './components/reduction/feature';
import { ribbonFeature } from './components/ribbonTabs/feature';
import { savingFeature } from './components/saving/feature';
import { flatteningFeature } from './components/saving/flattening/feature';
import { scanningFeature } from './components/scanning/feature';
import { searchFeature } from './components/search/feature';
import { folderSearchFeature } from './components/search/files/feature';
import { textIndexFeature } from './components/search/indexes/feature';
import { selectionFeature } from './components/selection/feature';
import { sharedReviewFeature } from './components/sharedReview/feature';
import { digitalSignatureFeature } from './components/signing/dialog/feature';
import { handwrittenFeature } from './components/signing/handwritten/feature';
import { identitiesFeature } from './components/signing/identities/feature';
import { signPlansFeature } from './components/signing/plans/feature';
import { signatureReportsFeature } from './components/signing/report/feature';
import { spellingFeature } from './components/spelling/feature';
import { stampsFeature } from './components/stamps/feature';
import { standardsFeature } from './components/standards/feature';
import { tabsFeature } from './components/tabStrip/feature';
import { textEditingFeature } from './components/textEditing/feature';
import { textSelectionFeature } from './components/textSelection/feature';
import { themesFeature } from './components/themes/feature';
import { thumbnailsFeature } from './components/thumbnails/feature';
import { titleBarFeature } from './components/titleBar/feature';
import { updatesFeature } from './components/updates/feature';
import { versionsFeature } from './components/versions/feature';
import { viewAidsFeature } from './components/viewAids/feature';
import { viewerFeature } from './components/viewer/feature';
import { watchFolderFeature } from './components/watchFolder/feature';
import { workstationFeature } from './components/workstation/feature';
import { zonesFeature } from './components/zones/feature';
import type { Feature } from './window/feature';

/** Who fills the tables of commands, dialogs, layers and panels. They start in this order. */
export const FEATURES: readonly Feature[] = [
  themesFeature,
  frameFeature,
  titleBarFeature,
  ribbonFeature,
  tabsFeature,
  followWindowsFeature,
  documentFeature,
  creationFeature,
  savingFeature,
  flatteningFeature,
  reductionFeature,
  batchFeature,
  batesFeature,
  cleaningFeature,
  recoveryFeature,
  protectionFeature,
  recipientsFeature,
  envelopeTemplatesFeature,
  envelopeFeature,
  propertiesFeature,
  digitalSignatureFeature,
  printingFeature,
  faxFeature,
  mailFeature,
  backstageFeature,
  pagesFeature,
  pageRangesFeature,
  extractingFeature,
  splittingFeature,
  croppingFeature,
  tocFeature,
  combiningFeature,
  webPdfFeature,
  scanningFeature,
  linksFeature,
  favoritesFeature,
  attachmentsFeature,
  layersFeature,
  searchFeature,
  folderSearchFeature,
  textIndexFeature,
  viewerFeature,
  readingFeature,
  viewAidsFeature,
  loupeFeature,
  thumbnailsFeature,
  selectionFeature,
  textSelectionFeature,
  clipboardFeature,
  commentsFeature,
  commentToolsFeature,
  commentSelectionFeature,
  typingFeature,
  stampsFeature,
  clipArtFeature,
  commentExchangeFeature,
  commentSummaryFeature,
  fieldDetectionFeature,
  formFillingFeature,
  answerPicturesFeature,
  formButtonsFeature,
  formCalculationFeature,
  tabOrderFeature,
  formDataFeature,
  formDistributionFeature,
  fieldPropertiesFeature,
  formSettingsFeature,
  fieldEditingFeature,
  xfaFeature,
  redactionFeature,
  textEditingFeature,
  fontDialogFeature,
  objectsFeature,
  advancedEditorFeature,
  decorationsFeature,
  letterheadFeature,
  watermarkFeature,
  pageObjectsFeature,
  redactionDialogsFeature,
  headerFooterFeature,
  zonesFeature,
  ocrFeature,
  mrcFeature,
  grayscaleFeature,
  standardsFeature,
  exportsFeature,
  wordFormFeature,
  wordPerfectFeature,
  imageExportFeature,
  inboxFeature,
  watchFolderFeature,
  recognitionFeature,
  handwrittenFeature,
  signPlansFeature,
  signatureReportsFeature,
  identitiesFeature,
  protectionSettingsFeature,
  spellingFeature,
  comparisonFeature,
  visualComparisonFeature,
  versionsFeature,
  sharedReviewFeature,
  accessibilityFeature,
  tagsFeature,
  manualFeature,
  workstationFeature,
  updatesFeature,
  journalFeature,
];
