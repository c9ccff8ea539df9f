import { t } from '../../i18n';
import { unlessAborted } from '../../pdf/workers/unlessAborted';
import { batesChoices, portfoliosAmong } from '../../state/bates/batesDialog';
import { batesFacts } from '../../state/bates/batesFacts';
import type { BatesFile } from '../../state/bates/batesJob';
import type { AppWindow } from '../../window/appWindow';
import { until } from '../../window/slices';
import { ChoiceDialog } from '../kit/dialogs/ChoiceDialog';
import { showPrompt } from '../kit/dialogs/prompts';

/**
 * Whether the PDFs within portfolios are numbered. Only a file that has been read shows that it is one: whoever starts
 * before hasn't seen this choice (`wasOffered`), and is asked. Null when he leaves the question.
 */
export async function settlePortfolios(
  app: AppWindow,
  files: readonly BatesFile[],
  wasOffered: boolean,
  signal: AbortSignal,
): Promise<boolean | null> {
  const areRead = until(app, batesFacts, ({ known }) => files.every(({ location }) => known.has(location)));
  await unlessAborted(signal, areRead);
  const n = portfoliosAmong(files, app.get(batesFacts).known).length;
  const { portfolios } = app.get(batesChoices);
  if (n === 0 || portfolios || wasOffered) return n > 0 && portfolios;

  const answer = await showPrompt<'inside' | 'cover' | null>(done => (
    <ChoiceDialog
      title={t('Porte-documents dans la liste : {n}', { n })}
      text={t('Le résultat reste un porte-documents.')}
      choices={[
        ['inside', t('Numéroter à la suite les PDF qu’ils contiennent')],
        ['cover', t('Numéroter seulement leur page de couverture')],
      ]}
      onChoose={done}
      onClose={() => done(null)}
    />
  ));
  if (answer) app.set(batesChoices, { portfolios: answer === 'inside' });
  return answer && answer === 'inside';
}
