import { useState } from 'react';
import { chosenPages, type PageChoice } from '../../../../core/pages/pageChoice';
import { rangeError } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import { Field, optionsOf, Select } from '../../kit/controls/fields';
import { PageFields } from '../../kit/controls/PageFields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { type DialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import type { PageRangeAction } from './applyPageRange';

interface PageRangeDialogProps {
  pageCount: number;
  /** Pages may come from large files: the dialog stays until they are there. */
  work: DialogWork;
  /** `pages` count from 1, in the order typed. `replaceRange` is of the file that replaces them; empty for all of it. */
  onApply(pages: readonly number[], action: PageRangeAction, options: { replaceRange: string }): void;
  onClose(): void;
}

const ACTIONS = optionsOf<PageRangeAction>({
  select: t('Sélectionner'),
  extract: t('Extraire…'),
  delete: t('Supprimer'),
  rotateLeft: t('Faire pivoter à gauche'),
  rotateRight: t('Faire pivoter à droite'),
  rotate180: t('Retourner (180°)'),
  duplicate: t('Dupliquer'),
  replace: t('Remplacer par les pages d’un autre PDF…'),
  crop: t('Recadrer…'),
});

export function PageRangeDialog({ pageCount, work, onApply, onClose }: PageRangeDialogProps) {
  const [choice, setChoice] = useState<PageChoice>({ which: 'range', range: '', parity: 'all' });
  const [action, setAction] = useState<PageRangeAction>('select');
  const [replaceRange, setReplaceRange] = useState('');
  const offer = { pageCount, current: 1, selected: [] };
  const { pages, refusal } = chosenPages(choice, offer);
  const replaces = action === 'replace';
  // How many pages that file has shows only once it is chosen.
  const wrongRange = replaces ? rangeError(replaceRange) : null;

  return (
    <Dialog
      title={t('Étendue de pages')}
      size="small"
      answer={{
        label: replaces ? t('Choisir le PDF…') : action === 'crop' ? t('Recadrer…') : t('Appliquer'),
        give: () => onApply(pages, action, { replaceRange: replaceRange.trim() }),
        refusal: refusal ?? (wrongRange && t('Corrigez les pages indiquées.')),
      }}
      work={work}
      onClose={onClose}
    >
      <WorkFields work={work}>
        <PageFields
          label={t('Pages')}
          offer={offer}
          value={choice}
          onChange={change => setChoice({ ...choice, ...change })}
          choices={{ range: true }}
          autoFocus
        />
        <Field
          label={t('Action')}
          hint={
            action === 'crop'
              ? t('La boîte Recadrer s’ouvre sur ces pages (marges, tracé sur la page, marges blanches).')
              : undefined
          }
        >
          <Select value={action} options={ACTIONS} onChange={setAction} />
        </Field>
        {replaces && (
          <Field
            label={t('Pages du PDF de remplacement')}
            hint={t('Les pages de l’étendue sont retirées ; celles du PDF choisi prennent la place de la première.')}
            error={wrongRange}
          >
            <input
              type="text"
              placeholder={t('toutes les pages')}
              value={replaceRange}
              onChange={({ target }) => setReplaceRange(target.value)}
            />
          </Field>
        )}
      </WorkFields>
    </Dialog>
  );
}
