import type { PageRef } from '../../../../core/document/pageRef';
import type { FormField } from '../../../../core/forms/fields/formField';
import { documentState } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { derive } from '../../../window/slices';
import type { LongRow } from '../../kit/lists/LongList';

export interface ListedField extends LongRow {
  page: PageRef;
  /** Of its page, from 0. */
  index: number;
  field: FormField;
  /** In the tab order of its page, from 1. */
  number: number;
  isLast: boolean;
}

export type FieldListRow = ListedField | (LongRow & { index: number });

export const rowKey = (pageId: string, fieldId: string) => `${pageId} ${fieldId}`;

/** Each page that has fields, and below it these in their tab order. */
export const fieldList = derive(
  ({ get }) => [get(documentState).pages, get(fieldsOn)],
  (pages, fieldsOn) =>
    pages.flatMap((page, index): FieldListRow[] => {
      const fields = fieldsOn(page);
      if (!fields.length) return [];
      return [
        { key: page.id, likelyHeight: 28, index },
        ...fields.map((field, at) => ({
          key: rowKey(page.id, field.id),
          likelyHeight: 26,
          page,
          index,
          field,
          number: at + 1,
          isLast: at === fields.length - 1,
        })),
      ];
    }),
);

export const isField = (row: FieldListRow): row is ListedField => 'field' in row;
