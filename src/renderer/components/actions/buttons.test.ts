import { expect, test, vi } from 'vitest';
import { answer } from '../../../../test/answer';
import { handmade, widget } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import type { FormAnswer } from '../../../bridge/forms';
import type { MailResult } from '../../../bridge/mail';
import type { PageRef } from '../../../core/document/pageRef';
import type { FormWidget } from '../../../core/forms/formWidget';
import { ALL_RIGHTS } from '../../../core/pdf/encryption/permissions';
import { addRedactions } from '../../../core/redaction/zones';
import type { DocumentSource } from '../../pdf/opening/source';
import { documentState } from '../../state/document/document';
import { formFilling } from '../../state/forms/formFilling';
import { formAnswers, forms, readForms } from '../../state/forms/forms';
import { formWidgets } from '../../state/forms/formWidgets';
import { redactionTraces } from '../../state/redaction/redactionTraces';
import { mainViewer, type ViewerHandle } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import { save } from '../files/saving/save';
import { runWidgetButton } from './runButton';

const FORM = {
  nom: widget('/FT/Tx/T(nom)/V(Anne)/DV(Nom)/Ff 2').replace('0 0 9 9', '20 0 29 9'),
  ville: widget('/FT/Tx/T(ville)/V(Lyon)/Ff 1'),
  secret: widget('/FT/Tx/T(secret)/Ff 8192'),
  accord: widget('/FT/Btn/T(accord)/AS/oui/V/oui/AP<</N<</oui @look/Off @look>>>>'),
  prix: widget('/FT/Tx/T(lot.prix)/V(2)/DV(5)'),
  total: widget(
    '/FT/Tx/T(total)/V(2)/AA<</C<</S/JavaScript/JS(AFSimple_Calculate\\("SUM", new Array\\("lot.prix"\\)\\);)>>>>',
  ),
  look: '<</Type/XObject/Subtype/Form/BBox[0 0 9 9]>> stream ',
};

/** A document with this button: `press` clicks it. */
async function play(
  action: string,
  answers: readonly (FormAnswer | null)[] = [],
  mail: (app: AppWindow) => Promise<MailResult> = async () => 'sent',
) {
  const sent: string[] = [];
  const mails: unknown[] = [];
  const left = [...answers];
  const played = playDocuments([], {
    openExternal: async address => void sent.push(address),
    async mailDocument(name, _bytes, extras) {
      mails.push([name, extras]);
      return { result: await mail(played.app), name };
    },
    sendForm: async (address, type, body) => {
      sent.push([address, type, new TextDecoder().decode(body)].join(' '));
      return left.length ? (left.shift() ?? null) : { status: 200, statusText: 'OK' };
    },
  });
  const { app, open, state } = played;
  const scrollToPage = vi.fn();
  app.set(mainViewer, { handle: { scrollToPage } as unknown as ViewerHandle });
  const fields = ['nom', 'ville', 'secret', 'accord', 'prix', 'total', 'bouton'].map(name => `@${name}`).join(' ');
  await open(
    '/a.pdf',
    handmade('A B', {
      ...FORM,
      bouton: widget(`/FT/Btn/Ff 65536/T(bouton)${action}`),
      A: `/Annots[${fields}]`,
      catalog: `/AcroForm<</Fields[${fields}]>>/Dests<</fin[@B/Fit]>>`,
    }),
  );
  await readForms(app);
  const source = state().sources[0] as DocumentSource;
  const button = app.get(forms).read.get(source)?.widgets.get(0)?.at(-1)?.id ?? '';
  const press = () => runWidgetButton(app, source, button);
  return { ...played, scrollToPage, sent, mails, press, answers: () => app.get(formAnswers) };
}

test('a double click during a save sends the form once, after it', async () => {
  const { app, core, press, sent } = await play('/A<</S/SubmitForm/F(https://x.test/f)/Flags 4>>');
  const { saveCommit } = core;
  let pressed: Promise<unknown> | undefined;
  vi.spyOn(core, 'saveCommit').mockImplementation((token: string) => {
    pressed = Promise.all([press(), press()]);
    return saveCommit(token);
  });
  app.doc.update(pages => pages.toReversed());
  await save(app, 'save');
  expect(sent).toEqual([]);
  await pressed;
  expect(sent).toHaveLength(1);
});

