import { expect, test } from 'vitest';
import { answer } from '../../../../../test/answer';
import { scripts } from '../../../../../test/fixtures/formFields';
import { handmade, widget } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { FormField } from '../../../../core/forms/fields/formField';
import { documentState } from '../../../state/document/document';
import { fieldsOn, putFields, removeFields } from '../../../state/forms/fieldEditing';
import { answerTyping, formFilling, refusedAnswers, typeAnswer } from '../../../state/forms/formFilling';
import { formAnswers, forms, readForms } from '../../../state/forms/forms';
import { formWidgets } from '../../../state/forms/formWidgets';
import { finishTyping, hasUnsaved, writtenDocument } from '../../../state/typing/typing';
import { save } from '../../files/saving/save';
import { revertSaved } from '../../saving/revertSaved';
import { takeAnswer } from './takeAnswer';

const FORM = handmade('A', {
  prix: widget(`/FT/Tx/T(prix)${scripts({ F: 'AFNumber_Format(2, 2, 0, 0, "", false);' })}`),
  total: widget(`/FT/Tx/Ff 1/T(total)${scripts({ C: 'AFSimple_Calculate("SUM", new Array("prix"));' })}`),
  date: widget(`/FT/Tx/T(date)/V(01/02/2026)${scripts({ F: 'AFDate_FormatEx("dd/mm/yyyy");' })}`),
  pays: widget('/FT/Ch/Ff 393216/T(pays)/Opt[[(FR)(France)][(BE)(Belgique)]]'),
  code: widget('/FT/Tx/Ff 8192/T(code)'),
  A: '/Annots[@prix @total @date @pays @code]',
  catalog: '/AcroForm<</Fields[@prix @total @date @pays @code]>>',
});

async function fill(form = FORM, password?: string) {
  const played = playDocuments([{ typing: answerTyping }]);
  const { app, open } = played;
  await open('/a.pdf', form, { password });
  await readForms(app);
  app.set(formFilling, { take: takeAnswer });
  const { pages, sources } = app.get(documentState);
  const widgets = sources[0] && app.get(forms).read.get(sources[0])?.widgets.get(0);
  const write = (name: string, text: string, before?: string) => {
    const at = widgets?.findIndex(widget => widget.name === name) ?? -1;
    const found = widgets?.[at];
    const widget = found && { ...found, value: before ?? found.value };
    if (widget) typeAnswer(app, { pageId: pages[0]?.id ?? '', at, widget }, text);
  };
  return { ...played, write, answers: () => app.get(formAnswers) };
}

test('a copy holds what is being typed, with its sums; one step of undo takes both back', async () => {
  const { app, write, answers } = await fill();
  write('prix', '1250,5');
  expect(app.get(writtenDocument).extras.formValues).toEqual({ prix: '1250.5', total: '1250.5' });
  expect([app.get(hasUnsaved), answers().prix]).toEqual([true, '']);
  finishTyping(app);
  expect(answers()).toMatchObject({ prix: '1250.5', total: '1250.5' });
  app.doc.undo();
  expect([answers().prix, answers().total, app.get(hasUnsaved)]).toEqual(['', '', false]);
});

test('what is typed into a document with a password is not kept for other forms', async () => {
  const kept: string[] = [];
  for (const form of [FORM, protectedByQpdf(FORM, 'clé', ['256'])]) {
    const { app, write, answers } = await fill(form, 'clé');
    app.set(formFilling, { remember: text => void kept.push(text) });
    write('pays', 'Suisse');
    finishTyping(app);
    expect(answers().pays).toBe('Suisse');
  }
  expect(kept).toEqual(['Suisse']);
});

test('what a list shows stands for its answer; any other text is one too', async () => {
  const { app, write, answers } = await fill();
  for (const [text, answer] of [
    ['Belgique', 'BE'],
    ['Suisse', 'Suisse'],
  ] as const) {
    write('pays', text);
    finishTyping(app);
    expect(answers().pays).toBe(answer);
  }
});

test('an answer that was typed while the file was saved counts, also if the field had it before that', async () => {
  const { write, answers, app } = await fill();
  write('date', '03/02/2026', '03/02/2026');
  finishTyping(app);
  expect(answers().date).toBe('03/02/2026');
});

