/*
 * Lets the user pick a certificate file, type its password and submit both to open an encrypted
 * document. The chosen file and its password live in the state of useCertificateFile; this
 * component adds only whether an attempt is running and how the last one failed. A rejected
 * onSubmit keeps the dialog usable and shows its sentence at the password field, while closing
 * after success is left to the caller.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { createDesktopPlatform } from '../../../platform/platform';
import { Button } from '../../kit/Button';
import { IdentitySelect } from '../../kit/certificates/IdentitySelect';
import { useCertificateFile } from '../../kit/certificates/useCertificateFile';
import { Dialog } from '../../kit/Dialog';
import { Field, Row, Trouble } from '../../kit/fields';

interface CertificateOpenDialogProps {
  fileName: string;
  /** Fails with a sentence. It may still end after `onCancel`. */
  onSubmit(p12: Uint8Array, password: string): Promise<void>;
  onCancel(): void;
}

/** Asks for the user's certificate, which is most often the one that he used last. */
export function CertificateOpenDialog({ fileName: name, onSubmit, onCancel }: CertificateOpenDialogProps) {
  // Prompts have no window to ask for theirs.
  const [platform] = useState(createDesktopPlatform);
  const choice = useCertificateFile(platform);
  const file = choice.chosen;
  const [opening, setOpening] = useState(false);
  // Kept with the file it belongs to: the sentence shows only while that same object is still the
  // chosen one, so it does not stick to another certificate.
  const [failure, setFailure] = useState<{ file: typeof file; sentence: string }>();

  async function open() {
    // Without a chosen file the dialog gives a refusal instead; this also narrows the type for the
    // lines below.
    if (!file) return;
    setFailure(undefined);
    setOpening(true);
    try {
      // Bytes and password are those of the moment of submitting, since file is the constant of
      // this render.
      await onSubmit(file.bytes, file.password);
      // From now on it is offered at once.
      void choice.check();
    } catch (error) {
      setFailure({ file, sentence: describeLoadError(error) });
    }
    // Reached after success and failure alike, because the catch above does not throw again.
    // Without it the answer would stay disabled after a wrong password.
    setOpening(false);
  }

  return (
    <Dialog
      title={t('Document chiffré par certificat')}
      size="small"
      onClose={onCancel}
      answer={{
        label: opening ? t('Ouverture…') : t('Ouvrir'),
        give: open,
        refusal: !file && t('Choisissez votre certificat (.pfx ou .p12).'),
        disabled: opening,
      }}
    >
      <p className="copyable">
        {t('« {name} » ne s’ouvre qu’avec le certificat d’un de ses destinataires.', { name })}
      </p>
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
      {file && (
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
      )}
      {!file && <Trouble>{choice.trouble}</Trouble>}
    </Dialog>
  );
}
