/*
 * Finds the actions that PDF/A refuses and takes them out. actionsOf gathers actions from named
 * scripts and from the document's dictionaries, and forbiddenIn sifts them by standard for the
 * test, the mend and the message alike. The second rule set works on dictionaries instead, those
 * with events or fields with an action, and its mends delete the whole AA or A entry.
 */
import { t } from '../../i18n';
import { dropActionsWithLinks } from '../../links/dropActions';
import { familyOf, type Standard } from '../../metadata/standard';
import { asDict, deleteEntries, dictAt, dictsAt, entriesOf, entryAt, nameAt, objectAt } from '../../pdf/objects';
import type { PDFDict, PDFObject } from '../../pdf/pdflib';
import { namePairs } from '../../pdf/trees';
import { dictsOf } from '../inspection/dicts';
import type { Inspection } from '../inspection/inspection';
import { rulesOf } from './rule';

const words = (text: string) => text.split(' ');
/**
 * The lists say what is allowed, so a kind that is missing from them, such as Launch, is refused.
 */
const OLDEST = words('GoTo GoToR Thread URI Named SubmitForm');
const ALLOWED: Partial<Record<string, readonly string[]>> = {
  'A-1': OLDEST,
  'A-2': [...OLDEST, 'GoToE'],
  'A-3': [...OLDEST, 'GoToE'],
  'A-4': [...OLDEST, 'GoToE', 'GoToDp', 'JavaScript'],
};
const OF_SCENES = words('GoTo3DView RichMediaExecute');
const PAGE_TURNS = words('NextPage PrevPage FirstPage LastPage');
/** Of the keys of /AA, those that PDF/A-4 allows for pages and the document. */
const HARMLESS = words('E X D U Fo Bl');

/** All that happens at a click, at an event or by itself, each once. */
function actionsOf(seen: Inspection): PDFDict[] {
  const { doc } = seen;
  // Scripts in this name tree run when the document opens. They are taken even without an S, which
  // `add` demands of the others.
  const scripts = namePairs(dictAt(dictAt(doc.catalog, 'Names'), 'JavaScript'));
  const actions = new Set(scripts.flatMap(([, value]) => asDict(doc.context.lookup(value)) ?? []));
  const add = (action: PDFObject | undefined) => {
    const dict = asDict(action);
    // The test for S is needed because the same keys mean other things elsewhere: A holds
    // attributes in a structure element, and OpenAction may be a mere destination.
    if (dict && nameAt(dict, 'S')) actions.add(dict);
  };
  for (const dict of seen.once(dictsOf)) {
    for (const key of ['A', 'OpenAction', 'PA']) add(objectAt(dict, key));
    for (const [, action] of entriesOf(dictAt(dict, 'AA'))) add(action);
    // Next leads to the following action only in a dictionary that is an action itself; in a
    // bookmark it is the next bookmark.
    if (entryAt(dict, 'Next') && nameAt(dict, 'S')) for (const action of dictsAt(dict, 'Next')) add(action);
  }
  return [...actions];
}

/**
 * Named is settled first, by its N: NextPage passes but Print doesn't, though Named stands in
 * every list. An action without S is in no list and is refused, while a family without a list
 * allows everything.
 */
function isAllowed(action: PDFDict, standard: Standard) {
  const kind = nameAt(action, 'S') ?? '';
  if (kind === 'Named') return PAGE_TURNS.includes(nameAt(action, 'N') ?? '');
  if (standard === 'A-4e' && OF_SCENES.includes(kind)) return true;
  return ALLOWED[familyOf(standard)]?.includes(kind) ?? true;
}
const forbiddenIn = (seen: Inspection, standard: Standard) =>
  seen.once(actionsOf).filter(action => !isAllowed(action, standard));

/** Pages, fields and the document, which may all start something by themselves. */
function actingOf(seen: Inspection): PDFDict[] {
  return seen.once(dictsOf).filter(dict => dictAt(dict, 'AA') || (isField(dict) && dictAt(dict, 'A')));
}
/**
 * A field that only groups others may have no FT, hence the third test. T alone wouldn't do: in a
 * comment it holds the author.
 */
const isField = (dict: PDFDict) =>
  nameAt(dict, 'Subtype') === 'Widget' || !!entryAt(dict, 'FT') || (!!entryAt(dict, 'T') && !!entryAt(dict, 'Kids'));

export const scriptRules = [
  rulesOf<Inspection>(
    seen => [seen],
    [
      {
        line: 'scripts',
        asked: { 'A-1': '6.6.1', 'A-2': '6.5.1', 'A-3': '6.5.1', 'A-4': '6.6.1' },
        isKept: (seen, _, standard) => forbiddenIn(seen, standard).length === 0,
        mend(seen, _, standard) {
          dropActionsWithLinks(seen.doc, seen.once(dictsOf), new Set(forbiddenIn(seen, standard)));
          return true;
        },
        says(_, [seen], standard) {
          // Each kind is told once: two Launch actions and one JavaScript give two words.
          const kinds = seen ? forbiddenIn(seen, standard).map(action => nameAt(action, 'S')) : [];
          return t('Actions interdites : {join}.', { join: [...new Set(kinds)].join(', ') });
        },
      },
    ],
  ),
  rulesOf<PDFDict>(actingOf, [
    {
      line: 'scripts',
      asked: { 'A-1': '6.6.2', 'A-2': '6.5.2', 'A-3': '6.5.2' },
      isKept: dict => !dictAt(dict, 'AA'),
      mend: dropEvents,
      says: () => t('Des actions se déclenchent d’elles-mêmes (ouverture, saisie, passage de la souris).'),
    },
    {
      line: 'scripts',
      asked: { 'A-4': '6.6.3' },
      // Annotations may have all of theirs. Many don't say that they are some, but all have a place.
      isKept: dict =>
        isField(dict) ||
        !!entryAt(dict, 'Rect') ||
        entriesOf(dictAt(dict, 'AA')).every(([event]) => HARMLESS.includes(event)),
      mend: dropEvents,
      says: () => t('Des actions se déclenchent à l’ouverture du document ou de ses pages.'),
    },
    {
      line: 'forms',
      asked: { 'A-1': '6.6.2', 'A-2': '6.4.1', 'A-3': '6.4.1', 'A-4': '6.4.1' },
      // actingOf also brings dictionaries that have nothing but AA, so both conditions are tested
      // again.
      isKept: dict => !isField(dict) || !dictAt(dict, 'A'),
      mend(dict) {
        deleteEntries(dict, 'A');
        return true;
      },
      says: () => t('Des champs ou boutons du formulaire déclenchent des actions.'),
    },
  ]),
];

/**
 * Drops all events, harmless ones too: under A-4 a page with O and E loses both. It must stay a
 * function declaration, because scriptRules uses it above while the module loads.
 */
function dropEvents(dict: PDFDict) {
  deleteEntries(dict, 'AA');
  return true;
}
