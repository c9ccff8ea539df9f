/*
 * Lets the user compose an envelope or a portfolio, and hands the finished form to the caller to
 * save or mail. The whole form is one state: the sections get it and report partial changes, which
 * are merged and passed through `withoutTwin`, while the template section sets the form itself.
 * The shown title and the reason for refusing are worked out anew at each render. Sending first
 * waits for the check of the certificate file, if the signature needs one, and then passes on the
 * form with its signer.
 */
import './EnvelopeDialog.css';
import { useCallback, useState } from 'react';
import { type ChosenFile, withChosen } from '../../../../core/envelopes/chosenFiles';
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import type { SigningSource } from '../../../../core/signing/request';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { useFileDrop } from '../../attachments/useFileDrop';
import { useCertificateFile } from '../../kit/certificates/useCertificateFile';
import { classes } from '../../kit/classes';
import { Button } from '../../kit/controls/Button';
import { Field, Row } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import type { PieceSource } from './addPieces';
import {
  type EnvelopeForm,
  type FormChange,
  isClosed,
  type JoinedDocument,
  needsPassword,
  openingOf,
  type Plans,
  refusalOf,
  shownTitle,
  signsBySystem,
  withoutTwin,
} from './envelopeForm';
import { PiecesSection } from './PiecesSection';
import { ProtectionSection } from './ProtectionSection';
import { SignatureSection } from './SignatureSection';
import { TemplateSection } from './TemplateSection';

interface EnvelopeDialogProps {
  /**
   * Read at the first render only. A later value doesn't change a form that is already being
   * filled in.
   */
  start: EnvelopeForm;
  /**
   * With none, the section for templates is left out and the numbers of the others move up.
   */
  templates: readonly EnvelopeTemplate[];
  plans: Plans;
  /** The open one. */
  document: JoinedDocument | undefined;
  /** The dialog keeps all that was chosen, and is not to be seen. */
  hidden: boolean;
  work: DialogWork;
  /** Tells `take` what there is to add. */
  onAdd(from: PieceSource, take: (files: readonly ChosenFile[]) => void): void;
  /** `signer` is for the signature plan, if there is one. */
  onSend(how: 'save' | 'mail', form: EnvelopeForm, signer: SigningSource | undefined): void;
  onClose(): void;
}

