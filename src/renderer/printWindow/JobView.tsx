import { useState } from 'react';
import type { PrintJobSummary, PrintRunResult, PrintSettings } from '../../bridge/printWindow';
import { Button } from '../components/kit/controls/Button';
import { Row, Select } from '../components/kit/controls/fields';
import { t } from '../i18n';
import { describeLoadError } from '../pdf/opening/describeLoadError';
import { core } from './core';
import { leave } from './leave';
import { PrintFrame } from './PrintFrame';
import { ProfileForm } from './profileForm/ProfileForm';
import { profileOptions } from './profileOptions';
import { isEdited, profileIn, withProfile } from './profilesDraft';
import { useProfilesDraft } from './useProfilesDraft';

interface JobViewProps {
  job: PrintJobSummary;
  settings: PrintSettings;
}

/** A received print, with the profile that makes a PDF of it. */
export function JobView({ job, settings }: JobViewProps) {
  const { draft, edit, save } = useProfilesDraft(settings);
  const [chosenId, setChosenId] = useState(settings.defaultId);
  /** Aborted when it is over. */
  const [work, setWork] = useState<AbortController>();
  const busy = !!work;
  const [status, setStatus] = useState('');
  const [created, setCreated] = useState<PrintRunResult>();
  const { stored, edited } = draft;
  const profile = profileIn(edited, chosenId);

  async function run(action: () => Promise<unknown>) {
    const begun = new AbortController();
    setWork(begun);
    await action().catch(error => setStatus(describeLoadError(error)));
    // Whoever still thinks about closing the window has to see how it has ended.
    begun.abort();
    setWork(undefined);
  }
  const create = () =>
    run(async () => {
      setStatus(t('Création du PDF…'));
      const result = await core.runPrintJob(job.id, profile);
      if (!result.ok) setStatus([result.message, ...result.notes].join(' '));
      else if (result.notes.length) setCreated(result);
      else core.closePrintWindow();
    });
  const keep = () =>
    run(async () => {
      await save(({ stored, edited }) => withProfile(stored, profileIn(edited, profile.id)));
      setStatus(t('Réglages enregistrés dans le profil « {name} ».', { name: profile.name }));
    });

  function close() {
    if (created) return core.closePrintWindow();
    void leave(busy || isEdited(draft), {
      title: t('Fermer la fenêtre ?'),
      message: busy
        ? t('La création du PDF continuera, mais cette fenêtre ne pourra plus vous dire si elle échoue.')
        : t('Vos réglages pour cette impression seront perdus.'),
      confirm: t('Fermer'),
      settled: work?.signal,
    });
  }

  if (created) {
    return (
      <PrintFrame
        title={t('PDF créé')}
        subject={job.name}
        onLeave={close}
        buttons={
          <Button autoFocus onClick={core.closePrintWindow}>
            {t('Fermer')}
          </Button>
        }
      >
        <p className="copyable">{created.message}</p>
        <ul>
          {created.notes.map(note => (
            <li key={note}>{note}</li>
          ))}
        </ul>
      </PrintFrame>
    );
  }
  return (
    <PrintFrame
      title={
        <>
          {t('Impression reçue :')} {job.name} {job.pages > 0 && <span>— {t('{n} page(s)', { n: job.pages })}</span>}
        </>
      }
      subject={job.name}
      status={status}
      onEnter={!busy && create}
      onLeave={close}
      buttons={
        <>
          <Button disabled={busy} onClick={() => run(() => core.openPrintRaw(job.id))}>
            {t('Ouvrir sans traitement')}
          </Button>
          <Button disabled={busy} onClick={core.closePrintWindow}>
            {t('Annuler')}
          </Button>
          <Button disabled={busy} onClick={keep}>
            {t('Garder dans le profil')}
          </Button>
          <Button kind="primary" autoFocus disabled={busy} onClick={create}>
            {t('Créer le PDF')}
          </Button>
        </>
      }
    >
      <Row>
        <Select label={t('Profil')} value={profile.id} options={profileOptions(edited)} onChange={setChosenId} />
        <Button onClick={() => window.desktop?.openPrintProfiles()}>{t('Gérer les profils…')}</Button>
      </Row>
      <p className="hint">
        {t(
          'Les réglages ci-dessous valent pour cette impression ; « Garder dans le profil » les enregistre pour les suivantes.',
        )}
      </p>
      <div className="print-form">
        <ProfileForm
          forPrint
          value={profile}
          settings={stored}
          onChange={changed => edit(list => withProfile(list, changed))}
        />
      </div>
    </PrintFrame>
  );
}
