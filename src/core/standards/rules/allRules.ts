import { annotationRules, commentColorRules } from './annotationRules';
import { attachmentRules } from './attachmentRules';
import { colorRules } from './colorRules';
import { exchangeRules } from './exchangeRules';
import { fileRules } from './fileRules';
import { fontRules } from './fontRules';
import { formRules } from './formRules';
import { graphicsRules } from './graphicsRules';
import { layerRules } from './layerRules';
import { metadataRules } from './metadataRules';
import { printRules } from './printRules';
import { readerRules } from './readerRules';
import type { RuleSet } from './rule';
import { scriptRules } from './scriptRules';
import { signatureRules } from './signatureRules';
import { structureRules } from './structureRules';
import { transparencyRules } from './transparencyRules';

/** All that standards ask. A copy mends by them, in this order, and every check and report reads them. */
export const ALL_RULES: readonly RuleSet[] = [
  ...scriptRules,
  ...annotationRules,
  ...formRules,
  ...signatureRules,
  ...readerRules,
  ...layerRules,
  ...attachmentRules,
  ...transparencyRules,
  ...graphicsRules,
  ...colorRules,
  ...commentColorRules,
  ...fontRules,
  ...structureRules,
  ...printRules,
  ...exchangeRules,
  // The last: metadata tell what the other rules have made of the document.
  ...metadataRules,
  ...fileRules,
];
