import { useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import type { PrintSettings } from '../../bridge/printWindow';
import { DEFAULT_PROFILE, type PrintProfile } from '../../core/printProfiles/printProfile';
import { Button } from '../components/kit/controls/Button';
import { Checkbox, Field, Row, Select } from '../components/kit/controls/fields';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { core } from './core';
import { leave } from './leave';
import { PROFILES_SECTION, PrintFrame } from './PrintFrame';
import { ProfileForm } from './profileForm/ProfileForm';
import { profileOptions } from './profileOptions';
import { isEdited, profileIn, withProfile } from './profilesDraft';
import { useProfilesDraft } from './useProfilesDraft';

/** All print profiles, which are changed here and stored together. */
export function ProfilesView({ settings }: { settings: PrintSettings }) {
  const { draft, edit, save } = useProfilesDraft(settings);
  const [chosenId, setChosenId] = useState(settings.defaultId);
  const [isSaving, setSaving] = useState(false);
  const [status, setStatus] = useState('');
  const nameField = useRef<HTMLInputElement>(null);
  const { stored, edited } = draft;
  const profile = profileIn(edited, chosenId);
  const isDefault = profile.id === edited.defaultId;
  const isChanged = isEdited(draft);

  function change(changed: PrintProfile) {
    setStatus('');
    edit(list => withProfile(list, changed));
  }
  function add(from: PrintProfile, name: string) {
    const id = `profil-${Date.now().toString(36)}`;
    flushSync(() => {
      change({ ...from, id, name });
      setChosenId(id);
    });
    // What a new profile needs first is its own name.
    nameField.current?.focus();
    nameField.current?.select();
  }
  function remove() {
    const profiles = edited.profiles.filter(({ id }) => id !== profile.id);
    const [first] = profiles;
    if (!first) return;
    setStatus('');
    edit(({ defaultId }) => ({ profiles, defaultId: isDefault ? first.id : defaultId }));
    setChosenId(first.id);
  }
  async function store() {
    setSaving(true);
    await save(({ edited }) => edited).then(
      () => setStatus(t('Profils enregistrés.')),
      error => setStatus(describeLoadError(error)),
    );
    setSaving(false);
  }
  const close = () =>
    void leave(isChanged, {
      title: t('Fermer la fenêtre ?'),
      message: t('Les modifications des profils ne sont pas enregistrées.'),
      confirm: t('Fermer sans enregistrer'),
    });

  return (
    <PrintFrame
      title={t('Profils d’impression')}
      manual={PROFILES_SECTION}
      status={status}
      onEnter={isChanged && !isSaving && store}
      onLeave={close}
      buttons={
        <>
          <Button onClick={core.closePrintWindow}>{isChanged ? t('Fermer sans enregistrer') : t('Fermer')}</Button>
          <Button kind="primary" disabled={!isChanged || isSaving} onClick={store}>
            {t('Enregistrer')}
          </Button>
        </>
      }
    >
      <div className="print-profiles">
        <div>
          <Field label={t('Profils')}>
            <Select autoFocus size={6} value={profile.id} options={profileOptions(edited)} onChange={setChosenId} />
          </Field>
          <Row>
            <Button onClick={() => add(DEFAULT_PROFILE, t('Nouveau profil'))}>{t('Nouveau')}</Button>
            <Button onClick={() => add(profile, t('{name} (copie)', { name: profile.name }))}>{t('Dupliquer')}</Button>
            <Button disabled={edited.profiles.length < 2} onClick={remove}>
              {t('Supprimer')}
            </Button>
          </Row>
        </div>
        <div>
          <Field label={t('Nom')}>
            <input
              ref={nameField}
              value={profile.name}
              onChange={event => change({ ...profile, name: event.target.value })}
            />
          </Field>
          <label className="choice">
            <input
              type="radio"
              checked={isDefault}
              onChange={() => edit(({ profiles }) => ({ profiles, defaultId: profile.id }))}
            />
            <span>{t('Profil appliqué à chaque impression')}</span>
          </label>
          <Checkbox
            label={t('Afficher la fenêtre d’impression (sinon le PDF est créé directement avec ce profil)')}
            checked={profile.ask}
            disabled={!isDefault}
            onChange={ask => change({ ...profile, ask })}
          />
          <div className="print-form">
            <ProfileForm key={profile.id} value={profile} settings={stored} onChange={change} />
          </div>
        </div>
      </div>
    </PrintFrame>
  );
}
