import { compact, unlessEmpty } from '../../../shared/compact';
import type { HeaderFooterSection, HeaderFooterSettings } from '../headerFooter';
import { copyTexts, sectionIndexOf, sectionSource, sectionsOf } from '../sections';
import { changeSection, type HeaderFooterDraft } from './draft';

export const selectSection = (draft: HeaderFooterDraft, section: number): HeaderFooterDraft => ({
  ...draft,
  section,
  variant: 'usual',
});

/** A new section begins linked, with the texts that its first page has had. Where one begins already, that is shown. */
export function addSection(draft: HeaderFooterDraft): HeaderFooterDraft {
  const { settings, newStart: start } = draft;
  const present = startingOn(settings, start);
  if (present >= 0) return selectSection(draft, present);
  const texts = copyTexts(sectionSource(settings, sectionIndexOf(settings, start)));
  const changed = withSections(settings, [...sectionsOf(settings), { start, linked: true, ...texts }]);
  return selectSection({ ...draft, settings: changed, newStart: start + 1 }, startingOn(changed, start));
}

/** Not onto the first page of another section. */
export function moveSection(draft: HeaderFooterDraft, start: number): HeaderFooterDraft {
  if (startingOn(draft.settings, start) >= 0) return draft;
  const { settings } = changeSection(draft, { start });
  return { ...draft, settings, section: startingOn(settings, start) };
}

export const removeSection = (draft: HeaderFooterDraft) =>
  selectSection(
    { ...draft, settings: withSections(draft.settings, sectionsOf(draft.settings).toSpliced(draft.section, 1)) },
    draft.section - 1,
  );

/** A section that is no longer linked begins with the texts that it has shown. */
export const linkSection = (draft: HeaderFooterDraft, linked: boolean) =>
  changeSection(draft, { linked, ...(!linked && copyTexts(sectionSource(draft.settings, draft.section - 1))) });

/** The pages of a section; `to` is absent for the last one. */
export function sectionPages(settings: HeaderFooterSettings, section: number) {
  const sections = sectionsOf(settings);
  const next = sections[section + 1];
  return { from: sections[section]?.start ?? 1, ...(next && { to: next.start - 1 }) };
}

const startingOn = (settings: HeaderFooterSettings, page: number) =>
  sectionsOf(settings).findIndex(({ start }) => start === page);

function withSections(settings: HeaderFooterSettings, sections: readonly HeaderFooterSection[]): HeaderFooterSettings {
  const sorted = sectionsOf({ ...settings, sections });
  return compact({ ...settings, sections: unlessEmpty(sorted) });
}
