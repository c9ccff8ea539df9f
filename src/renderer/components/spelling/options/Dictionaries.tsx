/*
 * Lets the user tick which spelling dictionaries are used, add new ones from files and remove
 * added ones. The component keeps only the list of added codes and a status message; the choice
 * itself belongs to the settings and goes back through onChange. Until the user has chosen, the
 * ticks show an automatic selection for the language of the interface.
 */
import { useEffect, useState } from 'react';
import { autoSpellDictionaries, BUNDLED_SPELL_DICTIONARIES } from '../../../../core/spelling/dictionaries';
import { dictionaryLabel } from '../../../../core/spelling/dictionaryLabel';
import type { SpellSettings } from '../../../../core/spelling/spellSettings';
import { lang, t } from '../../../i18n';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { restartAdviser } from '../../../text/spelling/askAdviser';
import { askKeeper } from '../../../text/spelling/askKeeper';
import { tryDictionary } from '../../../text/spelling/tryDictionary';
import { useAppWindow } from '../../../window/hooks';
import { pick } from '../../../window/pick';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Row } from '../../kit/controls/fields';
import { askConfirm } from '../../kit/dialogs/prompts';

interface DictionariesProps {
  settings: SpellSettings;
  onChange(changed: Partial<SpellSettings>): void;
}

/** Which ones judge the words: those of the program, and those that the user has added. */
export function Dictionaries({ settings, onChange }: DictionariesProps) {
  const app = useAppWindow();
  const { spellDictionaries } = app.platform;
  const [added, setAdded] = useState<readonly string[]>([]);
  const [said, setSaid] = useState('');
  useEffect(() => {
    // If the list can't be read, the bundled dictionaries are still offered.
    spellDictionaries.list().then(setAdded, () => {});
  }, [spellDictionaries]);

  const available = [...BUNDLED_SPELL_DICTIONARIES, ...added];
  const used = settings.chosen ? settings.dictionaries : autoSpellDictionaries(lang, available);

  function use(code: string, on: boolean) {
    // Filtering the available codes keeps their order and drops codes that no longer exist.
    const dictionaries = available.filter(other => (other === code ? on : used.includes(other)));
    // The last dictionary can't be unticked: with only "fr" in use, switching it off gives an
    // empty list, and the settings stay as they are.
    if (dictionaries.length) onChange({ dictionaries, chosen: true });
  }

  async function add() {
    setSaid('');
    const files = await pick(app).files(
      t('Fichiers du dictionnaire (.aff et .dic)'),
      [{ name: t('Dictionnaires Hunspell'), extensions: ['aff', 'dic'] }],
      true,
    );
    if (!files.length) return;
    setSaid(t('Essai du dictionnaire…'));
    try {
      const chosen = files.map(({ name, bytes }) => ({ name, bytes }));
      // The files are tried before they are stored. A failure jumps to the catch below, so nothing
      // is added and the message is shown.
      if (!(await tryDictionary(chosen))) {
        throw new Error(t('Le correcteur ne peut pas se servir de ce dictionnaire : il n’a pas été ajouté.'));
      }
      const code = await spellDictionaries.add(chosen);
      // Comes after the storing and before the settings change: the code may have been in use
      // already, and what was loaded under it has to give way to the new files.
      await askKeeper('forget', code);
      restartAdviser();
      setAdded(await spellDictionaries.list());
      // Taking the code out before appending it avoids a duplicate when a dictionary is added
      // again: "de", "fr" plus "de" becomes "fr", "de".
      onChange({ dictionaries: [...used.filter(other => other !== code), code], chosen: true });
      setSaid(t('Dictionnaire ajouté et utilisé : {name}.', { name: dictionaryLabel(code) }));
    } catch (error) {
      setSaid(describeLoadError(error));
    }
  }

  async function remove(code: string) {
    const isSure = await askConfirm({
      title: t('Retirer le dictionnaire'),
      message: t('Retirer le dictionnaire « {name} » de ce poste ?', { name: dictionaryLabel(code) }),
      confirm: t('Retirer'),
    });
    if (!isSure) return;
    try {
      await spellDictionaries.remove(code);
      setAdded(await spellDictionaries.list());
      const dictionaries = used.filter(other => other !== code);
      // Removing the last one in use sets chosen to false, which brings back the automatic
      // selection. Otherwise the remaining ones become the user's own choice, even if they were
      // selected automatically before.
      onChange({ dictionaries, chosen: dictionaries.length > 0 });
      setSaid('');
    } catch (error) {
      setSaid(describeLoadError(error));
    }
  }

  return (
    <>
      <p className="hint">
        {t(
          'Dictionnaires utilisés (pendant la frappe et par Vérifier l’orthographe, F7) : un mot est juste si l’un d’eux le connaît.',
        )}
      </p>
      {available.map(code => (
        <Row key={code}>
          <Checkbox label={dictionaryLabel(code)} checked={used.includes(code)} onChange={on => use(code, on)} />
          {added.includes(code) && (
            <Button kind="plain" aria-label={`${t('Retirer…')} ${dictionaryLabel(code)}`} onClick={() => remove(code)}>
              {t('Retirer…')}
            </Button>
          )}
        </Row>
      ))}
      <Row>
        <Button onClick={add}>{t('Ajouter un dictionnaire…')}</Button>
        <span role="status">{said}</span>
      </Row>
      <p className="hint">
        {t(
          'Autres langues : choisissez ensemble les deux fichiers Hunspell du dictionnaire (.aff et .dic, même nom), par exemple ceux de LibreOffice (dossier « share\\extensions\\dict-… »), de Firefox ou de Thunderbird. Ils restent sur ce poste.',
        )}
      </p>
    </>
  );
}
