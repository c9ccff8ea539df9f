/*
 * Shows the journal and lets the user save a report, open the folder, copy the support address or
 * switch automatic sending. The journal and the report setting load separately when the dialog
 * opens, so one can fail without the other. Outcomes of the actions share a single note at the
 * foot, where the latest replaces the one before.
 */
import './ErrorLogDialog.css';
import { useEffect, useMemo, useState } from 'react';
import type { JournalText } from '../../../bridge/journal';
import { countEntries, latestFirst } from '../../../core/journal/journalText';
import { locale, t } from '../../i18n';
import type { JournalService } from '../../platform/platform';
import { Button } from '../kit/controls/Button';
import { Checkbox } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';

/** The journal of this workstation, the latest event first, and what the support needs of it. */
export default function ErrorLogDialog({ journal, onClose }: { journal: JournalService; onClose(): void }) {
  const { support } = journal;
  const address = support.address;
  const [read, setRead] = useState<JournalText>();
  // Null means that the setting is unknown or not offered, and hides its whole section; false
  // still shows the box, unticked.
  const [reports, setReports] = useState<boolean | null>(null);
  const [note, setNote] = useState('');
  // Puts the result of an action in the note. Without a success text the note is emptied, so an
  // older error doesn't outlast a later success.
  const tell = (outcome: Promise<unknown>, success = () => '') =>
    outcome.then(
      () => setNote(success()),
      error => setNote(error.message),
    );

  useEffect(() => {
    // A failed read is told in the note, and the part with the journal's text stays out.
    journal.read().then(setRead, error => setNote(error.message));
    // A failure here is not told: reports stays null, as where there is no such setting.
    journal.support.autoReports.get().then(setReports, () => undefined);
  }, [journal]);

  // Doesn't go through tell, because the message needs the path that the promise gives. An empty
  // result clears the note instead of announcing a file.
  const saveReport = () =>
    support.saveReport('aide').then(
      path => setNote(path ? t('Rapport enregistré : {path}. Envoyez ce fichier à {address}.', { path, address }) : ''),
      error => setNote(error.message),
    );
  const aside = (
    <>
      <Button onClick={() => tell(journal.openFolder())}>{t('Ouvrir le dossier du journal')}</Button>
      <Button onClick={() => tell(support.copyAddress(), () => t('Adresse copiée : {address}', { address }))}>
        {t('Copier l’adresse')}
      </Button>
    </>
  );

  return (
    <Dialog
      title={t('Journal et rapport')}
      size="medium"
      onClose={onClose}
      closeLabel={t('Fermer')}
      answer={{ label: t('Enregistrer le rapport…'), give: saveReport }}
      aside={aside}
    >
      <p className="hint">
        {t(
          'Ostrel PDF tient un journal sur ce poste : démarrages, ouvertures, enregistrements, impressions, erreurs et plantages, avec la date et la durée, jamais le contenu de vos documents. Les mots de passe n’y sont jamais notés non plus.',
        )}
      </p>
      {reports !== null && (
        <>
          <Checkbox
            label={t('Envoyer automatiquement les erreurs à VEXA Duzavevirare, pour qu’elles soient corrigées')}
            checked={reports}
            onChange={on => {
              // Set without waiting for the core, so the box and the explanation below it change
              // at once.
              setReports(on);
              void tell(support.autoReports.set(on));
            }}
          />
          <p className="hint">
            {reports
              ? t(
                  'Chaque erreur ou blocage part aussitôt, sans le contenu de vos documents, sans noms de fichiers, chemins ni adresses e-mail : versions du logiciel et du système, message de l’erreur et fin du journal.',
                )
              : t('Rien n’est envoyé : en cas de souci, enregistrez le rapport et envoyez-le à {address}.', {
                  address,
                })}
          </p>
        </>
      )}
      <p>
        {t('Pour nous aider sur un souci précis : enregistrez le rapport, puis envoyez ce fichier à {address}.', {
          address,
        })}
      </p>
      {read && <Journal {...read} />}
      <p role="status" className="copyable">
        {note}
      </p>
    </Dialog>
  );
}

function Journal({ path, text, size }: JournalText) {
  // Each new note redraws the dialog; the events are put in order again only when the text
  // changes.
  const events = useMemo(() => latestFirst(text), [text]);
  // The size is rounded to kilobytes but is at least 1: 300 bytes would round to 0 and show as 1,
  // while 1536 give 2. Both numbers become text in the user's locale.
  const [n, kilobytes] = [countEntries(text), Math.max(1, Math.round(size / 1024))].map(number =>
    number.toLocaleString(locale),
  );
  // An empty result of latestFirst decides both the message and whether there is a text area.
  return (
    <>
      <p className="hint copyable">
        {t('Emplacement du journal : {path}', { path })}
        <br />
        {events ? t('{n} événement(s) · {size} Ko', { n, size: kilobytes }) : t('Journal encore vide.')}
      </p>
      {events && <textarea className="journal-text" readOnly aria-label={t('Journal et rapport')} value={events} />}
    </>
  );
}