test('a reset takes its fields with the sums that follow, read-only ones too, as one step', async () => {
  const { app, press, said, answers } = await play('/A<</S/ResetForm/Fields[(nom)]/Flags 1>>');
  await press();
  expect(said()).toBe('5 champ(s) réinitialisé(s).');
  expect(answers()).toMatchObject({ nom: 'Anne', ville: '', accord: false, 'lot.prix': '5', total: '5' });
  app.doc.undo();
  expect(answers()).toMatchObject({ ville: 'Lyon', accord: true, 'lot.prix': '2', total: '2' });
});

test('actions follow one another, also those of the older trigger; a group stands for its fields', async () => {
  const next = '/Next[<</S/JavaScript/JS(x)/Next<</S/GoTo/D(fin)>>>><</S/ResetForm/Fields[(nom)]>>]';
  const { app, press, scrollToPage, answers } = await play(`/AA<</U<</S/Hide/T(lot)${next}>>>>`);
  await press();
  expect(app.get(forms).shown).toEqual(new Map([['lot.prix', false]]));
  expect(scrollToPage.mock.calls).toEqual([[1]]);
  expect(answers().nom).toBe('Nom');
});

test('one click opens one page, whose address is told as it is understood', async () => {
  const next = '/Next<</S/URI/URI(https://b.fr)/Next<</S/ResetForm>>>>';
  const { press, sent, answers } = await play(`/A<</S/URI/URI(https://impots.fr\\n\\100a.fr/)${next}>>`);
  await Promise.all([press(), answer('navigateur ?\n\nhttps://a.fr/', 'Annuler')]);
  expect(answers().nom).toBe('Anne');
  await Promise.all([press(), answer('https://a.fr/', 'Ouvrir')]);
  expect([sent, answers().nom]).toEqual([['https://a.fr/'], 'Nom']);
});

test.each([
  ['/A<</S/JavaScript/JS(x)>>', 'Ce bouton n’a pas d’action que l’éditeur sait exécuter'],
  ['', 'Ce bouton n’a pas d’action que l’éditeur sait exécuter'],
  ['/A<</S/SubmitForm/F( )>>', 'pas d’adresse d’envoi'],
  ['/A<</S/SubmitForm/F(mailto:?subject=a)>>', 'pas d’adresse d’envoi'],
  ['/A<</S/SubmitForm/F(file:///a)>>', 'non prise en charge : file:///a'],
])('%s says why nothing happens', async (action, words) => {
  const { press, said, sent } = await play(action);
  await press();
  expect([said(), sent]).toEqual([expect.stringContaining(words), []]);
});

const SUBMIT = '/A<</S/SubmitForm/F(https://a.fr/f)/Flags 4/Next<</S/ResetForm>>>>';

test('a form leaves with its password and the own value of a box', async () => {
  const { app, press, said, sent } = await play(SUBMIT);
  app.doc.updateExtras(extras => ({ ...extras, formValues: { secret: 'é' } }));
  await press();
  const body = 'nom=Anne&ville=Lyon&secret=%C3%A9&accord=oui&lot.prix=2&total=2';
  expect(sent).toEqual([`https://a.fr/f application/x-www-form-urlencoded ${body}`]);
  expect(said()).toContain('Formulaire réinitialisé');
});

test.each([
  ['sent', 'Formulaire remis à votre messagerie (destinataire : a@b.fr, c d@b.fr).', 'Nom'],
  ['cancelled', 'Envoi annulé.', 'Anne'],
  ['unavailable', 'Messagerie introuvable', 'Anne'],
] as const)('a form goes to a mail address whole; the message is %s', async (result, words, left) => {
  const { app, press, said, answers, mails } = await play(
    '/A<</S/SubmitForm/F(mailto:a\\100b.fr,c%20d%40b.fr?subject=x)/Next<</S/ResetForm>>>>',
    [],
    async () => result,
  );
  await press();
  const to = ['a@b.fr', 'c d@b.fr'].map(address => ({ name: '', address }));
  expect(mails).toEqual([['a.pdf', { to }]]);
  expect(answers().nom).toBe(left);
  if (left === 'Anne') expect(said()).toContain(words);
  expect(app.get(documentState).dirty).toBe(left === 'Nom');
});

