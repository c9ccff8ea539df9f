import { useRef, useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import { t } from '../../../i18n';
import { useAppWindow } from '../../../window/hooks';
import { KEY_FILES } from '../../kit/certificates/keyFiles';
import { Button } from '../../kit/controls/Button';
import { Row, Select } from '../../kit/controls/fields';
import { useSystemCertificates } from '../certificates/useSystemCertificates';
import { exportCertificate, mailCertificate } from './handOn';
import type { Tell } from './IdentitiesDialog';

const FILE = 'pfx';

/** One's own certificate without its key, for those who are to know one's signatures. */
export function OwnCertificate({ tell }: { tell: Tell }) {
  const app = useAppWindow();
  const { platform } = app;
  // Where they can't be read, a file can still be chosen.
  const stored = useSystemCertificates().list ?? [];
  /** A thumbprint, or "pfx". */
  const [chosen, setChosen] = useState<string>();
  const source = chosen ?? stored[0]?.thumbprint ?? FILE;
  const [file, setFile] = useState<PlatformFile>();
  const [password, setPassword] = useState('');

  const chooseFile = () =>
    tell(async () => {
      const [picked] = await platform.pickFiles(t('Fichier de certificat'), [KEY_FILES], false);
      if (!picked) return undefined;
      setFile(picked);
      setChosen(FILE);
      return undefined;
    });

  const isUsed = useRef(false);
  /** `use` gives what is to be said afterwards. */
  async function withCertificate(use: (certificate: { der: Uint8Array; name: string }) => Promise<string | undefined>) {
    // An Enter meant for the dialog to come presses the button once more while the file is being read.
    if (isUsed.current) return;
    isUsed.current = true;
    await tell(async () => {
      if (source === FILE && !file) return t('Choisissez votre fichier .pfx ou .p12.');
      const own = file && source === FILE ? { p12: file.bytes, password } : { windowsCertificate: source };
      const { der, name } = await platform.signing.publicCertificate(own);
      return use({ der, name: name || t('Mon certificat') });
    });
    isUsed.current = false;
  }

  return (
    <>
      <p className="hint">
        {t('Votre certificat public (sans clé privée) permet à vos correspondants de reconnaître vos signatures.')}
      </p>
      <Row>
        <Select
          aria-label={t('Certificat')}
          value={source}
          options={[
            ...stored.map(({ name, issuer, thumbprint = '' }) => ({ value: thumbprint, label: `${name} — ${issuer}` })),
            { value: FILE, label: t('Fichier .pfx ou .p12…') },
          ]}
          onChange={setChosen}
        />
        {source === FILE && (
          <>
            <Button onClick={chooseFile}>{file?.name ?? t('Choisir le fichier…')}</Button>
            <input
              type="password"
              autoComplete="off"
              placeholder={t('Mot de passe du fichier')}
              aria-label={t('Mot de passe du fichier')}
              value={password}
              onChange={({ target }) => setPassword(target.value)}
            />
          </>
        )}
      </Row>
      <Row>
        <Button
          onClick={() =>
            withCertificate(async certificate => {
              const saved = await exportCertificate(app, certificate, t('Mon certificat'));
              return (
                saved &&
                t(
                  'Certificat public enregistré : {saved}. Envoyez-le à vos correspondants : ils l’ajouteront à leurs identités approuvées.',
                  { saved },
                )
              );
            })
          }
        >
          {t('Exporter en .cer…')}
        </Button>
        <Button
          onClick={() =>
            withCertificate(certificate =>
              mailCertificate(platform, certificate, {
                ofContact: false,
                sent: t(
                  'Certificat remis à votre messagerie. Indiquez au destinataire de l’ajouter dans Protection › Identités approuvées (ou dans les identités approuvées de son logiciel PDF).',
                ),
              }),
            )
          }
        >
          {t('Envoyer par e-mail…')}
        </Button>
      </Row>
    </>
  );
}
