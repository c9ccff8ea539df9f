/*
 * Edits one envelope template beside a live preview of it. The draft lives in the state of the
 * component, so the caller's object stays as it is until `onSave` receives the result. Edits in
 * the fields go through `change`, whereas a background arrives later and is merged into the draft
 * of that moment. The dialog closes itself only once saving has succeeded.
 */
import './EnvelopeTemplateDialog.css';
import { useState } from 'react';
import { type EnvelopeTemplate, parseFieldList, USUAL_TEXT_TOP } from '../../../../core/envelopes/template';
import { clamp } from '../../../../shared/clamp';
import { compact } from '../../../../shared/compact';
import { t } from '../../../i18n';
import type { ActionWindow } from '../../../window/appWindow';
import { Button } from '../../kit/controls/Button';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Field, FieldGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import type { Background } from './backgrounds';
import { LivePreview } from './LivePreview';

/** Gives nothing when the user leaves it. It may fail with a sentence for him. */
type TakeBackground = (app: ActionWindow) => Promise<Background | undefined>;

/**
 * As much of a protection or signature plan as a list needs: the template stores the id, the user
 * sees the name.
 */
interface Plan {
  id: string;
  name: string;
}

interface EnvelopeTemplateDialogProps {
  /** Stored, a copy, or new: then it has no name. */
  value: EnvelopeTemplate;
  protectionPlans: readonly Plan[];
  signaturePlans: readonly Plan[];
  /** Absent while no page is shown. */
  currentPage: TakeBackground | undefined;
  pickBackground: TakeBackground;
  onSave(template: EnvelopeTemplate): Promise<void>;
  onClose(): void;
}

/**
 * Limits for where the text starts, in percent of the height, while the template stores a
 * fraction. Typing 5 gives 10 and is stored as 0.1; 95 gives 80, stored as 0.8. An emptied field
 * or a 0 goes back to the usual start instead of the lower limit.
 */
const [LEAST_PERCENT, MOST_PERCENT] = [10, 80];

/** « Enveloppe » */
export function EnvelopeTemplateDialog(props: EnvelopeTemplateDialogProps) {
  const { value, protectionPlans, signaturePlans, currentPage, pickBackground, onSave, onClose } = props;
  // `value` only seeds the state. A later change of this prop doesn't show unless the caller
  // mounts the dialog anew.
  const [template, setTemplate] = useState(value);
  // The text is kept just as typed, apart from the parsed fields. Rebuilding it from them at each
  // keystroke could take away an empty line that the user has only just begun.
  const [fieldList, setFieldList] = useState(() => value.fields.join('\n'));
  const { trouble, attempt } = useAttempt();
  const work = useDialogWork(t('fond de l’enveloppe'), () => {});
  // The usual start stands in here for display only; the template itself may go without one.
  const { name, description, color, background, textTop = USUAL_TEXT_TOP } = template;
  // A key passed as undefined overrides the old value, which is how a background or a proposed
  // plan is taken away. This builds on the template of the current render, so it suits event
  // handlers but not code that runs after an await.
  const change = (changed: Partial<EnvelopeTemplate>) => setTemplate(compact({ ...template, ...changed }));

  // The source may take a while, so the update is a function and starts from the latest template
  // instead of the one at the time of the click. A start of the text that is already set survives
  // a change of background.
  const take = (source: TakeBackground) =>
    work.start(async app => {
      // Undefined means that the user left the choice; the earlier background then stays.
      const background = await source(app);
      if (background)
        setTemplate(template => ({ ...template, background, textTop: template.textTop ?? USUAL_TEXT_TOP }));
    });
  const save = () =>
    attempt(async () => {
      // Name and description are trimmed only now: doing it while the user types would swallow the
      // space between two words. If saving fails, `onClose` isn't reached and the input is still
      // there.
      await onSave({ ...template, name: name.trim(), description: description.trim() });
      onClose();
    });

  return (
    <Dialog
      title={value.name ? t('Enveloppe « {name} »', { name: value.name }) : t('Nouvelle enveloppe')}
      size="medium"
      onClose={onClose}
      work={work}
      answer={{ label: t('Enregistrer'), give: save, refusal: !name.trim() && t('Donnez un nom.') }}
    >
      <div className="envelope-editor">
        <WorkFields work={work} className="envelope-editor-fields">
          <Field label={t('Nom')}>
            <input autoFocus value={name} onChange={({ target }) => change({ name: target.value })} />
          </Field>
          <Field label={t('Description')}>
            <input value={description} onChange={({ target }) => change({ description: target.value })} />
          </Field>
          <Section icon="palette" title={t('Couverture')}>
            <Row>
              {currentPage && <Button onClick={() => take(currentPage)}>{t('Fond : page affichée')}</Button>}
              <Button
                title={t('PDF (première page), image, ou fichier Word, Excel… converti en PDF')}
                onClick={() => take(pickBackground)}
              >
                {t('Fond : fichier…')}
              </Button>
              {background && (
                <Button onClick={() => change({ background: undefined, textTop: undefined })}>
                  {t('Retirer le fond')}
                </Button>
              )}
            </Row>
            {!background && (
              <FieldGroup label={t('Couleur du bandeau')}>
                <ColorInput aria-label={t('Couleur du bandeau')} value={color} onChange={color => change({ color })} />
              </FieldGroup>
            )}
            {background && (
              <FieldGroup label={t('Le texte commence à')}>
                <NumberField
                  aria-label={t('Le texte commence à')}
                  step={5}
                  value={Math.round(textTop * 100)}
                  onChange={percent =>
                    change({ textTop: percent ? clamp(percent, LEAST_PERCENT, MOST_PERCENT) / 100 : USUAL_TEXT_TOP })
                  }
                />
                {t('% de la hauteur')}
              </FieldGroup>
            )}
          </Section>
          <Field label={t('Champs à remplir sur l’enveloppe (un par ligne)')}>
            <textarea
              rows={4}
              placeholder={`${t('ex. Destinataire')}\n${t('Référence du dossier')}`}
              value={fieldList}
              onChange={({ target }) => {
                // Both states have to change together: the text feeds the input, the parsed fields
                // feed the preview and what is saved.
                setFieldList(target.value);
                change({ fields: parseFieldList(target.value) });
              }}
            />
          </Field>
          <Field label={t('Plan de protection proposé')}>
            <PlanSelect
              none={t('Aucun (mot de passe seul)')}
              plans={protectionPlans}
              value={template.protectionPlanId}
              onChange={protectionPlanId => change({ protectionPlanId })}
            />
          </Field>
          <Field label={t('Plan de signature proposé (PDF joints signés)')}>
            <PlanSelect
              none={t('Aucun')}
              plans={signaturePlans}
              value={template.signaturePlanId}
              onChange={signaturePlanId => change({ signaturePlanId })}
            />
          </Field>
          <Trouble>{trouble}</Trouble>
        </WorkFields>
        <LivePreview {...template} />
      </div>
    </Dialog>
  );
}

interface PlanSelectProps {
  none: string;
  plans: readonly Plan[];
  value: string | undefined;
  /**
   * Undefined when the user picks the entry for no plan.
   */
  onChange(id: string | undefined): void;
}

/**
 * The first entry has the value undefined, the same as a template without a plan. It is therefore
 * selected for a new template, and picking it clears the stored id.
 */
const PlanSelect = ({ none, plans, value, onChange }: PlanSelectProps) => (
  <Select
    value={value}
    options={[{ value: undefined, label: none }, ...plans.map(({ id, name }) => ({ value: id, label: name }))]}
    onChange={onChange}
  />
);
