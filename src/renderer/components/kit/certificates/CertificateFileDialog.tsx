import { useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { createDesktopPlatform } from '../../../platform/platform';
import { Button } from '../controls/Button';
import { Field, Row, Trouble } from '../controls/fields';
import { Dialog } from '../dialogs/Dialog';
import { IdentitySelect } from './IdentitySelect';
import { useCertificateFile } from './useCertificateFile';

interface CertificateFileDialogProps {
  title: string;
  message: string;
  /** Of the button that hands the certificate in, and while this takes its time. */
  label: string;
  busyLabel: string;
  /** Fails with a sentence. It may still end after `onCancel`. */
  onSubmit(p12: Uint8Array, password: string): Promise<void>;
  onCancel(): void;
}

/** Asks for the user's own certificate, which is most often the one that he used last. */
export function CertificateFileDialog(props: CertificateFileDialogProps) {
  const { title, message, label, busyLabel, onSubmit, onCancel } = props;
  // Prompts have no window to ask for theirs.
  const [platform] = useState(createDesktopPlatform);
  const choice = useCertificateFile(platform);
  const file = choice.chosen;
  const [busy, setBusy] = useState(false);
  const [failure, setFailure] = useState<{ file: typeof file; sentence: string }>();

  async function submit() {
    if (!file) return;
    setFailure(undefined);
    setBusy(true);
    try {
      await onSubmit(file.bytes, file.password);
      // From now on it is offered at once.
      void choice.check();
    } catch (error) {
      setFailure({ file, sentence: describeLoadError(error) });
    }
    setBusy(false);
  }

  return (
    <Dialog
      title={title}
      size="small"
      stays
      onClose={onCancel}
      answer={{
        label: busy ? busyLabel : label,
        give: submit,
        refusal: !file && t('Choisissez votre certificat (.pfx ou .p12).'),
        disabled: busy,
      }}
    >
      <p className="copyable">{message}</p>
      {(file || choice.identities.length > 0) && (
        <Field label={t('Votre certificat')}>
          <IdentitySelect choice={choice} />
        </Field>
      )}
      <Row>
        <Button autoFocus={!file} onClick={choice.pickFile}>
          {t('Choisir le fichier…')}
        </Button>
      </Row>
      {file ? (
        <Field
          label={t('Mot de passe du certificat')}
          error={failure?.file === file ? failure.sentence : choice.trouble}
        >
          <input
            key={file.location ?? file.name}
            autoFocus
            type="password"
            autoComplete="off"
            value={file.password}
            onChange={event => choice.setPassword(event.target.value)}
          />
        </Field>
      ) : (
        <Trouble>{choice.trouble}</Trouble>
      )}
    </Dialog>
  );
}
