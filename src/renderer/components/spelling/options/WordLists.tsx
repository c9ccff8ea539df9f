/*
 * Edits two word lists, the personal dictionary and the excluded words, with one set of controls.
 * The lists live in the spelling state; the component holds only which of them is shown, which
 * word is selected and what is typed. Add, modify and delete each build a complete new list and
 * hand it to change, which stores it and brings selection and input in line.
 */
import './WordLists.css';
import { useState } from 'react';
import { t } from '../../../i18n';
import { excludedWords, personalDictionary } from '../../../state/spelling/settings';
import { setExcludedWords, setPersonalDictionary } from '../../../state/spelling/speller';
import { useSpellStore } from '../../../state/spelling/useSpellStore';
import { Button } from '../../kit/controls/Button';
import { RadioGroup, Select } from '../../kit/controls/fields';

const readLists = () => ({ personal: personalDictionary(), excluded: excludedWords() });

/** The words that the user has added, and those that he always wants to see marked. */
export function WordLists() {
  const lists = useSpellStore(readLists);
  const [shown, setShown] = useState<keyof typeof lists>('personal');
  const [selected, setSelected] = useState<string>();
  const [text, setText] = useState('');
  const words = lists[shown];
  // What counts as the word everywhere below, so that an input of spaces alone adds nothing.
  const typed = text.trim();

  // Replaces the shown list as a whole. After adding or modifying, the new word is selected and
  // the input emptied. Deleting passes no selection, so the input keeps its text, and a word
  // deleted by mistake can be added again at once.
  function change(next: readonly string[], selection?: string) {
    const store = shown === 'personal' ? setPersonalDictionary : setExcludedWords;
    store(next);
    setSelected(selection);
    if (selection) setText('');
  }
  const add = () => change([...words, typed], typed);

  return (
    <>
      <div className="labelled">
        {t('Dictionnaire personnel')}
        <RadioGroup<keyof typeof lists>
          label={t('Dictionnaire personnel')}
          value={shown}
          options={[
            { value: 'personal', label: t('mots ajoutés ({n})', { n: lists.personal.length }) },
            { value: 'excluded', label: t('mots exclus ({n}), toujours signalés', { n: lists.excluded.length }) },
          ]}
          onChange={list => {
            // The selected word belongs to the list that is left, so it is dropped. The typed text
            // stays and can be added to the other list.
            setShown(list);
            setSelected(undefined);
          }}
        />
      </div>
      <div className="spell-words">
        <Select<string | undefined>
          aria-label={shown === 'personal' ? t('Mots ajoutés') : t('Mots exclus')}
          size={6}
          value={selected}
          options={words.map(word => ({ value: word, label: word }))}
          onChange={word => {
            setSelected(word);
            // Puts the word into the input, where it can be corrected: the modify button stays
            // disabled until the text differs from the selected word.
            setText(word ?? '');
          }}
        />
        <div>
          <input
            aria-label={t('Mot à ajouter ou nouvelle écriture')}
            placeholder={t('Mot')}
            value={text}
            onChange={event => setText(event.target.value)}
            onKeyDown={event => {
              // Enter also confirms a composition, as in Japanese input, and must not add the word
              // then. The key doesn't pass through the disabled button either, hence the check for
              // an empty text.
              if (event.key === 'Enter' && !event.nativeEvent.isComposing && typed) add();
            }}
          />
          <Button disabled={!typed} onClick={add}>
            {t('Ajouter')}
          </Button>
          <Button
            disabled={!selected || !typed || typed === selected}
            onClick={() =>
              change(
                words.map(word => (word === selected ? typed : word)),
                typed,
              )
            }
          >
            {t('Modifier')}
          </Button>
          <Button disabled={!selected} onClick={() => change(words.filter(word => word !== selected))}>
            {t('Supprimer')}
          </Button>
        </div>
      </div>
    </>
  );
}
