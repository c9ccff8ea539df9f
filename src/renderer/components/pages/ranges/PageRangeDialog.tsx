import { useState } from 'react';
import { mayBeRange, parsePageRange } from '../../../../core/pages/parsePageRange';
import { t } from '../../../i18n';
import { Button } from '../../kit/Button';
import { Dialog } from '../../kit/Dialog';
import { Field, optionsOf, Select } from '../../kit/fields';
import { onEnter } from '../../kit/onEnter';
import { CancelButton, closing, type DialogWork, WorkFields, WorkLine } from '../../kit/useDialogWork';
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
  const [range, setRange] = useState('');
  const [action, setAction] = useState<PageRangeAction>('select');
  const [replaceRange, setReplaceRange] = useState('');
  const pages = parsePageRange(range, pageCount);
  // How many pages that file has shows only once it is chosen.
  const isReadable = mayBeRange(replaceRange);
  const replaces = action === 'replace';
  const isReady = !!pages && (!replaces || isReadable) && !work.running;
  const apply = () => isReady && onApply(pages, action, { replaceRange: replaceRange.trim() });

  const close = closing(work, onClose);
  const footer = (
    <>
      <CancelButton work={work} onClose={onClose} />
      <Button kind="primary" disabled={!isReady} onClick={apply}>
        {replaces ? t('Choisir le PDF…') : action === 'crop' ? t('Recadrer…') : t('Appliquer')}
      </Button>
    </>
  );
  return (
    <Dialog title={t('Étendue de pages')} size="small" footer={footer} onClose={close} onEnter={apply}>
      <WorkFields work={work}>
        <Field
          label={t('Pages')}
          hint={pages ? t('{count} page(s).', { count: pages.length }) : undefined}
          error={range.trim() && !pages ? t('Pages 1 à {pageCount}, par exemple : 3-7, 12, 20-', { pageCount }) : null}
        >
          <input
            type="text"
            autoFocus
            placeholder={t('ex. 3-7, 12, 20-')}
            value={range}
            onChange={({ target }) => setRange(target.value)}
            onKeyDown={onEnter(apply)}
          />
        </Field>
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
            error={isReadable ? null : t('Étendue incompréhensible (exemple : 1-3, 8).')}
          >
            <input
              type="text"
              placeholder={t('toutes les pages')}
              value={replaceRange}
              onChange={({ target }) => setReplaceRange(target.value)}
              onKeyDown={onEnter(apply)}
            />
          </Field>
        )}
      </WorkFields>
      <WorkLine work={work} />
    </Dialog>
  );
}
