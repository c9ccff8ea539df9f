import { RemoveDoneButton } from '../files/list/RemoveDoneButton';
import './bates.css';
import { useState } from 'react';
import { firstPrinted } from '../../../core/bates/firstPrinted';
import { t } from '../../i18n';
import { without } from '../../state/batch/fileList';
import {
  batesChoices,
  batesFiles,
  batesRun,
  batesWork,
  forgetBates,
  STARTING_BATES,
} from '../../state/bates/batesDialog';
import type { AppWindow } from '../../window/appWindow';
import { useAppWindow, useSlice } from '../../window/hooks';
import { HeaderFooterDialog } from '../decorations/headerFooter/HeaderFooterDialog';
import { RunningFooter } from '../files/list/RunningFooter';
import { useFileDrops } from '../files/list/useAdding';
import { Button } from '../kit/controls/Button';
import { Dialog } from '../kit/dialogs/Dialog';
import { askConfirm } from '../kit/dialogs/prompts';
import type { PageDialogProps } from '../kit/dialogs/whileOpen';
import { BatesFiles, FilesBar, PDF_ONLY } from './BatesFiles';
import { BatesPreview } from './BatesPreview';
import { BatesResult } from './BatesResult';
import { OutputSection } from './OutputSection';
import { PlanSection } from './PlanSection';
import { usePlan } from './usePlan';
import { usePortfolios } from './usePortfolios';
import { useStart } from './useStart';

export default function BatesDialog({ onClose }: PageDialogProps) {
  const app = useAppWindow();
  const choices = useSlice(batesChoices);
  const phase = useSlice(batesRun, ({ phase }) => phase);
  const report = useSlice(batesRun, ({ report }) => report);
  const isReportShown = useSlice(batesRun, ({ isReportShown }) => isReportShown);
  const message = useSlice(batesRun, ({ message }) => message);
  const { files, selected } = useSlice(batesFiles);
  const [isSetting, setSetting] = useState(false);
  const plan = usePlan();
  const hasPortfolios = usePortfolios().length > 0;
  const isRunning = phase === 'running';
  const start = useStart(plan, hasPortfolios);
  const drops = useFileDrops(batesWork, !isRunning, PDF_ONLY);

  function refusal() {
    if (files.length === 0) return t('Ajoutez des fichiers.');
    if (!firstPrinted(plan.settings, [Number.POSITIVE_INFINITY]))
      return t('Aucun numéro à imprimer : voir Paramètres…');
    return choices.sameFolder || choices.folder ? '' : t('Choisissez le dossier de destination.');
  }

  const n = files.length;
  return (
    <div {...drops}>
      <Dialog
        title={t('Numérotation Bates de plusieurs fichiers')}
        size="large"
        className="bates"
        stays={n > 0}
        onClose={() => leave(app, onClose)}
        closeLabel={phase === 'finished' ? t('Fermer') : undefined}
        answer={{ label: t('Numéroter ({n} fichier(s))', { n }), give: start, refusal: refusal(), byButton: true }}
        aside={report && <AfterJob />}
        footer={isRunning ? <RunningFooter work={batesWork} doing={t('Numérotation en cours…')} /> : undefined}
      >
        <p className="hint">
          {t(
            'Les pages des fichiers sont numérotées à la suite, dans l’ordre de la liste. Les fichiers d’origine ne sont jamais modifiés.',
          )}
        </p>
        <FilesBar />
        <div className="bates-panes">
          <BatesFiles />
          <fieldset className="unframed" disabled={isRunning}>
            <div className="bates-settings">
              <PlanSection plan={plan} onSettings={() => setSetting(true)} />
              <OutputSection settings={plan.settings} />
            </div>
          </fieldset>
          <BatesPreview
            files={files}
            index={Math.max(
              0,
              files.findIndex(({ location }) => location === selected),
            )}
            settings={plan.settings}
            shrink={choices.shrink}
            portfolios={choices.portfolios && hasPortfolios}
          />
        </div>
        {message && <p role="status">{message}</p>}
      </Dialog>
      {isSetting && (
        <HeaderFooterDialog
          title={t('Paramètres de la numérotation Bates')}
          value={choices.settings}
          onApply={settings => app.set(batesChoices, { settings: settings ?? STARTING_BATES })}
          onClose={() => setSetting(false)}
        />
      )}
      {report && isReportShown && (
        <BatesResult report={report} onClose={() => app.set(batesRun, { isReportShown: false })} />
      )}
    </div>
  );
}

/** Ends a job that is running, and asks before a list is lost that has not been worked on. */
async function leave(app: AppWindow, onClose: () => void) {
  const { phase, stop, statuses } = app.get(batesRun);
  if (phase === 'running') return stop?.();
  const { files } = app.get(batesFiles);
  const question = {
    title: t('Abandonner cette numérotation ?'),
    message: t('La liste des fichiers et les réglages choisis seront perdus.'),
    confirm: t('Abandonner'),
    cancel: t('Continuer'),
  };
  const isUnused = files.length < 2 || files.every(({ location }) => statuses.has(location));
  if (!isUnused && !(await askConfirm(question))) return;
  onClose();
  forgetBates(app);
}

function AfterJob() {
  const app = useAppWindow();
  const { files } = useSlice(batesFiles);
  const statuses = useSlice(batesRun, ({ statuses }) => statuses);
  const isDone = (key: string) => statuses.get(key)?.state === 'done';
  const count = files.filter(({ location }) => isDone(location)).length;
  return (
    <>
      <Button onClick={() => app.set(batesRun, { isReportShown: true })}>{t('Résultat…')}</Button>
      {count > 0 && count < files.length && (
        <RemoveDoneButton onClick={() => app.set(batesFiles, without(app.get(batesFiles), isDone))} />
      )}
    </>
  );
}
