/*
 * Keeps the envelope dialog going from its opening to its end. It makes one starting form out of
 * the request, the open document, the templates and the saved settings, then hands the dialog
 * three jobs: add, send and close. Reading, saving and preparing go through one shared work
 * object, whose boolean answer decides what happens next. A save or a mailing that succeeds closes
 * the dialog; after anything else it stays with what was typed.
 */
import { useState } from 'react';
import type { ChosenFile } from '../../../../core/envelopes/chosenFiles';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import type { SigningSource } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { authorState } from '../../../state/comments/author';
import { profileSettings } from '../../../state/creationProfiles/nextProfile';
import { baseName, documentState } from '../../../state/document/document';
import { isEncrypted } from '../../../state/document/protection';
import { type EnvelopeStart, envelopeDialog } from '../../../state/envelopes/envelopeDialog';
import { useEnvelopeTemplates } from '../../../state/envelopes/envelopeTemplates';
import { useProtectionPlans } from '../../../state/protection/protectionPlans';
import { usePlans } from '../../../state/signing/signaturePlans';
import type { AppWindow } from '../../../window/appWindow';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { derive } from '../../../window/slices';
import { useDialogWork } from '../../kit/dialogs/useDialogWork';
import { type PieceSource, piecesFrom } from './addPieces';
import { EnvelopeDialog } from './EnvelopeDialog';
import { type EnvelopeForm, type JoinedDocument, type Plans, withTemplate } from './envelopeForm';
import type { MadeEnvelope } from './makeEnvelope';
import { mailEnvelope, prepareEnvelope, saveEnvelope } from './sendEnvelope';

/** The open one; nothing while there is none. */
const joinedDocument = derive(
  ({ get }) => [get(documentState), get(baseName), get(isEncrypted)],
  ({ pages, file }, name, isLocked): JoinedDocument | undefined =>
    pages.length ? { name: `${name}.pdf`, location: file?.location, isLocked } : undefined,
);

export default function EnvelopeHost({ start }: { start: EnvelopeStart }) {
  const app = useAppWindow();
  const { templates } = useEnvelopeTemplates();
  const plans = { protection: useProtectionPlans(), signature: usePlans() };
  const document = useSlice(joinedDocument);
  // The initializer runs on the first render alone. Templates, plans or the open document may
  // change later without rebuilding the form, so nothing that was typed is overwritten.
  const [form] = useState(() => startingForm(app, start, document, templates, plans));
  const [isWriting, setWriting] = useState(false);
  // Reading files is work too, and ends nothing.
  const work = useDialogWork(start.portfolio ? t('porte-documents') : t('enveloppe'), () => {});

  function close() {
    // Another one may have been asked for meanwhile.
    if (app.get(envelopeDialog).open === start) app.set(envelopeDialog, { open: null });
  }

  // An empty list and undefined differ here. A folder choice that was cancelled gives [], which is
  // truthy: the work counts as done and `take` gets no files. Undefined means that reading was
  // given up, and `take` is not called.
  async function add(from: PieceSource, take: (files: readonly ChosenFile[]) => void) {
    let added: readonly ChosenFile[] = [];
    const isDone = await work.start(async app => {
      const files = await piecesFrom(app, from);
      if (files) added = files;
      return !!files;
    });
    // Whoever sees them can add more: until its work is over, the dialog refuses what is dropped.
    if (isDone) take(added);
  }

  async function send(how: 'save' | 'mail', form: EnvelopeForm, signer: SigningSource | undefined) {
    const sending = { form, signer, documentName: document?.name ?? '' };
    if (how === 'save') {
      if (await work.start(app => saveEnvelope(app, sending))) close();
      return;
    }
    // The work reports a boolean, so the envelope itself leaves the callback through this
    // variable. It is still null when preparing was refused or failed, and then the dialog stays
    // visible.
    let made: MadeEnvelope | null = null;
    await work.start(async app => {
      made = await prepareEnvelope(app, sending);
      return !!made;
    });
    if (!made) return;
    // He writes as long as he likes, and may look at his document meanwhile.
    setWriting(true);
    // The same `sending` serves for preparing and for mailing, so edits cannot slip in between. A
    // mailing that answers false only unhides the dialog, which stayed mounted.
    if (await mailEnvelope(app, sending, made)) close();
    else setWriting(false);
  }

  return (
    <EnvelopeDialog
      start={form}
      {...{ templates, plans, document, work }}
      hidden={isWriting}
      onAdd={add}
      onSend={send}
      onClose={close}
    />
  );
}

function startingForm(
  app: AppWindow,
  { portfolio = false, templateId }: EnvelopeStart,
  document: JoinedDocument | undefined,
  templates: readonly EnvelopeTemplate[],
  plans: Plans,
): EnvelopeForm {
  // The document is joined by default when it has pages at this moment. Empty `fields`, `values`
  // and `ownPasswords` are filled by key as the user types.
  const form: EnvelopeForm = {
    kind: portfolio ? 'portfolio' : 'envelope',
    fields: {},
    sender: app.get(authorState).author,
    message: '',
    joinsDocument: !!document,
    files: [],
    ownPasswords: {},
    password: '',
    confirmation: '',
    rightsPassword: '',
    scope: 'all',
    cover: 'generated',
    converts: false,
    profileId: profileSettings.load().defaultId,
    tree: false,
    values: {},
  };
  // A portfolio begins without a template. An envelope takes the one asked for, or the first in
  // the list when the id is absent or unknown; with an empty list, withTemplate receives
  // undefined.
  return portfolio ? form : withTemplate(form, templates.find(({ id }) => id === templateId) ?? templates[0], plans);
}
