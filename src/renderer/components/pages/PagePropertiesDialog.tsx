/*
 * Shows a page's number, size and rotation, and lets the actions run on opening and closing it be
 * changed. An action can come from three places: what was changed in this dialog, what was changed
 * earlier, and what the file holds, in that order of precedence. Only the first is local state,
 * and only it is handed over on applying, once its addresses have been completed and accepted. A
 * document that may not be changed still shows everything, with the fields disabled.
 */
import { useState } from 'react';
import type { Pages } from '../../../core/document/pageList';
import type { PageActions } from '../../../core/document/pageRef';
import { type FormAction, withFullAddress } from '../../../core/forms/actions/formAction';
import type { FilePageActions, PageTrigger } from '../../../core/forms/actions/pageActions';
import { compact } from '../../../shared/compact';
import { t } from '../../i18n';
import { formatMeasure } from '../../state/viewer/viewAids';
import { ButtonActionFields } from '../actions/ButtonActionFields';
import { Trouble } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { Section } from '../kit/dialogs/Section';

interface PagePropertiesDialogProps {
  /** From 1. */
  number: number;
  /** By which readers name the page. */
  label?: string;
  /** As it is shown. */
  sizeMm: readonly [width: number, height: number];
  rotation: number;
  /** What its file has. */
  stored: FilePageActions;
  /** What was changed since. */
  actions: PageActions;
  pages: Pages;
  fieldNames: readonly string[];
  /** The author allows it. */
  canChange: boolean;
  /** Called only with the actions that were changed here. */
  onApply(changed: PageActions): void;
  onClose(): void;
}

/**
 * Drives both the order of the sections and the keys under which actions are looked up and
 * changed.
 */
const TRIGGERS: readonly { trigger: PageTrigger; title: string }[] = [
  { trigger: 'open', title: t('À l’ouverture de la page') },
  { trigger: 'close', title: t('À la fermeture de la page') },
];

export function PagePropertiesDialog(props: PagePropertiesDialogProps) {
  const { number, label, sizeMm, rotation, stored, actions, pages, fieldNames, canChange, onApply, onClose } = props;
  // Kept apart from `actions`, so that a trigger nobody touched isn't passed on as if it had been
  // chosen.
  const [changed, setChanged] = useState<PageActions>({});
  const [isWrong, setWrong] = useState(false);
  const [width, height] = sizeMm.map(side => formatMeasure(side, 'mm'));

  // Undefined means that the file has an action which can't be represented here, and leads to the
  // hint that it stays. No action at all is a value of its own, of kind 'none'. Since 'none' is an
  // object, choosing it also overrides what the file has instead of falling through to it.
  function actionOf(trigger: PageTrigger): FormAction | undefined {
    const inFile = stored[trigger];
    return changed[trigger] ?? actions[trigger] ?? (inFile ? inFile.action : { kind: 'none' });
  }
  function apply() {
    // An untouched trigger stays undefined. For a changed one, a missing result means that its
    // address can't be used.
    const open = changed.open && withFullAddress(changed.open);
    const close = changed.close && withFullAddress(changed.close);
    // Compares presence before and after: a trigger that was changed but has no result is refused,
    // while one that wasn't changed passes. With a valid opening action and a wrong closing one,
    // nothing is applied and the dialog stays open with the message.
    if (!open !== !changed.open || !close !== !changed.close) return setWrong(true);
    onApply(compact({ open, close }));
    onClose();
  }

  return (
    <Dialog
      title={t('Propriétés de la page {number}', { number })}
      onClose={onClose}
      answer={{
        label: t('Appliquer'),
        give: apply,
        never: !canChange && t('Consultation seulement : ce document ne peut pas être modifié.'),
      }}
    >
      <p>
        {t('Format : {width} × {height}', { width, height })}
        {rotation !== 0 && t(' — tournée de {rotation}°', { rotation })}
        {label !== undefined && label !== String(number) && t(' — numéro affiché : {label}', { label })}
      </p>
      {TRIGGERS.map(({ trigger, title }) => {
        // Worked out at each render, so a new choice shows at once and the hints below follow it:
        // the one on chained actions goes away when 'none' is chosen.
        const action = actionOf(trigger);
        return (
          <Section key={trigger} icon="bolt" title={title} disabled={!canChange}>
            <ButtonActionFields
              action={action}
              onAction={next => setChanged(before => ({ ...before, [trigger]: next }))}
              fieldNames={fieldNames}
              pages={pages}
            />
            {!action && (
              <p className="hint">
                {t('Une action qui ne peut pas être montrée ici. Elle reste, sauf si vous en choisissez une autre.')}
              </p>
            )}
            {action?.kind !== 'none' && stored[trigger]?.isChained && (
              <p className="hint">{t('D’autres actions la suivent. « Aucune » les retire toutes.')}</p>
            )}
          </Section>
        );
      })}
      <Trouble>
        {isWrong && t('Adresse non valable : seules les adresses web (http, https) et de messagerie sont acceptées.')}
      </Trouble>
      <p className="hint">
        {t(
          'Le lecteur PDF exécute ces actions quand la page s’affiche ou qu’on la quitte : ouvrir un site, imprimer, importer des données… Ostrel PDF ne les exécute pas, et une copie PDF/A les retire.',
        )}
      </p>
    </Dialog>
  );
}
