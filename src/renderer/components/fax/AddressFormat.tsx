import { useRef, useState } from 'react';
import { addFaxFormat, faxTemplateValid, removeFaxFormat, replaceFaxFormat } from '../../../core/fax/faxAddress';
import { t } from '../../i18n';
import type { FaxSettings } from '../../state/fax';
import { Button } from '../kit/controls/Button';
import { Field, Row, Select } from '../kit/controls/fields';
import { Section } from '../kit/dialogs/Section';
import { onEnter } from '../kit/keys/onEnter';

const EXAMPLE = '{numero}@fax.exemple.fr';

interface AddressFormatProps {
  settings: Pick<FaxSettings, 'template' | 'formats'>;
  /** Someone is to get a fax: until then, who hasn't written here has done nothing wrong. */
  isNeeded: boolean;
  onChange(changed: Partial<Pick<FaxSettings, 'template' | 'formats'>>): void;
}

/** How the fax service makes an e-mail address of a number. */
export function AddressFormat({ settings: { template, formats }, isNeeded, onChange }: AddressFormatProps) {
  /** The kept format that is being changed. */
  const [edited, setEdited] = useState<string>();
  const field = useRef<HTMLInputElement>(null);
  const selected = formats.indexOf(template.trim());
  const isValid = faxTemplateValid(template);
  const isWrong = !isValid && isNeeded;

  /** The button that was pressed goes, or turns grey: the keyboard would be nowhere. */
  function edit(format: string | undefined) {
    setEdited(format);
    field.current?.focus();
  }
  function add() {
    onChange({ formats: addFaxFormat(formats, template) });
    edit(undefined);
  }
  function remove() {
    const left = removeFaxFormat(formats, selected);
    onChange({ formats: left, template: left[selected] ?? left.at(-1) ?? template });
    edit(undefined);
  }
  function keep(before: string) {
    onChange({ formats: replaceFaxFormat(formats, formats.indexOf(before), template) });
    edit(undefined);
  }
  function leave(before: string) {
    onChange({ template: before });
    edit(undefined);
  }

  return (
    <Section icon="globe" title={t('Format d’adresse')}>
      {formats.length > 0 && (
        <Field label={t('Formats gardés')}>
          <Select
            value={selected}
            options={[
              ...(selected < 0 ? [{ value: -1, label: t('(modèle saisi ci-dessous)') }] : []),
              ...formats.map((format, value) => ({ value, label: format })),
            ]}
            onChange={index => {
              onChange({ template: formats[index] ?? template });
              setEdited(undefined);
            }}
          />
        </Field>
      )}
      <Field
        label={edited === undefined ? t('Modèle d’adresse du service de fax') : t('Format modifié')}
        hint={t('{numero} est remplacé par le numéro (chiffres seulement), {nom} par le nom du destinataire.')}
        error={
          isWrong
            ? t('Le modèle doit contenir {numero} et une adresse complète, par exemple {numero}@fax.exemple.fr.')
            : null
        }
      >
        <input
          ref={field}
          placeholder={EXAMPLE}
          value={template}
          aria-invalid={isWrong}
          // Enter ends the change, and not yet the dialog.
          onKeyDown={edited !== undefined && isValid ? onEnter(() => keep(edited)) : undefined}
          onChange={event => onChange({ template: event.target.value })}
        />
      </Field>
      {edited === undefined ? (
        <Row>
          <Button
            title={t('Garder ce modèle dans la liste des formats d’adresse')}
            disabled={addFaxFormat(formats, template) === formats}
            onClick={add}
          >
            {t('Ajouter')}
          </Button>
          {formats.length > 0 && (
            <>
              <Button
                title={t('Changer le format choisi dans la liste')}
                disabled={selected < 0}
                onClick={() => edit(formats[selected])}
              >
                {t('Modifier')}
              </Button>
              <Button title={t('Retirer le format choisi de la liste')} disabled={selected < 0} onClick={remove}>
                {t('Supprimer')}
              </Button>
            </>
          )}
        </Row>
      ) : (
        <Row>
          <Button disabled={!isValid} onClick={() => keep(edited)}>
            {t('Garder la modification')}
          </Button>
          <Button onClick={() => leave(edited)}>{t('Annuler la modification')}</Button>
        </Row>
      )}
    </Section>
  );
}
