/*
 * Asks for a text and its replacement, runs `replaceEverywhere` over the document and tells what
 * came of it. The run goes through `useDialogWork`, whose `work` is shared by the dialog and the
 * fields. Its outcome lands in `result`, from which the count, the pages left to do by hand and
 * the hint on numbers are shown. The fields keep their values between runs.
 */
import { useState } from 'react';
import { isNumberAtEnd } from '../../../../core/advancedEditor/changes/occurrences';
import { rangeText } from '../../../../core/pages/combining/fileRange';
import { t } from '../../../i18n';
import { Checkbox, Field } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useDialogWork, WorkFields } from '../../kit/dialogs/useDialogWork';
import type { EditorDialogProps } from '../dialogs';
import { type Replaced, replaceEverywhere } from './replaceEverywhere';

/** The dialog stays after each replacement, for the next one. */
export function ReplaceDialog({ onClose }: EditorDialogProps) {
  const [text, setText] = useState('');
  const [by, setBy] = useState('');
  const [matchCase, setMatchCase] = useState(false);
  // Null until a run has ended. That differs from a result with a count of 0, which says that
  // nothing was replaced.
  const [result, setResult] = useState<Replaced | null>(null);
  const work = useDialogWork(t('remplacement'), () => {});

  function replace() {
    // Takes the outcome of the run before off the screen first, so that it can't pass for that of
    // the new one.
    setResult(null);
    // The result is set only after the replacement has resolved; if it throws, `result` stays null
    // and no count is shown. The signal is passed on so that the work can be aborted.
    return work.start(async (app, signal) => setResult(await replaceEverywhere(app, { text, matchCase }, by, signal)));
  }

  // An empty search text disables the answer, while an empty replacement is let through. The hint
  // on numbers needs a finished run with a count of 0, so it doesn't appear while one is still
  // typing the first search.
  return (
    <Dialog
      title={t('Rechercher et remplacer')}
      size="small"
      onClose={onClose}
      closeLabel={t('Fermer')}
      answer={{ label: t('Remplacer tout'), give: replace, disabled: !text }}
      work={work}
      aside={result && <p role="status">{countOf(result)}</p>}
    >
      <WorkFields work={work}>
        <Field label={t('Rechercher')}>
          <input autoFocus value={text} onChange={({ target }) => setText(target.value)} />
        </Field>
        <Field label={t('Remplacer par')}>
          <input value={by} onChange={({ target }) => setBy(target.value)} />
        </Field>
        <Checkbox label={t('Respecter la casse')} checked={matchCase} onChange={setMatchCase} />
      </WorkFields>
      {result && <Left {...result} />}
      {result?.count === 0 && isNumberAtEnd(text) && (
        <p className="hint">{t('Un nombre n’est pas remplacé à l’intérieur d’un nombre plus long.')}</p>
      )}
    </Dialog>
  );
}

/**
 * Text cut by the end of a page was found but not replaced. With a count of 0 and one such page
 * the line therefore says 0 replacements, not that nothing occurs, and agrees with the hint that
 * names the page.
 */
const countOf = ({ count, parted }: Replaced) =>
  count || parted.length ? t('{n} remplacement(s).', { n: count }) : t('Aucune occurrence.');

/** What could not be replaced, and where nothing could be looked for. */
const Left = ({ pictured, parted, unread }: Replaced) => (
  <>
    {parted.length > 0 && (
      <p className="hint">
        {t('Coupé par une fin de page, le texte cherché est resté : corrigez-le à la main, p. {pages}.', {
          pages: rangeText(parted, 0),
        })}
      </p>
    )}
    {pictured > 0 && (
      <p className="hint">
        {t(
          '{n} {n|occurrence|occurrences} dans l’image de pages numérisées : {n|corrigez-la|corrigez-les} avec « Modifier le texte ».',
          { n: pictured },
        )}
      </p>
    )}
    {unread.length > 0 && (
      <p className="hint">
        {t('Pages dont le texte ne peut pas être lu, ou pas en entier : {pages}.', { pages: rangeText(unread, 0) })}
      </p>
    )}
  </>
);
