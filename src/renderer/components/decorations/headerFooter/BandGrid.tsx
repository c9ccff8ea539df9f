/*
 * Edits the header and footer texts of the section that the draft has selected. What is shown is
 * worked out from the draft on each drawing, and each edit hands a draft made by a core function
 * to `onChange`, so no state is kept here. A text that gets the focus reports its slot to the
 * dialog: clicking a token button moves the focus away, and the slot still tells where the token
 * goes.
 */
import { Fragment } from 'react';
import { batesToken, countersOf } from '../../../../core/decorations/draft/counters';
import {
  type HeaderFooterDraft,
  isLinked,
  type Slot,
  shownBands,
  shownTexts,
} from '../../../../core/decorations/draft/draft';
import { insertToken, setText, setVariant } from '../../../../core/decorations/draft/texts';
import { TEMPLATE_TOKENS } from '../../../../core/decorations/templates';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, type Option, RadioGroup, Row } from '../../kit/controls/fields';
import type { EditingProps } from './editing';

const SLOT_LABELS = { left: t('Gauche'), center: t('Centre'), right: t('Droite') };
/**
 * The literal types let a side serve as key of the labels and of a band's texts, and as part of a
 * `Slot`.
 */
const SIDES = ['left', 'center', 'right'] as const;
const BANDS = [
  { band: 'header', label: t('En-tête') },
  { band: 'footer', label: t('Pied de page') },
] as const;

interface BandGridProps extends EditingProps {
  /** Where the buttons put their tokens: the text that had the focus last. */
  slot: Slot;
  /**
   * Called on focus, also by a read-only text, so a slot can be chosen before its section is
   * unlinked.
   */
  onSlot(slot: Slot): void;
}

/** The texts of a section, with those of its first page and of its even pages. */
export function BandGrid({ draft, onChange, slot, onSlot }: BandGridProps) {
  const { variant } = draft;
  // A linked section shows texts that belong to the section before it. So its inputs are
  // read-only, and the check boxes and token buttons are disabled. The choice of variant stays
  // open, since it only changes which texts are looked at.
  const linked = isLinked(draft);
  const texts = shownTexts(draft);
  const bands = shownBands(draft);
  // The general tokens come first, then one for each further Bates counter. `slice(1)` drops the
  // first counter and makes the index start again at 0: the second counter gets index 0, hence
  // `batesToken(1)` and the label number 2.
  const tokens: { token: string; label: string }[] = [
    ...TEMPLATE_TOKENS.map(({ token, label }) => ({ token, label: t(label) })),
    ...countersOf(draft.settings)
      .slice(1)
      .map((_, index) => ({ token: batesToken(index + 1), label: t('Numéro Bates {n}', { n: index + 2 }) })),
  ];
  // What the usual texts are for depends on the others: the odd pages once even pages have their
  // own, otherwise the pages that follow the first. While this is the only option, no radio group
  // is drawn.
  const variants: Option<HeaderFooterDraft['variant']>[] = [
    { value: 'usual', label: texts.evenPages ? t('Pages impaires') : t('Pages suivantes') },
  ];
  // A variant without texts falls back to the usual one, so that the radio group has an option to
  // mark: 'evenPages' in a section with no even texts gives 'usual'.
  const chosen: HeaderFooterDraft['variant'] = variant !== 'usual' && texts[variant] ? variant : 'usual';
  // Put in front, while even pages go to the end, so the options read first, usual, even.
  if (texts.firstPage) variants.unshift({ value: 'firstPage', label: t('Première page') });
  if (texts.evenPages) variants.push({ value: 'evenPages', label: t('Pages paires') });

  return (
    <>
      <Row>
        <Checkbox
          label={
            draft.section < 0
              ? t('Texte différent sur la première page')
              : t('Texte différent sur la première page de la section')
          }
          checked={!!texts.firstPage}
          disabled={linked}
          onChange={on => onChange(setVariant(draft, 'firstPage', on))}
        />
        <Checkbox
          label={t('Pages paires différentes')}
          title={t(
            "Recto verso, reliure : numéro à l'extérieur de chaque page (à gauche sur les paires, à droite sur les impaires).",
          )}
          checked={!!texts.evenPages}
          disabled={linked}
          onChange={on => onChange(setVariant(draft, 'evenPages', on))}
        />
      </Row>
      {variants.length > 1 && (
        <RadioGroup
          label={t('Pages')}
          value={chosen}
          options={variants}
          onChange={variant => onChange({ ...draft, variant })}
        />
      )}
      {linked && (
        <p className="hint">
          {t(
            'Section liée à la précédente : ses textes sont ceux de la section précédente. Décochez « Lier à la précédente » pour les changer.',
          )}
        </p>
      )}
      <div className="band-grid">
        <span />
        {SIDES.map(side => (
          <span key={side}>{SLOT_LABELS[side]}</span>
        ))}
        {BANDS.map(({ band, label }) => (
          <Fragment key={band}>
            <span>{label}</span>
            {SIDES.map(side => (
              <input
                key={side}
                type="text"
                spellCheck
                aria-label={`${label} ${SLOT_LABELS[side]}`}
                readOnly={linked}
                value={bands[band][side]}
                onFocus={() => onSlot({ band, side })}
                onChange={({ target }) => onChange(setText(draft, { band, side }, target.value))}
              />
            ))}
          </Fragment>
        ))}
      </div>
      <Row className="token-buttons">
        {t('Insérer :')}
        {tokens.map(({ token, label }) => (
          <Button key={token} title={token} disabled={linked} onClick={() => onChange(insertToken(draft, slot, token))}>
            {label}
          </Button>
        ))}
      </Row>
    </>
  );
}
