/*
 * Shows the settings of the spelling underline and passes each change on to the shared spelling
 * settings. What is displayed comes from useSpellStore, and every change goes through save, which
 * the dictionaries below receive too, so the component keeps no copy of a setting. Its one local
 * state is whether the free colour field is open.
 */
import { useState } from 'react';
import { t } from '../../../i18n';
import { loadSpellSettings } from '../../../state/spelling/settings';
import { saveSpellSettings } from '../../../state/spelling/speller';
import { useSpellStore } from '../../../state/spelling/useSpellStore';
import { ColorInput } from '../../kit/controls/ColorInput';
import { Checkbox, Row, Select } from '../../kit/controls/fields';
import { Section } from '../../kit/dialogs/Section';
import { Dictionaries } from './Dictionaries';
import { WordLists } from './WordLists';

/**
 * Stands for the free choice within the list alone: it is turned into a real colour before
 * anything is saved.
 */
const OTHER = 'other';
const COLORS = [
  { value: null, label: t('rouge (par défaut)') },
  { value: '#1a5fd6', label: t('bleu') },
  { value: '#1f8a3a', label: t('vert') },
  { value: '#e07000', label: t('orange') },
  { value: '#8a3fcf', label: t('violet') },
  { value: OTHER, label: t('Autre couleur…') },
];
const USUAL_RED = '#d9261c';

export function SpellOptions() {
  const settings = useSpellStore(loadSpellSettings);
  const { asYouType, color } = settings;
  const isListed = COLORS.some(({ value }) => value === color);
  // Can't be derived from the colour alone: someone who opens the free choice while blue is set
  // still has a listed colour, and the list would jump back to blue at once.
  const [picks, setPicks] = useState(!isListed);
  // Reads the settings anew instead of using those of the last render, so that a change made in
  // between isn't overwritten.
  const save = (changed: Partial<typeof settings>) => saveSpellSettings({ ...loadSpellSettings(), ...changed });

  return (
    <Section icon="text" title={t('Vérification orthographique')}>
      <Checkbox
        label={t(
          'Souligner les fautes pendant la frappe (commentaires, champs de formulaire et autres zones de saisie)',
        )}
        checked={asYouType}
        onChange={on => save({ asYouType: on })}
      />
      <Row>
        <Select<string | null>
          label={t('Couleur du soulignement')}
          value={picks || !isListed ? OTHER : color}
          options={COLORS}
          disabled={!asYouType}
          onChange={chosen => {
            setPicks(chosen === OTHER);
            // The free choice starts from the current colour: '#1a5fd6' stays as it is, while
            // null, the default, becomes '#d9261c' so that the field has a colour to show.
            save({ color: chosen === OTHER ? (color ?? USUAL_RED) : chosen });
          }}
        />
        {(picks || !isListed) && (
          <ColorInput
            aria-label={t('Autre couleur du soulignement')}
            value={color ?? USUAL_RED}
            disabled={!asYouType}
            onChange={hex => save({ color: hex })}
          />
        )}
      </Row>
      <Dictionaries settings={settings} onChange={save} />
      <WordLists />
    </Section>
  );
}
