import { expect, test } from 'vitest';
import { withoutBates } from '../bates';
import {
  type BandTexts,
  DEFAULT_HEADER_FOOTER,
  EMPTY_BAND,
  type HeaderFooterSettings,
  type HeaderFooterTexts,
} from '../headerFooter';
import { sectionsOf } from '../sections';
import { addCounter, batesToken, changeCounter, countersOf, removeLastCounter } from './counters';
import { draftOf, type HeaderFooterDraft, isLinked, shownBands } from './draft';
import { addSection, linkSection, moveSection, removeSection, sectionPages, selectSection } from './sections';
import { insertToken, setText, setVariant } from './texts';

type Step = (draft: HeaderFooterDraft) => HeaderFooterDraft;

const LEFT = { band: 'header', side: 'left' } as const;
const SETTINGS: HeaderFooterSettings = { ...DEFAULT_HEADER_FOOTER, header: { left: 'a', center: 'm', right: 'z' } };

const write =
  (text: string): Step =>
  draft =>
    setText(draft, LEFT, text);
const add =
  (newStart: number): Step =>
  draft =>
    addSection({ ...draft, newStart });
const select =
  (section: number): Step =>
  draft =>
    selectSection(draft, section);
const move =
  (start: number): Step =>
  draft =>
    moveSection(draft, start);
const link =
  (linked: boolean): Step =>
  draft =>
    linkSection(draft, linked);
const vary =
  (variant: 'firstPage' | 'evenPages', on = true): Step =>
  draft =>
    setVariant(draft, variant, on);

const bandText = ({ left, center, right }: BandTexts) => left + center + right;
/** "amz": the usual header; "/" that of the first page, "|" that of even pages. */
const textsOf = ({ header, firstPage, evenPages }: HeaderFooterTexts) =>
  [bandText(header), firstPage && `/${bandText(firstPage.header)}`, evenPages && `|${bandText(evenPages.header)}`]
    .filter(Boolean)
    .join('');

/** Each section after its first page, with "~" when it is linked; the one that is shown in brackets. */
function notation({ settings, section }: HeaderFooterDraft) {
  const own = sectionsOf(settings).map(
    ({ start, linked, ...texts }) => `${start}${linked ? '~' : ' '}${textsOf(texts)}`,
  );
  return [textsOf(settings), ...own].map((text, index) => (index === section + 1 ? `[${text}]` : text)).join(', ');
}

test.each<[string, Step[], string]>([
  ['a text', [write('b')], '[bmz]'],
  ['a first page', [vary('firstPage'), write('b')], '[amz/bmz]'],
  ['even pages, which begin mirrored', [vary('evenPages'), write('b')], '[amz|bma]'],
  ['a variant that was dropped', [vary('evenPages'), vary('evenPages', false), write('b')], '[bmz]'],
  ['a new section, which is linked', [vary('firstPage'), add(5), write('b')], 'amz/amz, [5~amz/amz]'],
  ['a section with texts of its own', [add(5), link(false), write('b')], 'amz, [5 bmz]'],
  [
    'an unlinked section after a linked one',
    [add(5), add(7), select(-1), write('b'), select(1), link(false)],
    'bmz, 5~amz, [7 bmz]',
  ],
  ['a section before another', [add(5), link(false), write('b'), add(3), add(9)], 'amz, 3~amz, 5 bmz, [9~bmz]'],
  ['a section that is there already', [add(5), add(3), add(5)], 'amz, 3~amz, [5~amz]'],
  ['a section that moves past another', [add(5), link(false), add(7), select(0), move(9)], 'amz, 7~amz, [9 amz]'],
  ['a section that can’t move onto another', [add(5), add(7), move(5)], 'amz, 5~amz, [7~amz]'],
  ['a section that is linked again', [add(5), link(false), write('b'), link(true), write('c')], 'amz, [5~bmz]'],
  ['a section that was removed', [add(5), add(7), removeSection], 'amz, [5~amz]'],
])('%s', (_case, steps, expected) => {
  expect(notation(steps.reduce((draft, step) => step(draft), draftOf(SETTINGS)))).toBe(expected);
});

test('the last section to go leaves the settings as they were', () => {
  const added = addSection(draftOf(SETTINGS));
  expect([added.newStart, isLinked(added), sectionPages(added.settings, -1)]).toEqual([3, true, { from: 1, to: 1 }]);
  expect(removeSection(added).settings).toStrictEqual(SETTINGS);
});

test('a counter is added, numbers its own way, and takes its token along when it goes', () => {
  const settings = {
    ...SETTINGS,
    sections: [{ ...SETTINGS, start: 4, evenPages: { header: EMPTY_BAND, footer: EMPTY_BAND } }],
  };
  let draft = changeCounter(addCounter(addCounter(draftOf(settings))), { prefix: 'C-', suffix: undefined });
  expect(countersOf(draft.settings).map(({ prefix }) => prefix)).toEqual(['VEXA-', 'VEXA-', 'C-']);

  draft = insertToken(setVariant(selectSection(draft, 0), 'evenPages', true), LEFT, ` ${batesToken(2)}  {bates30}`);
  expect(shownBands(draft).header.left).toBe('z {bates3}  {bates30}');
  draft = removeLastCounter(draft);
  expect([shownBands(draft).header.left, draft.counter]).toEqual(['z {bates30}', 0]);
  expect(removeLastCounter(draft).settings).not.toHaveProperty('batesMore');
  expect(withoutBates(draft.settings).batesMore).toHaveLength(1);
});
