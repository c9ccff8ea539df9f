import { compact, unlessEmpty } from '../../../shared/compact';
import { withoutTokens } from '../bates';
import type { BatesCounter, HeaderFooterSettings } from '../headerFooter';
import { changeSettings, type HeaderFooterDraft } from './draft';

export const countersOf = ({ bates, batesMore = [] }: HeaderFooterSettings) => [bates, ...batesMore] as const;

/** What stands for the number of a counter in the texts. */
export const batesToken = (counter: number) => (counter ? `{bates${counter + 1}}` : '{bates}');

export function changeCounter(draft: HeaderFooterDraft, change: Partial<BatesCounter>): HeaderFooterDraft {
  const [bates, ...batesMore] = countersOf(draft.settings).map((counter, index) =>
    index === draft.counter ? compact({ ...counter, ...change }) : counter,
  );
  return changeSettings(draft, { bates, ...(batesMore.length && { batesMore }) });
}

/** A new counter begins like the first one. */
export function addCounter(draft: HeaderFooterDraft): HeaderFooterDraft {
  const { bates, batesMore = [] } = draft.settings;
  return { ...changeSettings(draft, { batesMore: [...batesMore, bates] }), counter: batesMore.length + 1 };
}

/** The token of the counter goes from all texts. */
export function removeLastCounter(draft: HeaderFooterDraft): HeaderFooterDraft {
  const { batesMore = [] } = draft.settings;
  const settings = withoutTokens(draft.settings, batesToken(batesMore.length));
  return {
    ...draft,
    settings: compact({ ...settings, batesMore: unlessEmpty(batesMore.slice(0, -1)) }),
    counter: 0,
  };
}
