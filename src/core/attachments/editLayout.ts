// What the user changes of a portfolio's columns and order.
import { compact } from '../../shared/compact';
import {
  type FieldKind,
  isStandard,
  newFieldKey,
  type PortfolioField,
  type PortfolioLayout,
  STANDARD_FIELDS,
  standardField,
} from './portfolio';

/** The order keeps only what is still a column. */
export const withFields = (layout: PortfolioLayout, fields: readonly PortfolioField[]): PortfolioLayout => ({
  ...layout,
  fields,
  sort: layout.sort.filter(({ key }) => fields.some(field => field.key === key)),
});

/** At the end. A title is for the kinds that are not standard. */
export function addField(layout: PortfolioLayout, kind: FieldKind, title: string): PortfolioLayout {
  const label = title.trim();
  const taken = layout.fields.map(({ key }) => key);
  const field = isStandard(kind) ? standardField(kind) : { key: newFieldKey(label, taken), kind, label, shown: true };
  return withFields(layout, [...layout.fields, field]);
}

/** The standard columns that a portfolio doesn't have. Other programs give them keys of their own. */
export const missingFields = ({ fields }: PortfolioLayout) =>
  (Object.keys(STANDARD_FIELDS) as (keyof typeof STANDARD_FIELDS)[]).filter(
    kind => !fields.some(field => field.kind === kind || field.key === STANDARD_FIELDS[kind].key),
  );

export const swapFields = (layout: PortfolioLayout, at: number, other: number) =>
  withFields(
    layout,
    layout.fields.map((field, index) => layout.fields[index === at ? other : index === other ? at : index] ?? field),
  );

/** Sorts by a column at one level, from 0. Without a key, this level goes with all after it. */
export function sortAt(layout: PortfolioLayout, level: number, key: string | null): PortfolioLayout {
  const { sort } = layout;
  if (key === null) return { ...layout, sort: sort.slice(0, level) };
  const changed = [
    ...sort.slice(0, level),
    { key, ascending: sort[level]?.ascending ?? true },
    ...sort.slice(level + 1),
  ];
  return { ...layout, sort: changed.filter((entry, at) => changed.findIndex(({ key }) => key === entry.key) === at) };
}

/** Without an `attachmentId`, the document's own pages. */
export const showFirst = (layout: PortfolioLayout, initial: string | undefined): PortfolioLayout =>
  compact({ ...layout, initial });
