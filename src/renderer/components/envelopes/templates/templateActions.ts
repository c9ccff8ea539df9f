/*
 * Holds the actions that the panel and the dialog share. Creating, editing and copying end by
 * putting a template into editedTemplate, which brings up the dialog; the store changes only
 * through saveTemplate and removeTemplate.
 */
import { type EnvelopeTemplate, newEnvelopeId, USUAL_COLOR } from '../../../../core/envelopes/template';
import { copyName } from '../../../../core/protection/copyName';
import { t } from '../../../i18n';
import { editedTemplate } from '../../../state/envelopes/editedTemplate';
import { openEnvelope } from '../../../state/envelopes/envelopeDialog';
import {
  allEnvelopeTemplates,
  deleteEnvelopeTemplate,
  keepEnvelopeTemplate,
} from '../../../state/envelopes/envelopeTemplates';
import { setStatus } from '../../../state/frame/status';
import type { AppWindow } from '../../../window/appWindow';
import { askConfirm } from '../../kit/dialogs/prompts';

/**
 * Hands over the id alone, not the template as the panel shows it.
 */
export const newEnvelopeFrom = (app: AppWindow, { id }: EnvelopeTemplate) => openEnvelope(app, { templateId: id });

export const editTemplate = (app: AppWindow, template: EnvelopeTemplate) => app.set(editedTemplate, { template });

export const createTemplate = (app: AppWindow) =>
  editTemplate(app, { id: newEnvelopeId(), name: '', description: '', color: USUAL_COLOR, fields: [] });

/** It is stored if the user saves it. */
export const copyTemplate = (app: AppWindow, { builtin, ...template }: EnvelopeTemplate) =>
  app.run(t('copie de l’enveloppe'), async app => {
    // The names of all templates are needed for a copy name that fits among them: 'Standard'
    // becomes 'Standard (copie)'. The parameters have already taken builtin off, so the copy
    // counts as the user's own and can be edited.
    const names = (await allEnvelopeTemplates()).map(({ name }) => name);
    editTemplate(app, { ...template, id: newEnvelopeId(), name: copyName(template.name, names) });
  });

/** Fails with a sentence when it can't be kept. */
export async function saveTemplate(app: AppWindow, template: EnvelopeTemplate) {
  // Awaited before the status is set: when it rejects, no success is reported and the error
  // reaches the caller, here the dialog.
  await keepEnvelopeTemplate(template);
  setStatus(app, t('Enveloppe « {name} » enregistrée.', { name: template.name }));
}

/** Asks first. */
export const removeTemplate = (app: AppWindow, template: EnvelopeTemplate) =>
  app.run(t('suppression de l’enveloppe'), async () => {
    const { name, builtin } = template;
    const question = builtin
      ? {
          title: t('Masquer l’enveloppe'),
          message: t('Masquer l’enveloppe fournie « {name} » ? (Rétablir les enveloppes fournies la fait revenir.)', {
            name,
          }),
          confirm: t('Masquer'),
        }
      : {
          title: t('Supprimer l’enveloppe'),
          message: t('Supprimer l’enveloppe « {name} » ?', { name }),
          confirm: t('Supprimer'),
        };
    // The same call for both kinds: a builtin template is hidden and can be restored, one of the
    // user's own is gone.
    if (await askConfirm(question)) await deleteEnvelopeTemplate(template);
  });
