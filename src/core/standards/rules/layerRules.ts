import { groupsAt, layerProperties, shownBy, usageState } from '../../document/readLayers';
import { t } from '../../i18n';
import { deleteEntries, dictsAt, entryAt, itemsAt, nameAt, setEntry, setList, textAt } from '../../pdf/objects';
import { PDFArray, type PDFDict, type PDFObject, type PDFRef } from '../../pdf/pdflib';
import { hexText } from '../../pdf/textString';
import type { Inspection } from '../inspection/inspection';
import { rulesOf } from './rule';

/** A way in which the layers can be shown. */
interface Configuration {
  dict: PDFDict;
  /** From 1, of those beside the first. */
  number: number;
  /** Of those before it. */
  taken: readonly string[];
  layers: readonly PDFRef[];
}

function configurationsOf({ doc }: Inspection): Configuration[] {
  const properties = layerProperties(doc);
  const layers = groupsAt(properties, 'OCGs');
  const dicts = [...dictsAt(properties, 'D'), ...dictsAt(properties, 'Configs')];
  const names = dicts.map(dict => textAt(dict, 'Name') ?? '');
  return dicts.map((dict, number) => ({ dict, number, taken: names.slice(0, number), layers }));
}

/** The layers that the list leaves out. */
function unlisted({ dict, layers }: Configuration): PDFRef[] {
  const listed = new Set<PDFObject>();
  const seen = new Set<PDFObject>();
  (function walk(entries: readonly PDFObject[]) {
    for (const entry of entries) {
      listed.add(entry);
      const object = dict.context.lookup(entry);
      if (!(object instanceof PDFArray) || seen.has(object)) continue;
      seen.add(object);
      walk(object.asArray());
    }
  })(itemsAt(dict, 'Order'));
  return entryAt(dict, 'Order') ? layers.filter(layer => !listed.has(layer)) : [];
}

/** The layers come to be what this has made of them on a screen. */
export function settleUsage(configuration: PDFDict, layers: readonly PDFRef[]) {
  const isShown = shownBy(configuration);
  const applications = dictsAt(configuration, 'AS').filter(application => nameAt(application, 'Event') === 'View');
  const applied = new Set(applications.flatMap(application => itemsAt(application, 'OCGs')));
  const stateOf = (layer: PDFRef) =>
    applied.has(layer) ? usageState(configuration.context.lookup(layer) as PDFDict, 'view') : undefined;
  deleteEntries(configuration, 'AS');
  if (!layers.some(stateOf)) return;
  const hidden = layers.filter(layer => (stateOf(layer) ?? (isShown(layer) ? 'ON' : 'OFF')) === 'OFF');
  deleteEntries(configuration, 'BaseState', 'ON');
  setList(configuration, 'OFF', hidden);
}

export const layerRules = [
  rulesOf(
    ({ doc }) => [doc],
    [
      {
        line: 'layers',
        asked: { 'A-1': '6.1.13' },
        isKept: doc => !layerProperties(doc),
        says: () => t('Le document a des calques.'),
      },
    ],
  ),
  rulesOf(configurationsOf, [
    {
      line: 'layers',
      asked: { 'A-2': '6.9', 'A-3': '6.9', 'A-4': '6.10', 'UA-1': '7.10' },
      isKept({ dict, taken }) {
        const name = textAt(dict, 'Name');
        return !!name && !taken.includes(name);
      },
      mend({ dict, number, taken }) {
        const name = number === 0 ? t('Calques') : t('Configuration {number}', { number });
        setEntry(dict, 'Name', hexText(taken.includes(name) ? `${name} (${number})` : name));
        return true;
      },
      says: () => t('Une présentation des calques n’a pas de nom, ou celui d’une autre.'),
    },
    {
      line: 'layers',
      asked: { 'A-2': '6.9', 'A-3': '6.9', 'A-4': '6.10' },
      isKept: configuration => unlisted(configuration).length === 0,
      mend(configuration) {
        const { dict } = configuration;
        setEntry(dict, 'Order', [...itemsAt(dict, 'Order'), ...unlisted(configuration)]);
        return true;
      },
      says: () => t('La liste des calques est incomplète.'),
    },
    {
      line: 'layers',
      asked: { 'A-2': '6.9', 'A-3': '6.9', 'A-4': '6.10', 'UA-1': '7.10' },
      isKept: ({ dict }) => !entryAt(dict, 'AS'),
      mend({ dict, layers }) {
        settleUsage(dict, layers);
        return true;
      },
      says: () => t('Des calques changent d’eux-mêmes entre l’écran et le papier.'),
    },
  ]),
];