test('what was typed while the mail was written is not emptied', async () => {
  const { app, press, answers } = await play(
    '/A<</S/SubmitForm/F(mailto:a\\100b.fr)/Next<</S/ResetForm>>>>',
    [],
    async app => {
      app.doc.updateExtras(extras => ({ ...extras, formValues: { nom: 'Paul' } }));
      return 'sent';
    },
  );
  await press();
  expect([answers().nom, app.get(documentState).dirty]).toEqual(['Paul', true]);
});

test('what is marked for redaction is not sent, and one question tells that and what the answers still say', async () => {
  const { app, press, said, sent } = await play(SUBMIT);
  app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[20, 0, 29, 9]]));
  app.set(redactionTraces, { removed: ['M. Lyon'] });
  const question = '1 d’entre eux n’en feront pas partie : ils sont sous des zones à caviarder.';
  const refused = press();
  await vi.waitFor(() => expect(document.querySelector('[role=dialog]')?.textContent).toContain(question));
  await Promise.all([refused, answer('contient encore des mots caviardés', 'Annuler')]);
  expect([sent, said()]).toEqual([[], 'Envoi annulé.']);
  app.set(redactionTraces, { removed: [] });
  await Promise.all([press(), answer(question, 'Continuer')]);
  expect(sent).toEqual([expect.stringContaining('ville=Lyon')]);
  expect(sent[0]).not.toContain('Anne');
});

test('a form that was not taken is not emptied', async () => {
  const { press, said, answers } = await play(SUBMIT, [{ status: 500, statusText: 'Panne' }, null]);
  await press();
  expect([said(), answers().nom]).toEqual(['Envoi refusé par a.fr : 500 Panne', 'Anne']);
  await press();
  expect([said(), answers().nom]).toEqual(['Envoi annulé.', 'Anne']);
});

test('whether a form is accepted may stand on a page that its user has to open', async () => {
  const { press, said, answers } = await play(SUBMIT, [
    { status: 302, statusText: '', answerPage: 'https://a.fr/login' },
  ]);
  await press();
  expect([said(), answers().nom]).toEqual([expect.stringContaining('acceptées : https://a.fr/login'), 'Anne']);
});

test('another server gets the form only after another question', async () => {
  const { press, said, sent } = await play(SUBMIT, [{ status: 307, statusText: '', movedTo: 'http://b.fr/g' }, null]);
  await press();
  expect(sent.map(question => question.split(' ')[0])).toEqual(['https://a.fr/f', 'http://b.fr/g']);
  expect(said()).toBe('Envoi annulé.');
});

test('fields that must be filled in or put right are named, and the first is sought', async () => {
  const { app, state, press, said, sent } = await play(SUBMIT);
  app.doc.updateExtras(extras => ({ ...extras, formValues: { nom: '' } }));
  await press();
  expect([said(), app.get(formFilling).sought?.at]).toEqual(['Formulaire non envoyé. À remplir : nom.', 0]);

  const pageId = state().pages[0]?.id ?? '';
  const prix = app.get(formWidgets)(state().pages[0] as PageRef)?.[4] as FormWidget;
  app.set(formFilling, { refused: [{ pageId, at: 4, widget: prix, text: 'x', message: 'Un nombre.', stored: '2' }] });
  await press();
  expect([said(), app.get(formFilling).sought?.at]).toEqual([
    'Formulaire non envoyé. « lot.prix » reste à corriger : Un nombre.',
    4,
  ]);
  expect(sent).toEqual([]);
});

test('a form that its author has locked is not emptied', async () => {
  const { app, press, said, answers } = await play('/A<</S/ResetForm>>');
  const { sources } = app.get(documentState);
  const rights = { ...ALL_RIGHTS, fillingForms: false };
  app.set(documentState, { sources: sources.map(source => Object.assign(source, { rights })) });
  await press();
  expect([said(), answers().nom]).toEqual(['L’auteur de ce document interdit de remplir ses champs.', 'Anne']);
});
