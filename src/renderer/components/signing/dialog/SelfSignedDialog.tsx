import { useState } from 'react';
import type { PlatformFile } from '../../../../bridge/documents';
import { fileName } from '../../../../shared/fileName';
import { t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { saveMade } from '../../files/saving/writeMade';
import { Checkbox, Field, Row, Select, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';

const SHORTEST_PASSWORD = 6;

const YEARS = [1, 3, 5, 10].map(value => ({ value, label: value > 1 ? t('{n} ans', { n: value }) : t('1 an') }));

interface SelfSignedDialogProps {
  /** The system keeps certificates, and takes this one too. */
  hasStore: boolean;
  onCreated(file: PlatformFile, password: string): void;
  onCancel(): void;
}

/** For who has no certificate: one that only he vouches for. */
export function SelfSignedDialog({ hasStore, onCreated, onCancel }: SelfSignedDialogProps) {
  const app = useAppWindow();
  const { signing } = app.platform;
  const [owner, setOwner] = useState({ name: '', organization: '', email: '', country: 'FR', years: 5 });
  const [password, setPassword] = useState('');
  const [repeated, setRepeated] = useState('');
  const [forStore, setForStore] = useState(false);
  const [error, setError] = useState('');
  const [busy, setBusy] = useState(false);

  const name = owner.name.trim();
  const wrong = !name
    ? t('Indiquez le nom du signataire.')
    : password.length < SHORTEST_PASSWORD
      ? t('Mot de passe : 6 caractères au moins.')
      : repeated !== password && t('Les deux mots de passe ne sont pas identiques.');

  async function save() {
    const bytes = await signing.createSelfSigned({ ...owner, name, password });
    const suggested = `${name.replace(/[\\/:*?"<>|]+/g, '-')}.pfx`;
    const location = await saveMade(app, bytes, suggested, { name: t('Certificat (.pfx)'), extensions: ['pfx'] });
    if (location === null) return;
    if (forStore) await signing.importPfxToWindows(bytes, password);
    onCreated({ name: fileName(location), location, bytes }, password);
  }

  async function create() {
    setBusy(true);
    setError('');
    await save().catch(error => setError(describeLoadError(error)));
    setBusy(false);
  }

  /** Who left it now would be asked for a place for the file all the same. */
  const cancel = () => busy || onCancel();

  const text = (key: 'name' | 'organization' | 'email', label: string, placeholder?: string) => (
    <Field label={label}>
      <input
        type="text"
        // biome-ignore lint/a11y/noAutofocus: the first thing to fill in
        autoFocus={key === 'name'}
        placeholder={placeholder}
        value={owner[key]}
        onChange={({ target }) => setOwner({ ...owner, [key]: target.value })}
      />
    </Field>
  );
  const secret = (label: string, value: string, change: (text: string) => void) => (
    <Field label={label}>
      <input
        type="password"
        autoComplete="new-password"
        value={value}
        onChange={({ target }) => change(target.value)}
      />
    </Field>
  );
  return (
    <Dialog
      title={t('Nouveau certificat auto-signé')}
      onClose={cancel}
      answer={{
        label: busy ? t('Création…') : t('Créer et enregistrer le certificat…'),
        give: create,
        refusal: wrong,
        disabled: busy,
      }}
    >
      <p className="hint">
        {t(
          'Le certificat est créé sur ce poste et enregistré dans un fichier .pfx protégé par un mot de passe : gardez-le avec soin, il permet de signer en votre nom. Une signature faite avec lui est intacte, mais les autres lecteurs PDF l’affichent comme non approuvée tant que le destinataire n’a pas approuvé ce certificat.',
        )}
      </p>
      {text('name', t('Nom du signataire'), t('Prénom Nom'))}
      {text('organization', t('Organisme'), t('ex. Mairie de …'))}
      {text('email', t('Adresse e-mail'))}
      <Row>
        <Field label={t('Pays (deux lettres)')}>
          <input
            type="text"
            maxLength={2}
            value={owner.country}
            onChange={({ target }) => setOwner({ ...owner, country: target.value.toUpperCase() })}
          />
        </Field>
        <Field label={t('Valable')}>
          <Select value={owner.years} options={YEARS} onChange={years => setOwner({ ...owner, years })} />
        </Field>
      </Row>
      <Row>
        {secret(t('Mot de passe du certificat'), password, setPassword)}
        {secret(t('Confirmer le mot de passe'), repeated, setRepeated)}
      </Row>
      {hasStore && (
        <Checkbox
          label={t(
            'Ajouter aussi au magasin de certificats de Windows (liste « Certificat de Windows », autres logiciels)',
          )}
          checked={forStore}
          onChange={setForStore}
        />
      )}
      <Trouble>{error}</Trouble>
    </Dialog>
  );
}
