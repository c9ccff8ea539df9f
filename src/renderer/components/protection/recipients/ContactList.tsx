/*
 * Shows the trusted contacts as a searchable list of checkboxes, where a tick means that the
 * contact is among the recipients. The ticks aren't kept here: they are derived from the
 * recipients at each rendering, and a change goes to the parent through onTick. Only the search
 * text is local. A contact with a refusal stays visible with its reason, but can't be ticked.
 */
import { useState } from 'react';
import type { CertificateRecipient } from '../../../../core/pdf/encryption/certificateProtection';
import { plain, plainWords } from '../../../../shared/withoutAccents';
import { t } from '../../../i18n';
import { Checkbox } from '../../kit/controls/fields';
import { onEnter } from '../../kit/keys/onEnter';
import { issuedText, nameOf } from './describe';
import { Shortcomings } from './Shortcomings';

/** Someone whom this workstation trusts. */
export interface Contact {
  /**
   * Its der is what ties a contact to a recipient, so the same certificate is ticked however it
   * was added.
   */
  recipient: CertificateRecipient;
  /** Why nothing can be encrypted for him. */
  refusal?: string;
}

interface ContactListProps {
  /** Undefined until they are read. */
  contacts: readonly Contact[] | undefined;
  recipients: readonly CertificateRecipient[];
  onTick(recipient: CertificateRecipient, isOn: boolean): void;
}

/** Who opens the list wants someone whose name he knows. */
const startThere = (input: HTMLInputElement | null) => input?.focus();

export function ContactList({ contacts, recipients, onTick }: ContactListProps) {
  const [search, setSearch] = useState('');
  // An empty list has been read and holds nobody. Undefined passes on, to show the reading hint
  // under the search field.
  if (contacts && !contacts.length)
    return (
      <p className="hint">
        {t('Aucun contact : ajoutez-en un (Nouveau contact…) ou approuvez une identité dans Vérifier les signatures.')}
      </p>
    );

  const words = plainWords(search);
  const found = (contacts ?? []).filter(({ recipient: { name, email, issuer } }) => {
    // Accents are taken off both this text and the search, so the two can be compared.
    const text = plain(`${name} ${email} ${issuer}`);
    // The words may stand in any order and in different fields: a name and an issuer together
    // narrow the list. Without words everybody matches.
    return words.every(word => text.includes(word));
  });
  const ticked = new Set(recipients.map(({ der }) => der));

  /** Who knows the names adds one after the other without leaving the field. */
  function addFirst() {
    // Takes the first match in list order that can still be added: with two matches and the first
    // one ticked already, Enter adds the second.
    const first = found.find(({ recipient, refusal }) => !refusal && !ticked.has(recipient.der));
    // With a blank search the whole list matches, and Enter would add somebody nobody asked for.
    if (!first || !search.trim()) return;
    onTick(first.recipient, true);
    setSearch('');
  }

  return (
    <div className="contacts">
      <input
        type="search"
        ref={startThere}
        placeholder={t('Nom ou adresse, puis Entrée')}
        aria-label={t('Rechercher un contact')}
        value={search}
        onChange={event => setSearch(event.target.value)}
        onKeyDown={onEnter(addFirst)}
      />
      <ul aria-label={t('Contacts approuvés')}>
        {found.map(({ recipient, refusal }) => (
          <li key={recipient.der}>
            <Checkbox
              label={
                <>
                  <strong>{nameOf(recipient)}</strong>
                  <Shortcomings recipient={recipient} />
                  {recipient.email && ` <${recipient.email}>`} <span className="hint">{issuedText(recipient)}</span>
                  {refusal && <span className="trouble"> {refusal}</span>}
                </>
              }
              disabled={!!refusal}
              checked={ticked.has(recipient.der)}
              onChange={isOn => onTick(recipient, isOn)}
            />
          </li>
        ))}
      </ul>
      {!found.length && <p className="hint">{contacts ? t('Aucun contact ne correspond.') : t('Lecture…')}</p>}
    </div>
  );
}
