/*
 * Edits the Bates counters of the draft, one at a time. `draft.counter` is the index of the
 * counter shown: the tabs change it, and the fields write to that counter through `changeCounter`.
 * Counters and texts live in the settings, so adding, removing and inserting all send a whole new
 * draft to `onChange`. Only whether the fold is open is kept here.
 */
import { useState } from 'react';
import { batesNumber, hasBates, withoutBates } from '../../../../core/decorations/bates';
import {
  addCounter,
  batesToken,
  changeCounter,
  countersOf,
  removeLastCounter,
} from '../../../../core/decorations/draft/counters';
import { isLinked, type Slot } from '../../../../core/decorations/draft/draft';
import { insertToken } from '../../../../core/decorations/draft/texts';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Fold } from '../../kit/controls/Fold';
import { Field, Row } from '../../kit/controls/fields';
import { NumberField } from '../../kit/controls/NumberField';
import { TabList } from '../../kit/dialogs/Tabs';
import type { EditingProps } from './editing';

/** Larger numbers are no longer counted one by one. */
const LAST_NUMBER = 999_999_999_999_999;

/**
 * `slot` is used only by the insert button, which puts the token into the text that had the focus
 * last.
 */
export function CounterFields({ draft, onChange, slot }: EditingProps & { slot: Slot }) {
  // At least one counter is expected, as `counters[0]` is read below without a check.
  const counters = countersOf(draft.settings);
  // Also decides what the fold gets as `set`: the number of each counter for page 1, or nothing
  // when no Bates number is used.
  const isUsed = hasBates(draft.settings);
  // Taken from `isUsed` at the first drawing only. Inserting or removing a Bates number later
  // leaves the fold as the user has it.
  const [open, setOpen] = useState(isUsed);
  // An index past the end shows the first counter. A suffix is optional: an absent one shows as an
  // empty field, and emptying the field stores undefined again.
  const { prefix, start, digits, suffix = '' } = counters[draft.counter] ?? counters[0];
  // The button that inserts this token appears from the second counter on, when the index is above
  // 0; the token of the first is among the buttons of `BandGrid`.
  const token = batesToken(draft.counter);
  // Takes just the changed part, such as `{ digits: 4 }`; the draft tells `changeCounter` which
  // counter is meant. Its type is read from that function, so the two stay in step.
  const change = (part: Parameters<typeof changeCounter>[1]) => onChange(changeCounter(draft, part));

  return (
    <Fold
      className="bates-counters"
      title={t('Numérotation Bates ({token})', { token: '{bates}' })}
      set={isUsed ? counters.map(counter => batesNumber(counter, 1)) : []}
      open={open}
      onOpen={setOpen}
    >
      {counters.length > 1 && (
        <TabList
          label={t('Compteurs Bates')}
          current={String(draft.counter)}
          tabs={counters.map((_, index) => [
            String(index),
            `${t('Compteur {n}', { n: index + 1 })} ${batesToken(index)}`,
          ])}
          onChange={index => onChange({ ...draft, counter: Number(index) })}
        />
      )}
      <Row>
        <Field label={t('Préfixe')}>
          <input type="text" value={prefix} onChange={({ target }) => change({ prefix: target.value })} />
        </Field>
        <Field label={t('Premier numéro')}>
          <NumberField min={0} max={LAST_NUMBER} value={start} onChange={start => change({ start })} />
        </Field>
        <Field label={t('Chiffres')}>
          <NumberField min={1} max={15} value={digits} onChange={digits => change({ digits })} />
        </Field>
        <Field label={t('Suffixe')}>
          <input type="text" value={suffix} onChange={({ target }) => change({ suffix: target.value || undefined })} />
        </Field>
      </Row>
      <Row>
        <Button
          title={t("Retirer {bates} de tous les textes ; le reste de l'en-tête et du pied de page est gardé.")}
          onClick={() => onChange({ ...draft, settings: withoutBates(draft.settings) })}
        >
          {t('Retirer le numéro Bates')}
        </Button>
        <Button
          title={t('Un autre compteur, avec ses propres réglages, à placer où vous voulez ({bates2}, {bates3}…).')}
          onClick={() => onChange(addCounter(draft))}
        >
          {t('Ajouter un compteur')}
        </Button>
        {counters.length > 1 && (
          <Button
            title={t('Retire le dernier compteur ; son jeton est retiré des textes.')}
            onClick={() => onChange(removeLastCounter(draft))}
          >
            {t('Retirer le dernier compteur')}
          </Button>
        )}
        {draft.counter > 0 && (
          <Button disabled={isLinked(draft)} onClick={() => onChange(insertToken(draft, slot, token))}>
            {t('Insérer {token}', { token })}
          </Button>
        )}
      </Row>
    </Fold>
  );
}
