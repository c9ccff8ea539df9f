// Operations of a page and of its forms are told by the id of their content and their index there.
import type { ContentText, ShownItem } from '../pageText';

/** By the id of their content. */
export type Operations = Map<string, Set<number>>;

export const noteOperation = (operations: Operations, id: string, op: number) =>
  operations.set(id, (operations.get(id) ?? new Set()).add(op));

/** The id of a form's content where the operation `op` draws it. */
export const formId = (caller: Pick<ContentText, 'id'>, name: string, op: number) =>
  `${caller.id && `${caller.id}/`}${name}@${op}`;

/** What shows a letter. */
export function operationOf({ run }: ShownItem): { id: string; op: number } {
  const [, id = '', op] = /^(?:(.*)#)?(\d+)/s.exec(run) ?? [];
  return { id, op: Number(op) };
}
