/*
 * Edits the stamp that a batch puts on its files: which one, where, how large and on which pages.
 * The draft is held in two halves, the picked stamp and its placement, which are joined and
 * checked at each render. The parent hears of it only through « Appliquer », or through « Retirer
 * », which gives null; closing in another way leaves its value as it was.
 */
import { useState } from 'react';
import { type BatchStamp, DEFAULT_BATCH_STAMP, stampLabel, stampPageIndexes } from '../../../../core/batch/stamp';
import { UNIT_SHORT } from '../../../../core/geometry/lengths';
import { clamp } from '../../../../shared/clamp';
import { t } from '../../../i18n';
import { useOfferedStamps } from '../../../state/stamps/offeredStamps';
import { PositionGrid } from '../../decorations/PositionGrid';
import { Button } from '../../kit/controls/Button';
import { Field, FieldGroup, RadioGroup, Row, Select, Trouble } from '../../kit/controls/fields';
import { LengthInput } from '../../kit/controls/LengthInput';
import { NumberField } from '../../kit/controls/NumberField';
import { Dialog } from '../../kit/dialogs/Dialog';
import { StampPreview } from '../../kit/pages/StampPreview';
import { useMeasureUnit } from '../../kit/useMeasureUnit';

interface BatchStampDialogProps {
  /**
   * Gives the fields their starting state, which useState reads at the first render only: a later
   * change of this prop doesn't replace what is being edited. Null starts from
   * DEFAULT_BATCH_STAMP, and « Retirer » is not offered.
   */
  value: BatchStamp | null;
  /** Null when nothing is to be stamped. */
  onApply(stamp: BatchStamp | null): void;
  onClose(): void;
}

/**
 * In percent, and used when the size field gives 0 or no number. Other entries are held between 25
 * and 400: 10 becomes 25, 900 becomes 400.
 */
const USUAL_SCALE = 100;

/** A stamp that comes on pages of every file. */
export function BatchStampDialog({ value, onApply, onClose }: BatchStampDialogProps) {
  const [place, setPlace] = useState<Omit<BatchStamp, 'preset'>>(value ?? DEFAULT_BATCH_STAMP);
  const [picked, setPicked] = useState(value?.preset);
  const unit = useMeasureUnit();
  const offered = useOfferedStamps(picked);
  // Until the user picks one, the first offered stamp counts as chosen. When none is offered this
  // is undefined and so is `stamp`, in which case the dialog shows its refusal and `give` does
  // nothing.
  const preset = picked ?? offered[0];
  const { position, margin, scale, pages, range } = place;
  // Builds on the `place` of the current render, so changes that belong together must go in one
  // call. The range field sends `pages` and `range` at once for that reason: of two calls in one
  // event, the second would undo the first.
  const change = (changed: Partial<typeof place>) => setPlace({ ...place, ...changed });
  // `preset` comes last on purpose. `place` may still carry the preset of the original value,
  // which its type leaves out, and the picked one has to win over it.
  const stamp = preset && { ...place, preset };
  // Tried on a document of one page only to learn whether the pages can be understood, since the
  // real page counts differ from file to file. A falsy result alone counts as wrong; an empty list
  // is truthy and passes.
  const isWrong = !!stamp && !stampPageIndexes(stamp, 1);

  function apply(stamp: BatchStamp | null) {
    onApply(stamp);
    onClose();
  }

  return (
    <Dialog
      title={t('Apposer un tampon')}
      size="small"
      onClose={onClose}
      answer={{
        label: t('Appliquer'),
        give: () => stamp && apply(stamp),
        refusal: !stamp && t('Créez d’abord un tampon dans « Mes tampons ».'),
        disabled: isWrong,
      }}
      aside={value && <Button onClick={() => apply(null)}>{t('Retirer')}</Button>}
    >
      <p className="hint">
        {t(
          'Le tampon est posé comme un commentaire, comme à la main ; un tampon daté porte la date du traitement et votre nom.',
        )}
      </p>
      <Row>
        <Select
          label={t('Tampon')}
          value={preset?.id}
          options={offered.map(preset => {
            const label = stampLabel(preset);
            return { value: preset.id, label: preset.image ? t('{label} (image)', { label }) : label };
          })}
          onChange={id => setPicked(offered.find(stamp => stamp.id === id))}
        />
        {preset && <StampPreview stamp={preset} />}
      </Row>
      <Row>
        <FieldGroup label={t('Position')}>
          <PositionGrid label={t('Position')} value={position} onChange={position => change({ position })} />
        </FieldGroup>
        <Field label={t('Marge ({unit})', { unit: UNIT_SHORT[unit] })}>
          <LengthInput
            base="mm"
            suffix={false}
            min={0}
            max={100}
            value={margin}
            onChange={margin => change({ margin })}
          />
        </Field>
        <Field label={t('Taille (%)')}>
          <NumberField
            step={5}
            value={scale}
            onChange={scale => change({ scale: scale ? clamp(scale, 25, 400) : USUAL_SCALE })}
          />
        </Field>
      </Row>
      <RadioGroup<BatchStamp['pages']>
        label={t('Pages')}
        value={pages}
        options={[
          { value: 'first', label: t('Première page') },
          { value: 'last', label: t('Dernière page') },
          { value: 'all', label: t('Toutes les pages') },
          {
            value: 'range',
            label: t('Pages'),
            beside: (
              <input
                type="text"
                className="page-range"
                aria-label={t('Plage de pages')}
                aria-invalid={isWrong}
                placeholder={t('ex. 1, 3-5')}
                value={range}
                onClick={() => change({ pages: 'range' })}
                onChange={({ target }) => change({ pages: 'range', range: target.value })}
              />
            ),
          },
        ]}
        onChange={pages => change({ pages })}
      />
      <Trouble>{isWrong && t('Pages incomprises : écrivez par exemple 1, 3-5.')}</Trouble>
    </Dialog>
  );
}
