import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { pressable } from '../../kit/controls/buttonBar';
import { Field, Row, Select } from '../../kit/controls/fields';
import { rolesOf, type TagCommands } from './tagCommands';
import { ROLE_NAMES } from './tagWords';
import type { Tags } from './useTags';

interface NewTagProps {
  tags: Tags;
  commands: TagCommands;
  role: string;
  onRole(role: string): void;
}

export function NewTag({ tags, commands, role, onRole }: NewTagProps) {
  const options = rolesOf(tags).map(value => {
    const name = ROLE_NAMES.get(value);
    return { value, label: name ? `${value} — ${name}` : value };
  });
  return (
    <div className="new-tag">
      <Field label={t('Type de balise')}>
        <Select value={role} options={options} onChange={onRole} />
      </Field>
      <Row>
        <Button
          title={t('Nouvelle balise de ce type, dans la balise choisie (sinon au premier niveau)')}
          {...pressable(commands.canAdd, commands.add)}
        >
          {t('Nouvelle')}
        </Button>
        <Button
          title={t('Balise de ce type pour le texte sélectionné dans la page')}
          // The text stays selected.
          onMouseDown={press => press.preventDefault()}
          {...pressable(commands.canAdd, () => tags.tagSelection(role))}
        >
          {t('Depuis la sélection')}
        </Button>
      </Row>
    </div>
  );
}
