import { useState } from 'react';
import { type LayerEdit, type LayerFact, USAGES, type Usage, type UsageState } from '../../../core/document/layer';
import { compact } from '../../../shared/compact';
import { t, ts } from '../../i18n';
import { Checkbox, Field, optionsOf, Select } from '../kit/controls/fields';
import { Dialog } from '../kit/dialogs/Dialog';
import { selectOnEntry } from '../kit/keys/focus';

export interface LayerProperties {
  /** As the panel shows it. */
  name: string;
  fileName: string;
  facts: LayerFact;
  edit: LayerEdit;
}

interface LayerPropertiesDialogProps extends LayerProperties {
  /** Null where the layer is as its file has it. */
  onApply(edit: LayerEdit | null): void;
  onClose(): void;
}

const STATES = [
  { value: true, label: t('Affiché') },
  { value: false, label: t('Masqué') },
];

const usageLabels: Record<Usage, { title: string; options: ReturnType<typeof optionsOf<'' | UsageState>> }> = {
  view: {
    title: ts('Affichage', 'Affichage (à l’écran)'),
    options: optionsOf({ '': t('Visible s’il est affiché'), ON: t('Toujours visible'), OFF: t('Jamais visible') }),
  },
  print: {
    title: t('Impression'),
    options: optionsOf({ '': t('Imprimé s’il est affiché'), ON: t('Toujours imprimé'), OFF: t('Jamais imprimé') }),
  },
  export: {
    title: t('Export'),
    options: optionsOf({ '': t('Exporté s’il est affiché'), ON: t('Toujours exporté'), OFF: t('Jamais exporté') }),
  },
};

export function LayerPropertiesDialog({ name, fileName, facts, edit, onApply, onClose }: LayerPropertiesDialogProps) {
  const [typed, setTyped] = useState(name);
  const [initial, setInitial] = useState(edit.initial ?? facts.initial);
  const [locked, setLocked] = useState(edit.locked ?? facts.locked);
  const [usages, setUsages] = useState<Record<Usage, UsageState | null>>(() => {
    const present = (usage: Usage) => (edit[usage] === undefined ? (facts[usage] ?? null) : edit[usage]);
    return { view: present('view'), print: present('print'), export: present('export') };
  });
  const newName = typed.trim();

  function apply() {
    const changed = USAGES.filter(usage => usages[usage] !== (facts[usage] ?? null));
    const next = compact({
      mergeInto: edit.mergeInto,
      flatten: edit.flatten,
      name: newName === fileName ? undefined : newName,
      initial: initial === facts.initial ? undefined : initial,
      locked: locked === facts.locked ? undefined : locked,
      ...Object.fromEntries(changed.map(usage => [usage, usages[usage]])),
    });
    onApply(Object.keys(next).length ? next : null);
  }
  return (
    <Dialog
      title={t('Propriétés du calque')}
      size="small"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: apply, refusal: !newName && t('Donnez un nom au calque.') }}
    >
      <Field label={t('Nom')}>
        <input autoFocus value={typed} onFocus={selectOnEntry} onChange={({ target }) => setTyped(target.value)} />
      </Field>
      <Field label={t('État à l’ouverture du document')}>
        <Select value={initial} options={STATES} onChange={setInitial} />
      </Field>
      {USAGES.map(usage => (
        <Field key={usage} label={usageLabels[usage].title}>
          <Select
            value={usages[usage] ?? ''}
            options={usageLabels[usage].options}
            onChange={state => setUsages({ ...usages, [usage]: state || null })}
          />
        </Field>
      ))}
      <Checkbox
        label={t('Verrouillé (son affichage ne se change pas dans les lecteurs)')}
        checked={locked}
        onChange={setLocked}
      />
      <p className="hint">
        {t(
          'Écrit dans le fichier à l’enregistrement ; l’affichage, l’impression et l’export imposés sont suivis par les lecteurs PDF.',
        )}
      </p>
    </Dialog>
  );
}
