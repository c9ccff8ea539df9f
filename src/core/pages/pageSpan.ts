import { t } from '../i18n';

/** Numbers from 1, both included. */
export type PageSpan = readonly [from: number, to: number];

export const tooFar = (pageCount: number, item: string) =>
  t("Le document n'a que {pageCount} page(s) (« {item} »).", { pageCount, item });

/** "4", "4-9", "-9" or "4-" as it is typed; else the sentence that says what is wrong with it. */
export function readSpan(item: string, pageCount: number): PageSpan | string {
  const [, first = '', dash = '', last = ''] = /^(\d*)(-?)(\d*)$/.exec(item) ?? [];
  if (!first && !last) return t('Plage incompréhensible : « {item} ».', { item });
  const from = Number(first || 1);
  const to = dash ? Number(last || pageCount) : from;
  if (from < 1 || to < 1) return t('Les pages commencent à 1 (« {item} »).', { item });
  if (from > pageCount || to > pageCount) return tooFar(pageCount, item);
  if (from > to) return t("Plage à l'envers : « {item} ».", { item });
  return [from, to];
}
