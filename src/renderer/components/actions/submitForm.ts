/*
 * Sends the answers of a form where its button says, by mail or over HTTP. A mail address hands
 * the work to mailForm; otherwise the steps run in order: the address is checked, then the fields,
 * then the user is asked about what leaves, and the body is built and sent. A refusal at one of
 * these steps shows a message and answers false, which keeps the button's later actions, such as a
 * reset, from running.
 */
import type { FormAnswer } from '../../../bridge/forms';
import { type FormAction, submittedValues, takesField, urlEncoded } from '../../../core/forms/actions/formAction';
import type { FormValues } from '../../../core/forms/formValue';
import { namesShown } from '../../../core/forms/formWidget';
import { decoded } from '../../../shared/decoded';
import { t } from '../../i18n';
import { allCommentsRead } from '../../state/comments/allCommentsRead';
import { baseName, documentState, documentTitle, pageCounts } from '../../state/document/document';
import { goToField, refusedAnswers } from '../../state/forms/formFilling';
import { documentForm } from '../../state/forms/forms';
import { redactedFields, withoutFields } from '../../state/forms/redactedFields';
import { setNotice, setStatus } from '../../state/frame/status';
import { withZoneNotes } from '../../state/redaction/withZoneNotes';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { aboutZones } from '../files/saving/saveCopy';
import { agreesToHiddenLayers } from '../files/sending/agreesToHiddenLayers';
import { agreesToTraces } from '../files/sending/agreesToTraces';
import { answersToSend, missingAnswers } from './answersToSend';

type Submission = Extract<FormAction, { kind: 'submit' }>;

const CONTENT_TYPES = {
  html: 'application/x-www-form-urlencoded',
  pdf: 'application/pdf',
  xfdf: 'application/vnd.adobe.xfdf',
  fdf: 'application/vnd.fdf',
};

/** Sends the answers to the button's address, once the user has agreed to it. Answers whether they were taken. */
export async function submitForm(app: AppWindow, action: Submission): Promise<boolean> {
  // An address for mail without recipients gives an empty list and goes on to submit, whose first
  // check refuses it.
  const recipients = recipientsOf(action.url);
  if (recipients.length) {
    const { mailForm } = await import('./mailForm');
    // The check of the fields is passed as a function, so that mailForm runs it inside its own
    // task, just before it builds the file.
    return mailForm(app, recipients, () => isComplete(app, action));
  }
  // Stays false unless submit runs to its end and the server has taken the answers.
  let isTaken = false;
  await app.run(t('envoi du formulaire'), async app => {
    isTaken = await submit(app, action);
  });
  return isTaken;
}

/** Of an address for mail. */
function recipientsOf(url: string) {
  // The capture stops at "?", so a subject or other parameters are left out. With no match the
  // list is empty.
  const [, list = ''] = /^mailto:([^?]*)/i.exec(url.trim()) ?? [];
  // Split before decoding, so that an encoded comma stays inside its address. A blank piece
  // becomes [], which flatMap drops: "a,,b" gives two recipients.
  return list.split(',').flatMap(address => decoded(address).trim() || []);
}

