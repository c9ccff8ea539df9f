/*
 * Edits the free properties of a document as rows of name and value. The list belongs to the
 * parent: each edit, addition or removal builds a new array and hands it to onChange. Kept here
 * are just two things, whether a name field has the focus and which property was added last. The
 * first holds back the warning about names, the second puts the cursor in the new row.
 */
import { useState } from 'react';
import { type CustomProperty, typedName, withNewProperty, wronglyNamed } from '../../../core/document/customProperties';
import { t } from '../../i18n';
import { Button, IconButton } from '../kit/controls/Button';
import { Row, Trouble } from '../kit/controls/fields';
import { onEnter } from '../kit/keys/onEnter';

interface CustomTabProps {
  properties: readonly CustomProperty[];
  /**
   * Receives the whole list each time, not only the property that changed.
   */
  onChange(properties: readonly CustomProperty[]): void;
}

/** What the user types takes the place of the name that it was given. */
function takeText(field: HTMLInputElement | null) {
  // React also calls a ref with null when its element goes, hence the question marks. As the
  // function is defined outside the component, it stays the same between renders and is not called
  // again at each keystroke, which would select the text anew.
  field?.focus();
  field?.select();
}

export function CustomTab({ properties, onChange }: CustomTabProps) {
  // On its way to "Reference" a name may pass through that of another property.
  const [isNaming, setNaming] = useState(false);
  // Looked for only while no name field has the focus, so the warning appears on leaving the
  // field. A wrong property without a name is described by its value instead.
  const wrong = isNaming ? undefined : wronglyNamed(properties);
  const [added, setAdded] = useState<number>();
  // Found by id and not by name, since names may be blank or double during editing. The other
  // properties keep their place and identity.
  const change = (id: number, changed: Partial<CustomProperty>) =>
    onChange(properties.map(property => (property.id === id ? { ...property, ...changed } : property)));

  function add() {
    const more = withNewProperty(properties, t('Propriete'));
    // The last of the list is taken as the new one. Its id makes that row's name field receive
    // takeText when it is drawn.
    setAdded(more.at(-1)?.id);
    onChange(more);
  }

  return (
    <>
      <p className="hint">
        {t('Propriétés libres enregistrées dans le document (service, numéro de dossier, classement…).')}
      </p>
      <div className="custom-properties">
        {properties.map(({ id, name, value }) => (
          <Row key={id}>
            <input
              ref={id === added ? takeText : undefined}
              aria-label={t('Nom')}
              placeholder={t('Nom')}
              aria-invalid={wrong?.id === id}
              value={name}
              onChange={({ target, nativeEvent }) => {
                // An accent that waits for its letter is no letter yet.
                const isWaiting = (nativeEvent as InputEvent).isComposing;
                // Text still being composed is stored as it stands, because rewriting it would
                // disturb the input method. The end of the composition then passes the finished
                // text through typedName.
                change(id, { name: isWaiting ? target.value : typedName(target.value) });
              }}
              onCompositionEnd={({ currentTarget }) => change(id, { name: typedName(currentTarget.value) })}
              // A name alone says nothing yet: Enter goes on to its value.
              onKeyDown={press => onEnter(() => (press.currentTarget.nextElementSibling as HTMLElement).focus())(press)}
              onFocus={() => setNaming(true)}
              onBlur={() => setNaming(false)}
            />
            <input
              aria-label={t('Valeur')}
              placeholder={t('Valeur')}
              value={value}
              onChange={({ target }) => change(id, { value: target.value })}
            />
            <IconButton
              icon="dismiss"
              label={t('Retirer')}
              onClick={() => onChange(properties.filter(property => property.id !== id))}
            />
          </Row>
        ))}
      </div>
      <Trouble>
        {wrong &&
          (wrong.name
            ? t('Le nom « {name} » est déjà pris : donnez-en un autre à cette propriété.', { name: wrong.name })
            : t('Donnez un nom à la propriété « {value} ».', { value: wrong.value }))}
      </Trouble>
      <Button onClick={add}>{t('Ajouter une propriété')}</Button>
    </>
  );
}