test('what a save may not write is still there when it has opened the file again', async () => {
  const { app, write, answers } = await fill(protectedByQpdf(FORM, '', ['256']));
  write('code', 'secret');
  finishTyping(app);
  write('prix', '3');
  const [before] = app.get(documentState).sources;
  expect(await save(app, 'save')).toBe(true);
  expect(app.get(documentState).sources).not.toContain(before);
  expect(answers()).toMatchObject({ code: 'secret', prix: '3' });
  expect(app.get(documentState).extras.formValues).toEqual({ code: 'secret' });
});

test('a field that a sum reads is not deleted without a word', async () => {
  const { app, said } = await fill();
  const [page] = app.get(documentState).pages;
  const price =
    page &&
    app
      .get(fieldsOn)(page)
      .find(({ name }) => name === 'prix');
  if (price) removeFields(app, new Map([[page.id, [price]]]));
  expect(said()).toMatch(/« prix » supprimé\(e\)\. Des calculs s’en servaient.* : total\.$/);
});

test('after a protected save, new and changed fields are those of the file, in their order', async () => {
  const { app, answers } = await fill(protectedByQpdf(FORM, '', ['256']));
  const [page] = app.get(documentState).pages;
  if (!page) throw new Error('no page');
  const named = (wanted: string) =>
    app
      .get(fieldsOn)(page)
      .find(({ name }) => name === wanted) as FormField;
  const fields: FormField[] = [
    { id: 'neuf', name: 'neuf', kind: 'text', rect: [10, 10, 90, 30], defaultValue: 'a' },
    { ...named('pays'), name: 'État' },
  ];
  putFields(app, new Map([[page.id, fields]]));
  removeFields(app, new Map([[page.id, [named('code')]]]));
  app.doc.updateExtras(extras => ({
    ...extras,
    formValues: { ...extras.formValues, neuf: 'b', État: 'BE' },
    fieldTabOrder: 'manual',
    manualTabOrder: { [page.id]: ['neuf', named('total').id] },
  }));
  const present = () => {
    const { pages, extras } = app.get(documentState);
    const widgets = pages[0] ? (app.get(formWidgets)(pages[0]) ?? []) : [];
    return { names: widgets.map(({ name }) => name), fields: pages[0]?.fields.length, values: extras.formValues };
  };
  const names = ['neuf', 'total', 'prix', 'date', 'État'];
  expect(present()).toMatchObject({ names, fields: 3 });
  expect(await save(app, 'save')).toBe(true);
  expect(present()).toEqual({ names, fields: 0, values: {} });
  expect(answers()).toMatchObject({ neuf: 'b', État: 'BE' });
});

test('a refused answer is left out of a save, which says so and leads to it; then it is still unsaved', async () => {
  const { app, write, answers, said } = await fill();
  write('prix', '3');
  finishTyping(app);
  write('date', '31/02/2026');
  expect(await save(app, 'save')).toBe(true);
  expect(said()).toContain('« date »');
  expect([app.get(documentState).dirty, app.get(hasUnsaved)]).toEqual([false, true]);
  expect(app.get(formFilling).sought?.at).toBe(2);
  expect(answers()).toMatchObject({ prix: '3', date: '01/02/2026' });

  write('prix', 'trois');
  await save(app, 'save');
  expect(said()).toContain('sans 2 réponses');

  // Answers from elsewhere take their place.
  app.doc.updateExtras(extras => ({ ...extras, formValues: { date: '03/02/2026', prix: '4' } }));
  expect(app.get(refusedAnswers)).toEqual([]);
});

test('the saved version comes back without the answers that were refused', async () => {
  const { app, write, answers } = await fill();
  write('prix', '3');
  finishTyping(app);
  write('date', '31/02/2026');
  finishTyping(app);
  expect(app.get(refusedAnswers)).toHaveLength(1);
  await Promise.all([revertSaved(app), answer('version enregistrée', 'Revenir')]);
  expect(answers()).toMatchObject({ prix: '', date: '01/02/2026' });
  expect(app.get(hasUnsaved)).toBe(false);
});
