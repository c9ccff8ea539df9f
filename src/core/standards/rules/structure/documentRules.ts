import { isTagged } from '../../../accessibility/structure/mergeStructure';
import { xmpTitle } from '../../../document/readXmp';
import { formOf } from '../../../forms/file/fieldTree';
import { xmlOf } from '../../../forms/xfa/xfaFile';
import { t } from '../../../i18n';
import { layerProperties } from '../../../layers/readLayers';
import { annotations } from '../../../pdf/annotations';
import { asDict, dictAt, dictsAt, entryAt, flagAt, oneOrManyAt, textAt } from '../../../pdf/objects';
import { openedEncryption } from '../../../pdf/openPdf';
import type { PDFDocument } from '../../../pdf/pdflib';
import { namePairs } from '../../../pdf/trees';
import type { Inspection } from '../../inspection/inspection';
import { type Rule, rulesOf } from '../rule';

const TAGS_ASKED = { 'A-1': '6.8.2.2', 'A-2': '6.7.2.2', 'A-3': '6.7.2.2', 'UA-1': '7.1' };

const rules: readonly Rule<PDFDocument>[] = [
  {
    line: 'tagged',
    asked: TAGS_ASKED,
    from: 'a',
    isKept: doc => isTagged(doc) && flagAt(dictAt(doc.catalog, 'MarkInfo'), 'Marked') === true,
    says: () => t('Document non balisé.'),
  },
  {
    line: 'tagged',
    asked: { 'A-1': '6.8.4', 'A-2': '6.7.4', 'A-3': '6.7.4' },
    from: 'a',
    isKept: ({ catalog }) => !!textAt(catalog, 'Lang')?.trim(),
    says: () => t('Langue non précisée.'),
  },
  {
    line: 'tagged',
    asked: { 'UA-1': '7.1' },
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
    isKept: doc => openedEncryption(doc)?.rights.accessibility !== false,
    says: () => t('L’auteur interdit l’accès au texte pour les lecteurs d’écran (Protection).'),
  },
  {
    line: 'forms',
    asked: { 'UA-1': '7.15' },
    isKept: doc =>
      !oneOrManyAt(formOf(doc), 'XFA').some(part => /<dynamicRender\s*>\s*required/.test(xmlOf(part) ?? '')),
    says: () =>
      t('Le formulaire change de forme à l’écran (XFA dynamique) : les lecteurs d’écran ne peuvent pas le lire.'),
  },
  {
    line: 'layers',
    asked: { 'UA-1': '7.10' },
    isKept: doc => configurationsOf(doc).every(each => !!textAt(each, 'Name') && entryAt(each, 'AS') === undefined),
    says: () => t('Les réglages des calques n’ont pas de nom, ou changent d’eux-mêmes (AS).'),
  },
  {
    line: 'attachments',
    asked: { 'UA-1': '7.11' },
    isKept: (_doc, seen) =>
      seen.once(fileSpecifications).every(file => !!textAt(file, 'F')?.trim() && !!textAt(file, 'UF')?.trim()),
    says: () => t('Des pièces jointes n’ont pas de nom de fichier sous ses deux formes (F et UF).'),
  },
];

function configurationsOf(doc: PDFDocument) {
  const properties = layerProperties(doc);
  const usual = dictAt(properties, 'D');
  return [...(usual ? [usual] : []), ...dictsAt(properties, 'Configs')];
}

/** Of all embedded files, those of comments too. */
function fileSpecifications({ doc }: Inspection) {
  const listed = namePairs(dictAt(dictAt(doc.catalog, 'Names'), 'EmbeddedFiles'));
  const files = listed.flatMap(([, value]) => asDict(doc.context.lookup(value)) ?? []);
  const onPages = doc
    .getPages()
    .flatMap(annotations)
    .flatMap(({ dict }) => dictAt(dict, 'FS') ?? []);
  return [...files, ...onPages].filter(file => dictAt(file, 'EF'));
}

export const documentRules = rulesOf(({ doc }) => [doc], rules);
