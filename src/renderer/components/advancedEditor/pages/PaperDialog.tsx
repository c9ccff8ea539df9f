import { useState } from 'react';
import { PAPER_SIZES } from '../../../../core/advancedEditor/additions/paper';
import type { Size } from '../../../../core/geometry/geometry';
import { inMillimetres } from '../../../../core/geometry/lengths';
import { t } from '../../../i18n';
import { anchorPage } from '../../../state/advancedEditor/editorUi';
import { useAppWindow } from '../../../window/hooks';
import { Checkbox, Field, FieldGroup, RadioGroup, Select } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import type { EditorDialogProps } from '../dialogs';
import { currentSections, type PaperScope, setPaper, sheetOf } from './paper';

const FORMATS = PAPER_SIZES.map(({ id, label, width, height }) => ({
  value: id,
  label: `${t(label)} (${inMillimetres(width, height)})`,
}));

/** In points: sizes that differ by less are the same paper. */
const SAME = 2;

/** In either orientation. */
function formatOf({ width, height }: Size) {
  const [shorter, longer] = [Math.min(width, height), Math.max(width, height)];
  const isIt = (paper: Size) => Math.abs(paper.width - shorter) < SAME && Math.abs(paper.height - longer) < SAME;
  return PAPER_SIZES.find(isIt) ?? PAPER_SIZES[0];
}

export function PaperDialog({ onClose }: EditorDialogProps) {
  const app = useAppWindow();
  const [present] = useState(() => sheetOf(app, app.get(anchorPage)?.id));
  const [format, setFormat] = useState<string>(formatOf(present).id);
  const [isWide, setWide] = useState(present.width > present.height);
  const [scope, setScope] = useState<PaperScope>('page');
  const { labels, current } = app.get(currentSections);

  function apply() {
    const { width, height } = PAPER_SIZES.find(({ id }) => id === format) ?? PAPER_SIZES[0];
    onClose();
    setPaper(app, isWide ? { width: height, height: width } : { width, height }, scope);
  }

  return (
    <Dialog
      title={t('Format de papier')}
      size="small"
      onClose={onClose}
      answer={{ label: t('Appliquer'), give: apply }}
    >
      <Field label={t('Format')}>
        <Select value={format} options={FORMATS} onChange={setFormat} autoFocus />
      </Field>
      <RadioGroup
        label={t('Orientation')}
        value={isWide}
        options={[
          { value: false, label: t('Portrait') },
          { value: true, label: t('Paysage') },
        ]}
        onChange={setWide}
      />
      {labels.length > 1 ? (
        <FieldGroup label={t('Pages concernées')}>
          <RadioGroup<PaperScope>
            label={t('Pages concernées')}
            value={scope}
            options={[
              { value: 'page', label: t('Page courante') },
              { value: 'section', label: t('Pages de la section ({section})', { section: labels[current] ?? '' }) },
              { value: 'all', label: t('Toutes les pages') },
            ]}
            onChange={setScope}
          />
        </FieldGroup>
      ) : (
        <Checkbox
          label={t('Toutes les pages (sinon la page courante)')}
          checked={scope === 'all'}
          onChange={all => setScope(all ? 'all' : 'page')}
        />
      )}
      <p className="hint">
        {t(
          'Le coin haut gauche de la page ne bouge pas : le contenu reste à sa place, les marges droite et basse changent.',
        )}
      </p>
    </Dialog>
  );
}
