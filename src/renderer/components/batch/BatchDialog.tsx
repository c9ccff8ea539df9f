/*
 * Shows the batch dialog through its three phases: setup, running and finished. The files, the
 * choices and the run live in slices, which the parts read and write instead of passing values to
 * each other; the dialog itself holds only matters of display and whether a check is under way.
 * The start button settles the numbers and gathers warnings, then either puts these in the run
 * slice or starts the work. The phase picks the footer and locks the settings once setup is over.
 */
import './BatchDialog.css';
import { type ReactNode, useEffect, useState } from 'react';
import type { BatchChoices, BatchSequence } from '../../../core/batch/sequence';
import { t } from '../../i18n';
import {
  askedAnew,
  batchChoices,
  batchFiles,
  batchRefusal,
  batchRun,
  batchWork,
  beginBatch,
  closeBatch,
  countSteps,
  NOTHING_ASKED,
  toRun,
} from '../../state/batch/batch';
import { settleNumbers } from '../../state/batch/batchNumbers';
import { batchView, showsPreview, staysOnTop } from '../../state/batch/batchSettings';
import { batchWarnings } from '../../state/batch/batchWarnings';
import { keyOf } from '../../state/batch/fileList';
import { startBatch } from '../../state/batch/startBatch';
import { useAppWindow, useSlice } from '../../window/hooks';
import { RunningFooter } from '../files/list/RunningFooter';
import { useFileDrops } from '../files/list/useAdding';
import { Button } from '../kit/controls/Button';
import { Checkbox, Row } from '../kit/controls/fields';
import { useStored } from '../kit/controls/optionControls';
import { Dialog } from '../kit/dialogs/Dialog';
import { askConfirm } from '../kit/dialogs/prompts';
import { Section } from '../kit/dialogs/Section';
import { askRepeated } from './askRepeated';
import { BatchMessages } from './BatchMessages';
import { DestinationFields } from './DestinationFields';
import { FilesBar, FilesSection } from './FilesSection';
import { JournalDialog } from './JournalDialog';
import { OperationsSection } from './operations/OperationsSection';
import { EXTENSIONS } from './pickFiles';
import { BatchFilePreview } from './preview/BatchFilePreview';
import { FinishedFooter } from './RunFooter';
import { FormatField, SavingSection } from './SavingSection';
import { SequencePicker } from './sequences/SequencePicker';

export default function BatchDialog() {
  const app = useAppWindow();
  // Only the side effect matters, not the state. An initializer runs during the first render,
  // before the slices below are read, so the first picture already shows what beginBatch has set
  // up; an effect would come after it.
  useState(() => beginBatch(app));
  const phase = useSlice(batchRun, ({ phase }) => phase);
  const isWarned = useSlice(batchRun, ({ warnings }) => !!warnings);
  const refusal = useSlice(batchRefusal);
  const { length } = useSlice(toRun);
  const hasFiles = useSlice(batchFiles, ({ files }) => files.length > 0);
  const [view, setView] = useStored(batchView.load, batchView.save);
  const [hasPreview, setPreview] = useStored(showsPreview.load, showsPreview.save);
  const [hasJournal, setJournal] = useState(false);
  const [isChecking, setChecking] = useState(false);
  // Drops are taken during setup only: later the list belongs to a run.
  const drops = useFileDrops(batchWork, phase === 'setup', EXTENSIONS);
  const isWhole = view === 'complete';

  async function check() {
    // Keeps the start button disabled while the checks wait, so that a second click does not begin
    // another run.
    setChecking(true);
    // The user can be asked something here, through askRepeated. A negative result ends the check
    // with neither warnings nor a run.
    const isSettled = await settleNumbers(app, askRepeated);
    const warnings = isSettled ? await batchWarnings(app) : [];
    setChecking(false);
    if (!isSettled) return;
    // With even one warning nothing starts here: the list goes into the run slice, isWarned turns
    // true, and the start button stays disabled as long as the warnings are there.
    if (warnings.length) app.set(batchRun, { warnings, message: '' });
    else await startBatch(app);
  }

  async function leave() {
    // Read at the moment of leaving, as the phase may have changed since the last render.
    const { phase, stop } = app.get(batchRun);
    // During a run, closing only asks the work to stop; the dialog stays open.
    if (phase === 'running') return stop?.();
    // There is little to lose with 0 or 1 file, or after a run, so the dialog closes at once. With
    // 2 files in setup it asks first.
    const isUnused = phase === 'finished' || app.get(batchFiles).files.length < 2;
    const question = {
      title: t('Abandonner ce traitement ?'),
      message: t('La liste des fichiers et les réglages choisis seront perdus.'),
      confirm: t('Abandonner'),
      cancel: t('Continuer'),
    };
    if (isUnused || (await askConfirm(question))) closeBatch(app);
  }

  const openJournal = () => setJournal(true);
  // The number in the label is the length of toRun, which need not be that of the whole list.
  const answer = {
    label: t('Lancer le traitement ({length})', { length }),
    give: check,
    refusal,
    disabled: isWarned || isChecking,
    byButton: true,
  };
  // Typed over the phases, so a phase added without an entry here does not compile.
  const footers: Record<typeof phase, ReactNode> = {
    setup: undefined,
    running: <RunningFooter work={batchWork} />,
    finished: <FinishedFooter onJournal={openJournal} onClose={leave} />,
  };

  return (
    <div {...drops}>
      <Dialog
        title={t('Traitement par lots')}
        size={isWhole ? 'large' : 'medium'}
        className={`batch batch-${phase}`}
        stays={hasFiles}
        onClose={leave}
        answer={answer}
        aside={<Button onClick={openJournal}>{t('Journal…')}</Button>}
        footer={footers[phase]}
      >
        <ViewBar isWhole={isWhole} onView={() => setView(isWhole ? 'reduite' : 'complete')}>
          <Checkbox label={t('Aperçu des fichiers')} checked={hasPreview} onChange={setPreview} />
        </ViewBar>
        {isWhole && phase === 'setup' && <Sequences />}
        <FilesBar />
        <div className={isWhole ? 'batch-panes' : 'batch-stack'}>
          <div className="batch-files">
            <FilesSection />
          </div>
          {hasPreview && <Preview />}
          <fieldset className="unframed" disabled={phase !== 'setup'}>
            {isWhole ? <AllSettings /> : <FewSettings />}
          </fieldset>
        </div>
        <BatchMessages />
      </Dialog>
      {hasJournal && <JournalDialog onClose={() => setJournal(false)} />}
    </div>
  );
}

