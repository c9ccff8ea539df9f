import { compact } from '../../../shared/compact';
import type {
  BandTexts,
  HeaderFooterBands,
  HeaderFooterSection,
  HeaderFooterSettings,
  HeaderFooterTexts,
} from '../headerFooter';
import { sectionSource, sectionsOf } from '../sections';

/** Header and footer while they are edited: the settings, and which part of them one sees. */
export interface HeaderFooterDraft {
  settings: HeaderFooterSettings;
  /** An index of `sectionsOf`; -1 for the pages before the first one, whose texts are those of the settings. */
  section: number;
  /** Which of the section's texts: the usual ones stand in for those that it lacks. */
  variant: 'usual' | 'firstPage' | 'evenPages';
  /** An index of `countersOf`. */
  counter: number;
  /** The page proposed for a new section. */
  newStart: number;
}

/** One of the six texts. */
export interface Slot {
  band: keyof HeaderFooterBands;
  side: keyof BandTexts;
}

export const draftOf = (settings: HeaderFooterSettings): HeaderFooterDraft => ({
  settings,
  section: -1,
  variant: 'usual',
  counter: 0,
  newStart: Math.max(2, (sectionsOf(settings).at(-1)?.start ?? 1) + 1),
});

/** What the section holds itself, although it may show the texts of another. */
export const ownTexts = ({ settings, section }: HeaderFooterDraft): HeaderFooterTexts =>
  sectionsOf(settings)[section] ?? settings;

export const isLinked = ({ settings, section }: HeaderFooterDraft) => !!sectionsOf(settings)[section]?.linked;

export const shownTexts = ({ settings, section }: HeaderFooterDraft) => sectionSource(settings, section);

export function shownBands(draft: HeaderFooterDraft): HeaderFooterBands {
  const texts = shownTexts(draft);
  return (draft.variant !== 'usual' && texts[draft.variant]) || texts;
}

export const changeSettings = (draft: HeaderFooterDraft, change: Partial<HeaderFooterSettings>): HeaderFooterDraft => ({
  ...draft,
  settings: compact({ ...draft.settings, ...change }),
});

/** Changes what the section holds itself. */
export function changeSection(draft: HeaderFooterDraft, change: Partial<HeaderFooterSection>) {
  const sections = sectionsOf(draft.settings);
  const section = sections[draft.section];
  if (!section) return changeSettings(draft, change);
  return changeSettings(draft, { sections: sections.with(draft.section, { ...section, ...change }) });
}