export function EnvelopeDialog(props: EnvelopeDialogProps) {
  const { start, templates, plans, document, hidden, work, onAdd, onSend, onClose } = props;
  const [form, setForm] = useState(start);
  const { kind, sender, message, signaturePlan } = form;
  const isPortfolio = kind === 'portfolio';
  // A plan that the system signs is known by its thumbprint. Any other needs a certificate file
  // and its password.
  const signsByFile = !!signaturePlan && !signsBySystem(signaturePlan);
  // Called at every render, as React asks of hooks, even when there is no signature. The flag says
  // whether a file is needed.
  const key = useCertificateFile(useAppWindow().platform, signsByFile);
  const title = shownTitle(form, document);
  // Only whether there is a password counts here. `send` waits for `key.check()` before it uses
  // the file.
  const refusal = refusalOf(form, document, !!key.chosen?.password);

  // Fields that are not named stay as they are: `{ title: 'A' }` replaces the title alone. A
  // function gets the latest form, so two changes made before the next render both count.
  // `withoutTwin` sees each result, together with the open document.
  const change = useCallback(
    (changed: FormChange) =>
      setForm(form => withoutTwin({ ...form, ...(typeof changed === 'function' ? changed(form) : changed) }, document)),
    [document],
  );
  // The files may come long after the request. They join the list as it is by then, so pieces that
  // were added or removed meanwhile are respected.
  const add = (from: PieceSource) => onAdd(from, added => change(({ files }) => ({ files: withChosen(files, added) })));
  const dropping = useFileDrop(!work.running, add);

  // Both ways of sending go through here, and differ only in the `how` that the caller gets.
  async function send(how: 'save' | 'mail') {
    // When the check fails, nothing is sent and the dialog keeps its form.
    if (signsByFile && !(await key.check())) return;
    const { bytes: p12, password } = key.chosen ?? {};
    // Without a plan this gives an object with no thumbprint, which the next line drops: no signer
    // goes along then.
    const signer = signsByFile ? { p12, password } : { windowsCertificate: signaturePlan?.thumbprint };
    // The title goes as it is shown, which need not be the one that the form holds.
    onSend(how, { ...form, title }, signaturePlan && (signer as SigningSource));
  }

  // Only after all hooks, whose number and order must not change between renders. The component
  // stays mounted, so the form outlives the time it is hidden.
  if (hidden) return null;
  const hasTemplates = !isPortfolio && templates.length > 0;
  // Starts again at each render and rises as the sections below are written out, so their order in
  // the markup gives the numbers. With templates, the subject is 2 and the protection 5; without,
  // they are 1 and 4. A title must therefore be numbered once, and only if its section is shown.
  let count = 0;
  const numbered = (title: string) => `${++count}. ${title}`;
  // The dialog locks its own answer by `refusal`; this button stands beside it and has to look at
  // the same reason itself. The remark that the message never holds the password is made only
  // where a password opens the envelope.
  const mail = (
    <Button
      title={
        openingOf(form) === 'password'
          ? t(
              'Enregistrez l’enveloppe, ou envoyez-la par e-mail : le message est prêt, avec les consignes pour l’ouvrir (le mot de passe n’y figure jamais).',
            )
          : t(
              'Enregistrez l’enveloppe, ou envoyez-la par e-mail : le message est prêt, avec les consignes pour l’ouvrir.',
            )
      }
      disabled={!!refusal || work.running}
      onClick={() => send('mail')}
    >
      {t('Envoyer par e-mail')}
    </Button>
  );
  // The listeners are around the whole dialog, so files may be dropped anywhere on it, though only
  // the columns show that they are welcome.
  return (
    <div {...dropping.listeners}>
      <Dialog
        title={isPortfolio ? t('Porte-documents PDF') : t('Enveloppe sécurisée')}
        size="large"
        onClose={onClose}
        answer={{
          label: isPortfolio ? t('Enregistrer le porte-documents…') : t('Enregistrer l’enveloppe…'),
          give: () => send('save'),
          refusal,
          byButton: true,
        }}
        work={work}
        aside={mail}
        stays
      >
        <p className="hint">{introduction(form)}</p>
        <WorkFields
          work={work}
          className={classes('envelope-columns', isPortfolio && 'of-portfolio', dropping.isOver && 'drop-here')}
        >
          <div>
            {hasTemplates && (
              <TemplateSection title={numbered(t('Enveloppe'))} {...{ form, templates, plans }} onChange={setForm} />
            )}
            <Section icon="text" title={numbered(t('Objet et message'))}>
              <Row>
                <Field label={t('Objet')}>
                  <input
                    type="text"
                    autoFocus
                    spellCheck
                    placeholder={t('ex. Pièces du dossier de permis de construire')}
                    value={title}
                    onChange={({ target }) => change({ title: target.value })}
                  />
                </Field>
                <Field label={t('Expéditeur')}>
                  <input type="text" value={sender} onChange={({ target }) => change({ sender: target.value })} />
                </Field>
              </Row>
              {isClosed(form) && (
                <p className="hint">
                  {t('Tout le monde peut lire l’objet : c’est aussi celui de l’e-mail, et le nom du fichier.')}
                </p>
              )}
              <Field label={t('Message (page de couverture)')}>
                <textarea
                  spellCheck
                  rows={3}
                  value={message}
                  onChange={({ target }) => change({ message: target.value })}
                />
              </Field>
            </Section>
          </div>
          <PiecesSection title={numbered(t('Pièces'))} {...{ form, document }} onChange={change} onAdd={add} />
          <SignatureSection
            title={numbered(t('Signature (facultative)'))}
            form={form}
            plans={plans.signature}
            file={key}
            onChange={change}
          />
          <ProtectionSection
            title={numbered(isPortfolio ? t('Protection (facultative)') : t('Protection'))}
            form={form}
            plans={plans.protection}
            onChange={change}
          />
        </WorkFields>
      </Dialog>
    </div>
  );
}

function introduction(form: EnvelopeForm) {
  if (form.kind === 'portfolio')
    return t(
      'Un PDF qui réunit vos fichiers, PDF ou non (Word, Excel, images…). Les lecteurs PDF qui connaissent les porte-documents en montrent la liste ; les autres, la couverture et les pièces jointes.',
    );
  // A password that has been entered counts even where the form doesn't require one, so the text
  // tells of it as soon as it is there.
  return needsPassword(form) || form.password
    ? t(
        'Un PDF protégé par mot de passe qui porte vos fichiers, PDF ou non (Word, Excel, images…), en pièces jointes. Communiquez le mot de passe par un autre moyen (téléphone, SMS).',
      )
    : t('Un PDF qui porte vos fichiers, PDF ou non (Word, Excel, images…), en pièces jointes.');
}