function Preview() {
  // The selection is a key as keyOf makes it, not a file. It serves both to find the file and to
  // look up its page range; when no file matches, the preview gets undefined.
  const { files, ranges, selected = '' } = useSlice(batchFiles);
  return <BatchFilePreview file={files.find(file => keyOf(file) === selected)} range={ranges.get(selected)} />;
}

interface ViewBarProps {
  isWhole: boolean;
  onView(): void;
  children: ReactNode;
}

function ViewBar({ isWhole, onView, children }: ViewBarProps) {
  const { platform } = useAppWindow();
  const [isOnTop, setOnTop] = useStored(staysOnTop.load, staysOnTop.save);
  // A stored choice takes effect as soon as the dialog opens. The cleanup runs when the box is
  // unticked and when the dialog goes away, so the window does not stay above the others
  // afterwards.
  useEffect(() => {
    if (!isOnTop) return;
    platform.batch.setAlwaysOnTop(true);
    return () => platform.batch.setAlwaysOnTop(false);
  }, [platform, isOnTop]);
  return (
    <Row>
      {isWhole && (
        <p className="hint batch-intro">
          {t(
            'Applique les mêmes opérations à plusieurs fichiers à la fois. Les fichiers d’origine ne sont jamais modifiés.',
          )}
        </p>
      )}
      {children}
      <Checkbox
        label={t('Toujours visible')}
        title={t(
          'La fenêtre reste au-dessus des autres programmes tant que cette boîte est ouverte (pour y glisser des fichiers depuis l’Explorateur).',
        )}
        checked={isOnTop}
        onChange={setOnTop}
      />
      <Button
        title={
          isWhole
            ? t('Seulement les fichiers, le format et la destination (les autres réglages restent appliqués)')
            : t('Tous les réglages : opérations, séquences, enregistrement')
        }
        onClick={onView}
      >
        {isWhole ? t('Vue réduite') : t('Vue complète')}
      </Button>
    </Row>
  );
}

function Sequences() {
  const app = useAppWindow();
  function pick(choices: BatchChoices, { protect, sign }: BatchSequence) {
    app.set(batchChoices, choices);
    // Starting from NOTHING_ASKED resets what was asked for an earlier sequence; only protect and
    // sign are taken from the one picked.
    app.set(askedAnew, { ...NOTHING_ASKED, protect, sign });
  }
  return <SequencePicker value={useSlice(batchChoices)} onPick={pick} />;
}

function AllSettings() {
  const app = useAppWindow();
  const choices = useSlice(batchChoices);
  const change = (changed: Partial<BatchChoices>) => app.set(batchChoices, changed);
  return (
    <div className="batch-settings">
      <OperationsSection value={choices} onChange={change} />
      <Section icon="save" title={t('Enregistrement')}>
        <SavingSection />
      </Section>
    </div>
  );
}

function FewSettings() {
  // Steps chosen in the full view still apply while they are out of sight. With 2 of them the hint
  // says so and gives the number; with 0 it points to the full view.
  const n = countSteps(useSlice(batchChoices));
  return (
    <div className="batch-few">
      <FormatField />
      <DestinationFields />
      <p className="hint">
        {n > 0
          ? t('{n} opération(s) réglée(s) en vue complète s’appliquent aussi.', { n })
          : t('Les opérations se choisissent en vue complète.')}
      </p>
    </div>
  );
}
