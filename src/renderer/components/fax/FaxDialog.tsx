import './FaxDialog.css';
import { useState } from 'react';
import { type FaxRecipient, faxAddress } from '../../../core/fax/faxAddress';
import { withoutPdf } from '../../../shared/fileName';
import { t } from '../../i18n';
import {
  type FaxAttachment,
  type FaxSettings,
  loadPrefs,
  NOBODY,
  savePrefs,
  withRecipient,
  withRecipients,
} from '../../state/fax';
import { Checkbox, Field, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';
import { type DialogWork, WorkFields } from '../kit/dialogs/useDialogWork';
import { AddressFormat } from './AddressFormat';
import { Recipients } from './Recipients';

export interface FaxChoice {
  recipients: readonly (FaxRecipient & { address: string })[];
  /** In place of a PDF. */
  tiff: boolean;
  compression: 'g3' | 'g4';
  cover: { from: string; fromNumber: string; subject: string; message: string } | null;
  subject: string;
}

interface FaxDialogProps {
  documentName: string;
  author: string;
  /** What the author of the document allows. */
  mayPrint: boolean;
  mayChange: boolean;
  work: DialogWork;
  onSend(choice: FaxChoice): void;
  onClose(): void;
}

/** Prepares a message to a service that faxes what it gets by e-mail. Its settings are kept once it is answered. */
export function FaxDialog({ documentName, author, mayPrint, mayChange, work, onSend, onClose }: FaxDialogProps) {
  const [stored] = useState(() => loadPrefs(author));
  const [changes, setChanges] = useState<Partial<FaxSettings>>({});
  const [added, setAdded] = useState<readonly FaxRecipient[]>([]);
  const [typed, setTyped] = useState(NOBODY);
  const [remembers, setRemembers] = useState(true);
  const [subject, setSubject] = useState(withoutPdf(documentName));
  const [message, setMessage] = useState('');
  const settings = { ...stored, ...changes };
  const { template, saved, from, fromNumber, attachment, cover } = settings;
  const change = (changed: Partial<FaxSettings>) => setChanges({ ...changes, ...changed });

  // Whoever types the last one and goes on means him too.
  const recipients = withRecipient(added, typed);
  const addressed = recipients.flatMap(recipient => {
    const address = faxAddress(template, recipient);
    return address ? [{ ...recipient, address }] : [];
  });
  function send() {
    // Another tab may have kept some meanwhile.
    const kept = { ...loadPrefs(author), ...changes };
    savePrefs(remembers ? { ...kept, saved: withRecipients(kept.saved, recipients) } : kept);
    onSend({
      recipients: addressed,
      tiff: attachment !== 'pdf',
      compression: attachment === 'g3' ? 'g3' : 'g4',
      cover: cover ? { from, fromNumber, subject, message } : null,
      subject,
    });
  }

  function refusal() {
    if (attachment !== 'pdf' && !mayPrint) return t('L’auteur interdit l’impression : joignez un PDF.');
    if (attachment === 'pdf' && cover && !mayChange)
      return t('L’auteur interdit les modifications : retirez la page de garde.');
    return recipients.length === 0 && t('Ajoutez un destinataire.');
  }

  return (
    <Dialog
      title={t('Envoyer par fax (e-mail)')}
      size="medium"
      className="dialog-columns"
      onClose={onClose}
      work={work}
      answer={{
        label: t('Préparer le message'),
        give: send,
        refusal: refusal(),
        // The list says so.
        disabled: addressed.length < recipients.length,
      }}
    >
      <p className="hint">
        {t(
          'Votre service de fax reçoit un e-mail par destinataire et faxe la pièce jointe. Le message s’ouvre dans votre messagerie, destinataires remplis : vérifiez-le et envoyez-le vous-même.',
        )}
      </p>
      <WorkFields work={work} className="fax-column">
        <AddressFormat
          settings={settings}
          isNeeded={changes.template !== undefined || recipients.length > 0}
          onChange={change}
        />
        <Recipients
          recipients={added}
          onChange={setAdded}
          typed={typed}
          onType={setTyped}
          template={template}
          saved={saved}
          remembers={remembers}
          onRemember={setRemembers}
        />
      </WorkFields>
      <WorkFields work={work} className="fax-column">
        <Section icon="mail" title={t('Envoi')}>
          <Field label={t('Pièce jointe')}>
            <Select<FaxAttachment>
              value={attachment}
              options={[
                { value: 'pdf', label: t('PDF') },
                { value: 'g4', label: t('TIFF noir et blanc, 200 ppp (format des fax)') },
                { value: 'g3', label: t('TIFF noir et blanc G3, 200 ppp (anciens télécopieurs)') },
              ]}
              onChange={attachment => change({ attachment })}
            />
          </Field>
          <Field label={t('Objet')}>
            <input spellCheck value={subject} onChange={event => setSubject(event.target.value)} />
          </Field>
          <Checkbox label={t('Page de garde')} checked={cover} onChange={cover => change({ cover })} />
          {cover && (
            <>
              <Field label={t('De')}>
                <input value={from} onChange={event => change({ from: event.target.value })} />
              </Field>
              <Field label={t('Votre numéro de fax')}>
                <input value={fromNumber} onChange={event => change({ fromNumber: event.target.value })} />
              </Field>
              <Field label={t('Message')}>
                <textarea spellCheck rows={4} value={message} onChange={event => setMessage(event.target.value)} />
              </Field>
            </>
          )}
        </Section>
      </WorkFields>
    </Dialog>
  );
}
