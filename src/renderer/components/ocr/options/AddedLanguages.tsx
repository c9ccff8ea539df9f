/*
 * Lists the languages that the user has added, and adds or removes their files through the
 * platform. `add` handles the picked files in turn, refreshes the language list once, then reports
 * additions and refusals together. What is on screen is derived from `useOcrLanguages` at each
 * render, so both `add` and `remove` have to refresh that list for their effect to show.
 */
import './AddedLanguages.css';
import { useState } from 'react';
import { BUNDLED_OCR_LANGUAGES, ocrLanguageName } from '../../../../core/ocr/languages/ocrLanguages';
import { t } from '../../../i18n';
import { refreshOcrLanguages } from '../../../pdf/ocr/languages';
import { describeLoadError } from '../../../pdf/opening/describeLoadError';
import { useAppWindow } from '../../../window/hooks';
import { pick } from '../../../window/pick';
import { Button, IconButton } from '../../kit/controls/Button';
import { Row } from '../../kit/controls/fields';
import { useOcrLanguages } from '../../kit/ocrLanguages/OcrLanguageSelect';

const namesOf = (codes: readonly string[]) => codes.map(ocrLanguageName).join(', ');

/** The language files that the user adds to those of the program. */
export function AddedLanguages() {
  const app = useAppWindow();
  const { ocrLanguages } = app.platform;
  // Bundled languages are left out, and so get no button to remove them.
  const added = useOcrLanguages().filter(code => !BUNDLED_OCR_LANGUAGES.includes(code));
  const [said, setSaid] = useState<readonly string[]>([]);

  async function add() {
    setSaid([]);
    const files = await pick(app).files(
      t('Fichier de langue de Tesseract'),
      [{ name: t('Fichiers de langue de Tesseract'), extensions: ['traineddata', 'gz'] }],
      true,
    );
    const kept: string[] = [];
    const refused: string[] = [];
    // The `try` is inside the loop, so a refused file doesn't stop those after it: with fra
    // refused and pol accepted, `kept` is ['pol'] and `refused` has one sentence.
    for (const { name, bytes } of files) {
      try {
        // What is kept is the language code that the platform answers with, not the name of the
        // file.
        kept.push(await ocrLanguages.add(name, bytes));
      } catch (error) {
        refused.push(t('{name} : {error}', { name, error: describeLoadError(error) }));
      }
    }
    // If nothing was picked or everything was refused, the list is as it was. Otherwise it is
    // refreshed before the message appears.
    if (kept.length) await refreshOcrLanguages();
    setSaid([...(kept.length ? [t('Langue ajoutée : {names}.', { names: namesOf(kept) })] : []), ...refused]);
  }

  async function remove(code: string) {
    // A language that is still there stays in the list.
    await ocrLanguages.remove(code).catch(() => {});
    // Reached after a failed removal too, since the `catch` above swallows the error; the list
    // then shows what is really there.
    await refreshOcrLanguages();
  }

  return (
    <div className="added-languages">
      <p className="hint">
        {t('Langues fournies : {names}.', { names: namesOf(BUNDLED_OCR_LANGUAGES) })}{' '}
        {t(
          'Toute autre langue de Tesseract s’ajoute par son fichier (par exemple « pol.traineddata » pour le polonais, modèles LSTM des dossiers « tessdata_best » ou « tessdata_fast »).',
        )}
      </p>
      <Row>
        <Button onClick={add}>{t('Ajouter une langue…')}</Button>
        <div role="status">
          {said.map(sentence => (
            <p key={sentence}>{sentence}</p>
          ))}
        </div>
      </Row>
      {added.length > 0 && (
        <ul>
          {added.map(code => {
            const name = ocrLanguageName(code);
            return (
              <li key={code}>
                {name} ({code})
                <IconButton
                  icon="dismiss"
                  label={t('Retirer la langue « {name} »', { name })}
                  onClick={() => remove(code)}
                />
              </li>
            );
          })}
        </ul>
      )}
    </div>
  );
}
