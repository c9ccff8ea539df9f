// Loaded with the first form that takes the place of another.
import type { DocumentExtras } from '../../../core/document/extras';
import type { Pages } from '../../../core/document/pageList';
import { correctedAnswers } from '../../../core/forms/answers/correctedAnswers';
import type { DocumentSource } from '../../pdf/opening/source';
import type { AppWindow } from '../../window/appWindow';
import { documentState } from '../document/document';
import { withAnswers } from './formAnswers';
import { documentForm, formAnswers, formOn, forms, readFormAhead, readForms } from './forms';

/**
 * For pages of a file that are about to take the place of others. Gives what makes the settings of the document with
 * these `pages`: the answers that it has for the new ones, and the sums that follow.
 */
export async function keepAnswers(app: AppWindow, source: DocumentSource, added: Pages) {
  await readForms(app);
  const form = await readFormAhead(app, source);

  return (extras: DocumentExtras, pages: Pages): DocumentExtras => {
    if (!form) return extras;
    const { read, records } = app.get(forms);
    const known = { read: new Map([...read, [source, form]]), records };
    const { sources } = app.get(documentState);
    const kept = correctedAnswers(
      formOn(known, [source], added),
      app.get(documentForm),
      formOn(known, sources, pages),
      app.get(formAnswers),
    );
    return Object.keys(kept).length ? withAnswers(extras, kept, formOn(known, [...sources, source], pages)) : extras;
  };
}
