/*
 * Lets the user pick an envelope template and fill in the fields it asks for, beside a thumbnail
 * of it. Choosing another template passes the whole form through withTemplate, since a template
 * can bear on more than its own name. Each edit hands a complete new form to the caller.
 */
import type { EnvelopeTemplate } from '../../../../core/envelopes/template';
import { t } from '../../../i18n';
import { Field, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { Thumbnail } from '../Thumbnail';
import { type EnvelopeForm, type Plans, withTemplate } from './envelopeForm';

/**
 * Unlike the other sections, onChange takes a full form: whatever is not copied into it is lost.
 */
interface TemplateSectionProps {
  title: string;
  form: EnvelopeForm;
  templates: readonly EnvelopeTemplate[];
  plans: Plans;
  onChange(form: EnvelopeForm): void;
}

/**
 * Field texts are stored under their label, which is also the React key, so the labels within a
 * template must differ. A field not yet filled shows as ''.
 */
export function TemplateSection({ title, form, templates, plans, onChange }: TemplateSectionProps) {
  const { template, fields } = form;
  return (
    <Section icon="mail" title={title}>
      <div className="envelope-template">
        {template && <Thumbnail template={template} width={140} />}
        <div>
          <Field label={t('Modèle')}>
            <Select
              title={template?.description}
              value={template?.id}
              options={templates.map(({ id, name }) => ({ value: id as string | undefined, label: name }))}
              onChange={chosen =>
                onChange(
                  withTemplate(
                    form,
                    templates.find(({ id }) => id === chosen),
                    plans,
                  ),
                )
              }
            />
          </Field>
          {template?.fields.map(label => (
            <Field key={label} label={label}>
              <input
                type="text"
                value={fields[label] ?? ''}
                onChange={({ target }) => onChange({ ...form, fields: { ...fields, [label]: target.value } })}
              />
            </Field>
          ))}
        </div>
      </div>
    </Section>
  );
}
