/*
 * Exports the protection settings to a file, signed or not, and imports them from one. The
 * selected signer decides what save gives to exportSettings: nothing more, a Windows certificate
 * by its thumbprint, or the bytes and password of a certificate file. Both buttons run their work
 * through tell, which turns the result or the failure into the one message below them.
 */
import { useState } from 'react';
import type { PlatformFile } from '../../../bridge/documents';
import type { CertificateInfo } from '../../../core/signing/request';
import { t } from '../../i18n';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../window/hooks';
import { Button } from '../kit/controls/Button';
import { Field, Row, Select } from '../kit/controls/fields';
import { exportSettings, importSettings } from './settingsFiles';

const CERTIFICATES = { name: t('Certificats'), extensions: ['pfx', 'p12'] };

/** A thumbprint, or one of these. */
const [NOBODY, FILE] = ['', 'pfx'];

/** By hand: a file from one workstation, for the others. */
export function SettingsExchange() {
  const app = useAppWindow();
  const { platform } = app;
  const [signer, setSigner] = useState(NOBODY);
  /** Undefined until somebody is to sign: to read cards may take a while. */
  const [stored, setStored] = useState<readonly CertificateInfo[]>();
  // File and password stay when another signer is chosen, but save uses them only while the signer
  // is FILE.
  const [file, setFile] = useState<PlatformFile>();
  const [password, setPassword] = useState('');
  const [message, setMessage] = useState('');

  // The first choice other than NOBODY starts the reading of the Windows certificates; until then
  // the list offers only NOBODY and FILE. The empty list that is set before the wait marks the
  // reading as begun, so a further choice doesn't start a second one. If the reading fails, the
  // list stays empty and isn't read again while this component is mounted.
  async function choose(next: string) {
    setSigner(next);
    if (next === NOBODY || stored) return;
    setStored([]);
    setStored((await platform.signing.windowsCertificates().catch(() => null)) ?? []);
  }
  // When the picker gives no file, the one chosen before stays.
  const chooseFile = async () => {
    const [picked] = await platform.pickFiles(t('Certificat de signature'), [CERTIFICATES], false);
    if (picked) setFile(picked);
  };

  /** `failure` begins what is said when it goes wrong. */
  async function tell(work: () => Promise<string | undefined>, failure: (cleanError: string) => string) {
    // The former message goes first, or it would pass for the result of the work that has just
    // begun. Work that gives undefined leaves no message.
    setMessage('');
    setMessage((await work().catch(error => failure(describeLoadError(error)))) ?? '');
  }
  const save = () =>
    tell(
      async () => {
        if (signer === NOBODY) return exportSettings(app);
        if (signer !== FILE) {
          // From here the signer is a thumbprint. One that isn't in the list still goes to the
          // export, with an empty name.
          const name = stored?.find(({ thumbprint }) => thumbprint === signer)?.name ?? '';
          return exportSettings(app, { windowsCertificate: signer, name });
        }
        // A missing file or password is returned as text, not thrown, so it appears without
        // "Export impossible" before it.
        if (file && password) return exportSettings(app, { p12: file.bytes, password, name: file.name });
        return t('Choisissez le fichier du certificat (.pfx, .p12) et son mot de passe pour signer le fichier.');
      },
      cleanError => t('Export impossible : {cleanError}', { cleanError }),
    );
  const load = () =>
    tell(
      () => importSettings(app),
      cleanError => t('Import impossible : {cleanError}', { cleanError }),
    );

  return (
    <>
      <p className="hint">
        {t(
          'Paramètres de protection : annuaire, plans de protection et de signature, apparences, motifs, contact, identités approuvées, enveloppes, serveurs d’horodatage, filigranes enregistrés. Exportez-les depuis un poste, importez-les sur les autres. Les mots de passe et les clés privées ne sont jamais exportés.',
        )}
      </p>
      <Field label={t('Signer le fichier exporté')}>
        <Select
          value={signer}
          options={[
            { value: NOBODY, label: t('Non (fichier non signé)') },
            ...(stored ?? []).map(({ name, issuer, thumbprint = '' }) => ({
              value: thumbprint,
              label: `${name} — ${issuer}`,
            })),
            { value: FILE, label: t('Certificat sur fichier (.pfx, .p12)…') },
          ]}
          onChange={choose}
        />
      </Field>
      {signer === FILE && (
        <Row>
          <Button onClick={chooseFile}>{file?.name ?? t('Choisir le certificat…')}</Button>
          <input
            type="password"
            autoComplete="off"
            placeholder={t('Mot de passe du certificat')}
            aria-label={t('Mot de passe du certificat')}
            value={password}
            onChange={({ target }) => setPassword(target.value)}
          />
        </Row>
      )}
      <Row>
        <Button onClick={save}>{t('Exporter les paramètres…')}</Button>
        <Button onClick={load}>{t('Importer des paramètres…')}</Button>
      </Row>
      {message && (
        <p className="copyable" role="status">
          {message}
        </p>
      )}
    </>
  );
}
