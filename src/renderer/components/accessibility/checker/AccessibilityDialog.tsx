import './AccessibilityDialog.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { applyCheckOptions, meetsPdfUa } from '../../../../core/checker/checkOptions';
import type { CheckResult, FixKey } from '../../../../core/checker/checkResult';
import { t } from '../../../i18n';
import { Button } from '../../kit/controls/Button';
import { Checkbox, Trouble } from '../../kit/controls/fields';
import { Dialog } from '../../kit/dialogs/Dialog';
import { useAttempt } from '../../kit/dialogs/useAttempt';
import { CheckerOptionsView } from './CheckerOptionsView';
import { CheckLines } from './CheckLines';
import { type CheckerOptions, loadCheckerOptions, saveCheckerOptions } from './checkerOptions';
import { fixableKeys } from './fixes';

export type CheckRun = (
  signal: AbortSignal,
  onProgress: (done: number, total: number) => void,
) => Promise<CheckResult[]>;

interface AccessibilityDialogProps {
  /** Gives the results of all checks. Another function asks for a new check. */
  run: CheckRun;
  /** `language` is that of the text, where it is known. */
  onFix(fix: FixKey, language?: string): Promise<void>;
  /** Whether the document is to declare itself accessible. */
  pdfua: boolean;
  onPdfUa(isDeclared: boolean): void;
  onSaveReport(results: CheckResult[]): void;
  onAttachReport(results: CheckResult[]): void;
  /** What came of the last thing that was done here. */
  said?: string;
  onClose(): void;
}

/** What is done sooner needs no progress. */
const SOON_MS = 1000;

/** After them the user goes on elsewhere. */
const LEADING_AWAY: readonly FixKey[] = ['altText', 'ocr', 'bookmarks'];

export function AccessibilityDialog(props: AccessibilityDialogProps) {
  const { run, onFix, pdfua, onPdfUa, onSaveReport, onAttachReport, said, onClose } = props;
  const [options, setOptions] = useState(loadCheckerOptions);
  const [isChoosing, setChoosing] = useState(options.showAtStart);
  const [results, setResults] = useState<CheckResult[]>();
  const [isBusy, setBusy] = useState(false);
  const [progress, setProgress] = useState<{ value: number; max: number }>();
  const { trouble, attempt } = useAttempt();
  const checking = useRef<AbortController>(undefined);

  const shown = applyCheckOptions(results ?? [], new Set(options.skip));
  const fixable = fixableKeys(shown);
  const isReady = !!results && meetsPdfUa(results);

  /** What is done before fails or ends first. */
  async function check(before: () => unknown = () => {}) {
    checking.current?.abort();
    const own = new AbortController();
    checking.current = own;
    setBusy(true);
    await attempt(async () => {
      try {
        await before();
        own.signal.throwIfAborted();
        const startedAt = performance.now();
        const found = await run(own.signal, (value, max) => {
          const isLong = performance.now() - startedAt > SOON_MS;
          if (isLong && !own.signal.aborted) setProgress({ value, max });
        });
        if (!own.signal.aborted) setResults(found);
      } catch (error) {
        // Another check has taken its place, or the dialog is gone.
        if (!own.signal.aborted) throw error;
      }
    });
    if (checking.current !== own) return;
    setBusy(false);
    setProgress(undefined);
  }

  const mend = (key: FixKey) => onFix(key, results?.find(({ fix }) => fix === key)?.language);

  async function fix(key: FixKey) {
    if (!LEADING_AWAY.includes(key)) return check(() => mend(key));
    setBusy(true);
    await attempt(() => onFix(key));
    setBusy(false);
  }

  const fixAll = () =>
    check(async () => {
      for (const key of fixable) await mend(key);
    });

  const begin = useEffectEvent(() => {
    if (!options.showAtStart) void check();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: another `run` is another document
  useEffect(() => {
    begin();
    return () => checking.current?.abort();
  }, [run]);

  function changeOptions(changed: CheckerOptions) {
    setOptions(changed);
    saveCheckerOptions(changed);
  }

  function checkChosen() {
    setChoosing(false);
    void check();
  }

  const optionsFooter = (
    <>
      <span className="spacer" />
      {results ? (
        <Button onClick={() => setChoosing(false)}>{t('Retour aux résultats')}</Button>
      ) : (
        <Button onClick={onClose}>{t('Annuler')}</Button>
      )}
      <Button kind="primary" disabled={isBusy} onClick={checkChosen}>
        {t('Vérifier')}
      </Button>
    </>
  );
  const resultsFooter = (
    <>
      {/* The results are long: below them it would not be seen. */}
      <div className="checker-said">
        <Trouble>{trouble}</Trouble>
        <p role="status">{!trouble && said}</p>
      </div>
      <Button disabled={!results || isBusy} onClick={() => onSaveReport(shown)}>
        {t('Enregistrer le rapport…')}
      </Button>
      <Button disabled={!results || isBusy} onClick={() => onAttachReport(shown)}>
        {t('Joindre le rapport au document')}
      </Button>
      <span className="spacer" />
      <Button title={t('Contrôles à faire, options au démarrage')} disabled={isBusy} onClick={() => setChoosing(true)}>
        {t('Options…')}
      </Button>
      <Button disabled={isBusy} onClick={() => check()}>
        {t('Revérifier')}
      </Button>
      <Button onClick={onClose}>{t('Fermer')}</Button>
    </>
  );

  return (
    <Dialog
      title={t('Vérifier l’accessibilité')}
      size="medium"
      onClose={onClose}
      onEnter={isChoosing ? checkChosen : onClose}
      footer={isChoosing ? optionsFooter : resultsFooter}
    >
      {isChoosing ? (
        <CheckerOptionsView options={options} onChange={changeOptions} />
      ) : (
        <>
          <p role="status" className="checker-summary">
            {isBusy && !results ? t('Vérification du document…') : results && summaryOf(shown)}
          </p>
          {progress && <progress aria-label={t('Avancement')} {...progress} />}
          {results && (
            <>
              {fixable.length > 0 && (
                <Button disabled={isBusy} onClick={fixAll}>
                  {t('Tout corriger')}
                </Button>
              )}
              <CheckLines results={shown} isBusy={isBusy} onFix={fix} />
              <Checkbox
                label={
                  <>
                    {t('Déclarer le document conforme PDF/UA-1 à l’enregistrement')}
                    {!isReady && <span className="hint"> {t('— corrigez d’abord les points non conformes')}</span>}
                  </>
                }
                disabled={!isReady}
                checked={pdfua && isReady}
                onChange={onPdfUa}
              />
            </>
          )}
        </>
      )}
    </Dialog>
  );
}

function summaryOf(results: readonly CheckResult[]) {
  const count = (status: CheckResult['status']) => results.filter(result => result.status === status).length;
  return [
    `${count('fail')} ${t('non conforme(s)')}`,
    `${count('warning')} ${t('à surveiller')}`,
    `${count('ok')} ${t('conforme(s)')}`,
    `${count('info')} ${t('information(s)')}`,
  ].join(' · ');
}
