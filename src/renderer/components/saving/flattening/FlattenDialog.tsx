import { useState } from 'react';
import { FLATTEN_GROUPS, type FlattenChoice, type FlattenGroup } from '../../../../core/flattening/flattenChoice';
import { t } from '../../../i18n';
import { loadFlattenChoice, saveFlattenChoice } from '../../../state/files/flattening';
import { Checkbox } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { Section } from '../../kit/dialogs/Section';

interface FlattenDialogProps {
  /** The user has hidden comments on the screen. They are in the copy all the same. */
  someUnseen?: boolean;
  onApply(choice: FlattenChoice): void;
  onClose(): void;
}

/** What a flattened copy makes final. It begins with what the last one did. */
export function FlattenDialog({ someUnseen, onApply, onClose }: FlattenDialogProps) {
  const [choice, setChoice] = useState(loadFlattenChoice);
  const { comments, fields, layers } = choice;
  const change = (changed: Partial<FlattenChoice>) => setChoice({ ...choice, ...changed });
  const isEmpty = comments.length === 0 && !fields && !layers;

  function toggle(group: FlattenGroup, isChosen: boolean) {
    const others = comments.filter(other => other !== group);
    change({ comments: isChosen ? [...others, group] : others });
  }
  function apply() {
    saveFlattenChoice(choice);
    onApply(choice);
    onClose();
  }

  return (
    <Dialog
      title={t('Enregistrer une copie aplatie')}
      size="medium"
      onClose={onClose}
      answer={{
        label: t('Enregistrer la copie…'),
        give: apply,
        refusal: isEmpty && t('Cochez au moins un élément à rendre définitif'),
      }}
    >
      <p className="hint">
        {t(
          'Coché : l’élément est dessiné dans la page et ne peut plus être modifié. Non coché : il reste tel quel. Le document ouvert ne change pas.',
        )}
      </p>
      <Section icon="comment" title={t('Commentaires')}>
        {Object.entries(FLATTEN_GROUPS).map(([group, label]) => (
          <Checkbox
            key={group}
            label={t(label)}
            checked={comments.some(chosen => chosen === group)}
            onChange={isChosen => toggle(group as FlattenGroup, isChosen)}
          />
        ))}
        {someUnseen ? (
          <p>{t('Attention : les commentaires que vous avez masqués à l’écran seront visibles dans la copie.')}</p>
        ) : (
          <p className="hint">
            {t('Un commentaire masqué est retiré sans être dessiné. Les liens ne sont jamais aplatis.')}
          </p>
        )}
      </Section>
      <Section icon="form" title={t('Formulaire')}>
        <Checkbox
          label={t('Champs de formulaire : la valeur saisie reste visible, elle n’est plus modifiable')}
          checked={fields}
          onChange={fields => change({ fields })}
        />
      </Section>
      <Section icon="duplex" title={t('Calques')}>
        <Checkbox label={t('Fusionner les calques')} checked={layers} onChange={layers => change({ layers })} />
        <p className="hint">
          {t(
            'Non coché : les calques restent, on peut encore les afficher ou les masquer. Coché : ce qui est affiché est gardé, ce qui est masqué est supprimé, et il n’y a plus de calques.',
          )}
        </p>
      </Section>
    </Dialog>
  );
}
