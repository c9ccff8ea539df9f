import { useRef } from 'react';
import { cleanFaxNumber, type FaxRecipient, faxAddress } from '../../../core/fax/faxAddress';
import { t } from '../../i18n';
import { NOBODY, withRecipient } from '../../state/fax';
import { Button, IconButton } from '../kit/controls/Button';
import { Checkbox, Field, Row, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { onEnter } from '../kit/keys/onEnter';

interface RecipientsProps {
  recipients: readonly FaxRecipient[];
  onChange(recipients: readonly FaxRecipient[]): void;
  /** In the fields, not yet in the list. */
  typed: FaxRecipient;
  onType(typed: FaxRecipient): void;
  /** Of their addresses. */
  template: string;
  saved: readonly FaxRecipient[];
  remembers: boolean;
  onRemember(remembers: boolean): void;
}

/** Who gets the fax. */
export function Recipients(props: RecipientsProps) {
  const { recipients, onChange, typed, onType, template, saved, remembers, onRemember } = props;
  const nameField = useRef<HTMLInputElement>(null);

  const add = (recipient: FaxRecipient) => onChange(withRecipient(recipients, recipient));
  function addTyped() {
    add(typed);
    onType(NOBODY);
    nameField.current?.focus();
  }
  function remove(recipient: FaxRecipient) {
    onChange(recipients.filter(other => other !== recipient));
    nameField.current?.focus();
  }

  return (
    <Section icon="people" title={t('Destinataires')}>
      {saved.length > 0 && (
        <Field label={t('Destinataires mémorisés')}>
          <Select
            value={-1}
            options={[
              { value: -1, label: t('Ajouter…') },
              ...saved.map(({ name, number }, value) => ({ value, label: name ? `${name} — ${number}` : number })),
            ]}
            onChange={index => saved[index] && add(saved[index])}
          />
        </Field>
      )}
      <Row className="fax-recipient">
        <input
          ref={nameField}
          placeholder={t('Nom')}
          aria-label={t('Nom')}
          value={typed.name}
          // A name alone says nothing yet: Enter goes on to its number.
          onKeyDown={press => onEnter(() => (press.currentTarget.nextElementSibling as HTMLElement).focus())(press)}
          onChange={event => onType({ ...typed, name: event.target.value })}
        />
        <input
          placeholder={t('Numéro de fax')}
          aria-label={t('Numéro de fax')}
          value={typed.number}
          onKeyDown={onEnter(addTyped)}
          onChange={event => onType({ ...typed, number: event.target.value })}
        />
        <Button disabled={!cleanFaxNumber(typed.number)} onClick={addTyped}>
          {t('Ajouter')}
        </Button>
      </Row>
      {recipients.length > 0 && (
        <ul className="fax-recipients" aria-label={t('Destinataires')}>
          {recipients.map(recipient => (
            <li key={recipient.number}>
              <span>
                {recipient.name || recipient.number}{' '}
                <span className="hint">{faxAddress(template, recipient) ?? t('(adresse invalide)')}</span>
              </span>
              <IconButton icon="dismiss" label={t('Retirer')} onClick={() => remove(recipient)} />
            </li>
          ))}
        </ul>
      )}
      <Checkbox label={t('Mémoriser les nouveaux destinataires')} checked={remembers} onChange={onRemember} />
    </Section>
  );
}
