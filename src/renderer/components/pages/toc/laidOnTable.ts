// What users have put on the pages of a table of contents: it stays when the table is made anew.
import { withoutOrigin } from '../../../../core/comments/copyComment';
import type { PageIds, Pages } from '../../../../core/document/pageList';
import type { FormField } from '../../../../core/forms/fields/formField';
import { answerAt, type FormValues } from '../../../../core/forms/formValue';
import { documentState } from '../../../state/document/document';
import { fieldsOn } from '../../../state/forms/fieldEditing';
import { formAnswers, readForms } from '../../../state/forms/forms';
import type { AppWindow } from '../../../window/appWindow';

/** The fields on the pages of a table, as new ones: that of a name which other pages have keeps its answer. */
export async function fieldsOnTable(app: AppWindow, ids: PageIds): Promise<readonly (readonly FormField[])[]> {
  await readForms(app);
  const old = app.get(documentState).pages.filter(({ id }) => ids.has(id));
  const fields = old.map(page => app.get(fieldsOn)(page));
  if (!fields.some(({ length }) => length)) return [];
  const { wholeCopy } = await import('../../forms/editing/copyFields');
  return Promise.all(
    old.map((page, index) =>
      Promise.all(
        (fields[index] ?? []).map(async field => {
          const copy = await wholeCopy(app, app.doc.source(page.sourceId), field);
          return copy.kind === 'radio' ? copy : { ...copy, sameAs: true };
        }),
      ),
    ),
  );
}

/** Those that a file holds would go with the last place of their field there. */
export function answersOf(app: AppWindow, fields: readonly FormField[]): FormValues {
  const answers = app.get(formAnswers);
  return Object.fromEntries(
    fields.flatMap(({ name }) => {
      const answer = answerAt(answers, name);
      return answer === undefined ? [] : [[name, answer]];
    }),
  );
}

/** At the same places. What lay on pages that the table no longer has is on its last one. */
export function withLaidOn(added: Pages, old: Pages, fields: readonly (readonly FormField[])[]): Pages {
  return added.map((page, index) => {
    const from = index === added.length - 1 ? old.slice(index) : old.slice(index, index + 1);
    return {
      ...page,
      annotations: from.flatMap(({ annotations }) => annotations.map(withoutOrigin)),
      objects: from.flatMap(({ objects }) => objects),
      fields: from.flatMap((_, at) => fields[index + at] ?? []),
    };
  });
}