async function submit(app: ActionWindow, action: Submission) {
  const url = action.url.trim();
  const refuse = (reason: string) => {
    setStatus(app, reason);
    return false;
  };
  if (/^(mailto:.*)?$/i.test(url)) return refuse(t('Ce bouton n’a pas d’adresse d’envoi.'));
  if (!/^https?:\/\//i.test(url) || !URL.canParse(url))
    return refuse(t('Adresse d’envoi non prise en charge : {url}', { url }));

  if (!isComplete(app, action)) return false;

  // Marks of other programs are found with the comments.
  await allCommentsRead(app);
  // Both sets are kept: the difference between them tells the user how many fields are held back.
  const wanted = submittedValues(answersToSend(app), action.fields, action.includeEmpty, action.except);
  const values = withoutFields(wanted, app.get(redactedFields));
  // A PDF carries the whole document rather than these values, so bodyOf asks its own questions
  // for it.
  if (action.format !== 'pdf' && !(await agreesToData(app, wanted, values))) return refuse(t('Envoi annulé.'));
  const body = await bodyOf(app, action.format, values);
  if (!body) return refuse(t('Envoi annulé.'));
  // The same body goes again to each address that the server moves it to, until an answer names no
  // other one. The host told to the user is that of the last address.
  for (let address = url; ; ) {
    const answer = await app.platform.sendForm(address, CONTENT_TYPES[action.format], body);
    if (!answer) return refuse(t('Envoi annulé.'));
    if (!answer.movedTo) return tell(app, new URL(address).host, answer);
    address = answer.movedTo;
  }
}

/** Asks once about redacted words in the answers, and about what is marked for redaction: that never leaves. */
async function agreesToData(app: ActionWindow, wanted: FormValues, values: FormValues) {
  // With five wanted fields of which two lie under zones, length is 5 and count is 2. When count
  // is 0, no sentence about zones is passed on.
  const length = Object.keys(wanted).length;
  const count = length - Object.keys(values).length;
  const ofZones = [
    t('L’envoi porte sur {length} {length|champ|champs}.', { length }),
    t('{count} d’entre eux n’en feront pas partie : ils sont sous des zones à caviarder.', { count }),
  ].join(' ');
  // Names and values one per line: a field "colour" with the values "red" and "blue" gives three
  // lines, as flat(2) also opens lists of values.
  const bytes = new TextEncoder().encode(Object.entries(values).flat(2).join('\n'));
  return agreesToTraces(app, { name: app.get(documentTitle), bytes, removedTexts: [] }, count ? ofZones : '');
}

/** Otherwise the first field in the way has the focus. */
function isComplete(app: AppWindow, action: Submission) {
  // A refused answer comes before a missing one, and counts only if its field is among those that
  // the button sends. The focus goes to the first field in the way, while the notice names all the
  // missing ones.
  const refused = app.get(refusedAnswers).find(({ widget }) => takesField(widget.name, action.fields, action.except));
  const missing = missingAnswers(app, action);
  const first = refused ?? missing[0];
  if (!first) return true;
  goToField(app, first);
  setNotice(
    app,
    refused
      ? t('Formulaire non envoyé. « {name} » reste à corriger : {message}', {
          name: namesShown([refused.widget]),
          message: refused.message,
        })
      : t('Formulaire non envoyé. À remplir : {names}.', { names: namesShown(missing.map(({ widget }) => widget)) }),
  );
  return false;
}

/** Null when the user doesn't want it to leave. */
async function bodyOf(app: ActionWindow, format: Submission['format'], values: FormValues) {
  if (format === 'pdf') {
    if (!(await agreesToHiddenLayers(app, app.get(documentState).pages))) return null;
    const title = app.get(baseName);
    const { redactedPages } = app.get(pageCounts);
    const { bytes, removedTexts } = await app.doc.build(undefined, { title });
    const file = { name: `${title}.pdf`, bytes, removedTexts, isWhole: true };
    // The bytes that the user agreed to are the ones sent; nothing is built again after the
    // question.
    return (await agreesToTraces(app, file, redactedPages ? withZoneNotes(app, aboutZones(redactedPages)) : ''))
      ? bytes
      : null;
  }
  if (format === 'html') return new TextEncoder().encode(urlEncoded(values));
  const { exportFormData } = await import('../../../core/forms/data/exportFormData');
  return exportFormData(values, format, app.get(documentTitle), app.get(documentForm).kinds);
}

function tell(app: AppWindow, host: string, { status, statusText, answerPage }: FormAnswer) {
  // Any status from 200 to 299 counts as taken. For another status with an answer page, the user
  // is sent there to check, but the result is still false.
  const isTaken = status >= 200 && status < 300;
  if (isTaken) setStatus(app, t('Formulaire envoyé à {host} (réponse {status}).', { host, status }));
  else if (answerPage)
    setNotice(
      app,
      t('Données envoyées à {host}. Ouvrez sa page de réponse pour vérifier qu’elles sont acceptées : {url}', {
        host,
        url: answerPage,
      }),
    );
  else setNotice(app, t('Envoi refusé par {host} : {status} {statusText}', { host, status, statusText }));
  return isTaken;
}
