/*
 * Checks what a document declares about itself as a whole, mostly for PDF/UA-1: tags, language,
 * title, access for screen readers and the kind of form. The rules with `from: 'a'` also concern
 * PDF/A-1 to A-3, but only at level a; for UA-1 that limit has no effect. Nothing is mended.
 */
import { formOf } from '../../../forms/file/fieldTree';
import { xmlOf } from '../../../forms/xfa/xfaFile';
import { t } from '../../../i18n';
import { xmpTitle } from '../../../metadata/readXmp';
import { dictAt, flagAt, oneOrManyAt, textAt } from '../../../pdf/objects';
import { openedEncryption } from '../../../pdf/openPdf';
import type { PDFDocument } from '../../../pdf/pdflib';
import { isTagged } from '../../../structure/mergeStructure';
import { type Rule, rulesOf } from '../rule';

const TAGS_ASKED = { 'A-1': '6.8.2.2', 'A-2': '6.7.2.2', 'A-3': '6.7.2.2', 'UA-1': '7.1' };

const rules: readonly Rule<PDFDocument>[] = [
  {
    line: 'tagged',
    asked: TAGS_ASKED,
    from: 'a',
    // Both are needed: tags, and the flag by which the document vouches for them. A missing flag
    // counts as false.
    isKept: doc => isTagged(doc) && flagAt(dictAt(doc.catalog, 'MarkInfo'), 'Marked') === true,
    says: () => t('Document non balisé.'),
  },
  {
    line: 'tagged',
    asked: { 'A-1': '6.8.4', 'A-2': '6.7.4', 'A-3': '6.7.4' },
    from: 'a',
    isKept: ({ catalog }) => !!textAt(catalog, 'Lang')?.trim(),
    // The standard only recommends it.
    isDoubtful: true,
    says: () => t('Langue non précisée : la norme recommande de l’indiquer.'),
  },
  {
    line: 'tagged',
    asked: { 'UA-1': '7.1' },
    // Here a missing flag is fine; only an explicit true breaks the rule.
    isKept: ({ catalog }) => flagAt(dictAt(catalog, 'MarkInfo'), 'Suspects') !== true,
    says: () => t('Le document dit lui-même que ses balises sont douteuses (Suspects).'),
  },
  {
    line: 'title',
    asked: { 'UA-1': '7.1' },
    isKept: doc => !!xmpTitle(doc).trim(),
    says: () => t('Le document n’a pas de titre dans ses métadonnées.'),
  },
  {
    line: 'displayTitle',
    asked: { 'UA-1': '7.1' },
    isKept: ({ catalog }) => flagAt(dictAt(catalog, 'ViewerPreferences'), 'DisplayDocTitle') === true,
    says: () => t('Les lecteurs PDF affichent le nom du fichier au lieu du titre.'),
  },
  {
    line: 'permissions',
    asked: { 'UA-1': '7.16' },
    // A document that isn't encrypted has no rights to read, which gives undefined and passes;
    // only an explicit false fails.
    isKept: doc => openedEncryption(doc)?.rights.accessibility !== false,
    says: () => t('L’auteur interdit l’accès au texte pour les lecteurs d’écran (Protection).'),
  },
  {
    line: 'forms',
    asked: { 'UA-1': '7.15' },
    // XFA may be one part or several, and one that demands dynamic rendering is enough. A part
    // without readable XML counts as empty.
    isKept: doc =>
      !oneOrManyAt(formOf(doc), 'XFA').some(part => /<dynamicRender\s*>\s*required/.test(xmlOf(part) ?? '')),
    says: () =>
      t('Le formulaire change de forme à l’écran (XFA dynamique) : les lecteurs d’écran ne peuvent pas le lire.'),
  },
];

export const documentRules = rulesOf(({ doc }) => [doc], rules);
