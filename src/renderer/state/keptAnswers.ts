// Loaded with the first form that takes the place of another.
import type { DocumentExtras } from '../../core/document/extras';
import type { Pages } from '../../core/document/pageList';
import { acceptedAnswer } from '../../core/forms/answers/acceptedAnswer';
import { answerAt, type FormValue, isSameAnswer } from '../../core/forms/formValue';
import { fileForm } from '../pdf/fileForm';
import type { DocumentSource } from '../pdf/source';
import type { AppWindow } from '../window/appWindow';
import { documentState } from './document';
import { withAnswers } from './formAnswers';
import { formAnswers, formOn, forms, readFormAhead, readForms } from './forms';

/**
 * For pages of a file that take the place of others. Gives what makes the settings of those that the document has by
 * then: where its fields are on the new pages too, they keep their answers as far as these take them, and sums follow.
 */
export async function keepAnswers(app: AppWindow, source: DocumentSource, added: Pages) {
  await readForms(app);
  const form = await fileForm(source);
  await readFormAhead(app, source);
  return (extras: DocumentExtras, pages: Pages): DocumentExtras => {
    const read = new Map([...app.get(forms).read, [source, form]]);
    const before = app.get(formAnswers);
    const kept: Record<string, FormValue> = {};
    for (const [name, field] of formOn(read, [source], added).fields) {
      const given = field.kind && !field.password ? answerAt(before, name) : undefined;
      if (given !== undefined) kept[name] = acceptedAnswer(field, given) ?? field.value;
    }
    const isOther = Object.entries(kept).some(([name, answer]) => !isSameAnswer(answer, form.fields.get(name)?.value));
    if (!isOther) return extras;
    return withAnswers(extras, kept, formOn(read, [...app.get(documentState).sources, source], pages));
  };
}
