/*
 * Shows the personal dictionary and lets words be added and removed. The words come from the
 * spelling store, and only the one being typed is local state. Adding and removing both hand a
 * whole new list to `setPersonalDictionary` and never change the current array.
 */
import './PersonalWords.css';
import { useState } from 'react';
import { t } from '../../../i18n';
import { personalDictionary } from '../../../state/spelling/settings';
import { setPersonalDictionary } from '../../../state/spelling/speller';
import { useSpellStore } from '../../../state/spelling/useSpellStore';
import { Button, IconButton } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';

/** The words that neither the check of recognised text nor the speller marks. */
export function PersonalWords() {
  const personal = useSpellStore(personalDictionary);
  const [word, setWord] = useState('');
  // Trimmed once, for the check as well as for the list: « Orbenval » typed with spaces around it
  // is added without them, and spaces alone give an empty text, which blocks both the button and
  // the Enter key.
  const added = word.trim();
  // Doesn't check for an empty word itself; its two callers do.
  function add() {
    setPersonalDictionary([...personal, added]);
    setWord('');
  }
  return (
    <div className="personal-words">
      <p className="hint">
        {t(
          'Dictionnaire personnel ({n} {n|mot|mots}) : noms propres, termes de la collectivité. Ces mots ne sont plus signalés, ni par le vérificateur de l’OCR, ni par l’orthographe.',
          { n: personal.length },
        )}
      </p>
      <Row>
        <input
          aria-label={t('Ajouter un mot (ex. Orbenval)')}
          placeholder={t('Ajouter un mot (ex. Orbenval)')}
          value={word}
          onChange={event => setWord(event.target.value)}
          onKeyDown={event => {
            // While an input method is composing, Enter confirms the composition and must not add
            // a half-typed word.
            if (event.key === 'Enter' && !event.nativeEvent.isComposing && added) add();
          }}
        />
        <Button disabled={!added} onClick={add}>
          {t('Ajouter')}
        </Button>
      </Row>
      {personal.length > 0 && (
        <ul>
          {personal.map(w => (
            <li key={w}>
              {w}
              <IconButton
                icon="dismiss"
                label={t('Retirer « {w} » du dictionnaire personnel', { w })}
                onClick={() => setPersonalDictionary(personal.filter(other => other !== w))}
              />
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}
