import { useState } from 'react';
import type { AnnotationTagging } from '../../../../core/accessibility/tags/tagTree';
import { t } from '../../../i18n';
import { Checkbox, Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { showPrompt } from '../../kit/dialogs/prompts';

/** Which annotations without a tag get one, and what is said of them; null when none is to. */
export const askAnnotationTagging = () =>
  showPrompt<AnnotationTagging | null>(done => <AnnotationTaggingDialog done={done} />);

function AnnotationTaggingDialog({ done }: { done(options: AnnotationTagging | null): void }) {
  const [options, setOptions] = useState({ fieldsOnly: false, prefix: '', suffix: '' });
  const text = (field: 'prefix' | 'suffix', label: string) => (
    <Field label={label}>
      <input value={options[field]} onChange={({ target }) => setOptions({ ...options, [field]: target.value })} />
    </Field>
  );
  return (
    <Dialog
      title={t('Baliser les commentaires, liens et champs sans balise')}
      size="small"
      onClose={() => done(null)}
      answer={{ label: t('Baliser'), give: () => done(options) }}
    >
      <Checkbox
        label={t('Champs de formulaire seulement')}
        checked={options.fieldsOnly}
        onChange={fieldsOnly => setOptions({ ...options, fieldsOnly })}
      />
      {text('prefix', t('Préfixe du texte de remplacement'))}
      {text('suffix', t('Suffixe'))}
    </Dialog>
  );
}
