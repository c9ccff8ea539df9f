import './StatusBar.css';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { displaySize } from '../../../core/geometry/pageSize';
import { t } from '../../i18n';
import { sizeIn } from '../../pdf/opening/source';
import { documentState, sourceLookup } from '../../state/document/document';
import { mainArea } from '../../state/frame/frame';
import { busy, type Progress, setStatus, status, statusDetail, statusLine } from '../../state/frame/status';
import { useAppWindow, useSlice } from '../../window/hooks';
import { cancelActions } from '../../window/runner';
import { classes } from '../kit/classes';
import { Button } from '../kit/controls/Button';
import { buttonBar } from '../kit/controls/buttonBar';
import { SourcePage } from '../kit/pages/PageCanvas';
import { useMeasure } from '../kit/useMeasure';
import { PageNavigation } from './PageNavigation';
import { ZoomControls } from './ZoomControls';

const BAR_HEIGHT = 26;
const PREVIEW_HEIGHT = 22;

export function StatusBar() {
  const hasPages = useSlice(documentState, ({ pages }) => pages.length > 0);
  const isCovered = useSlice(mainArea) === 'backstage';
  return (
    <footer className="status-bar" {...buttonBar('horizontal')}>
      <Message />
      {hasPages && !isCovered && (
        <>
          <PageNavigation />
          <ZoomControls />
        </>
      )}
    </footer>
  );
}

/** Whoever looks at the page first must find it still there. */
const readingSeconds = (sentence: string) => 8 + Math.ceil(sentence.length / 15);

function Message() {
  const app = useAppWindow();
  const line = useSlice(statusLine);
  const detail = useSlice(statusDetail);
  const progress = useSlice(status, ({ progress }) => progress);
  const stays = useSlice(status, ({ stays }) => stays);
  const isBusy = useSlice(busy);
  const sentence = useRef<HTMLParagraphElement>(null);
  // A second line lies over the pages. The panels make room for it: buttons stand at their foot.
  useMeasure(
    () => [sentence.current],
    () => {
      const rise = stays && line ? (sentence.current?.offsetHeight ?? 0) - BAR_HEIGHT : 0;
      document.documentElement.style.setProperty('--notice-rise', `${Math.max(rise, 0)}px`);
    },
  );

  useEffect(() => {
    if (!line || stays || isBusy) return;
    let secondsLeft = readingSeconds(line);
    const clock = setInterval(() => {
      // A message goes only while it can be read, and not from under the pointer that asks for the whole of a long one.
      if (document.hidden || sentence.current?.matches(':hover')) return;
      if (--secondsLeft <= 0) setStatus(app, '');
    }, 1000);
    return () => clearInterval(clock);
  }, [app, line, stays, isBusy]);

  return (
    <div className="status-message">
      {/* A screen reader hears the result, and not every step on the way. */}
      <p
        ref={sentence}
        role="status"
        className={classes(stays && !!line && 'notice')}
        aria-busy={!!progress}
        title={stays ? undefined : line}
      >
        {line}
      </p>
      {progress && (
        <>
          {typeof progress.label === 'string' && <Preview {...progress} />}
          <progress aria-label={t('Avancement')} value={progress.done} max={Math.max(progress.total, 1)} />
          <Button kind="plain" onClick={() => cancelActions(app)}>
            {t('Annuler')}
          </Button>
        </>
      )}
      <span className="hint" title={detail}>
        {detail}
      </span>
    </div>
  );
}

/** Drawing each page would take longer than most work on it. */
const PREVIEW_MS = 1000;

/** The page that is being worked on, where the steps are the document's pages. */
function Preview({ done, total }: Progress) {
  const [index, setIndex] = useState(0);
  const follow = useEffectEvent(() => setIndex(Math.min(done, total - 1)));
  useEffect(() => {
    const clock = setInterval(() => follow(), PREVIEW_MS);
    return () => clearInterval(clock);
  }, []);
  const page = useSlice(documentState, ({ pages }) => (pages.length === total ? pages[index] : undefined));
  const source = useSlice(sourceLookup)(page?.sourceId ?? '');
  const size = page && sizeIn(source, page);
  if (!source || !size) return null;
  const scale = PREVIEW_HEIGHT / displaySize(size, page.rotation).height;
  return (
    <div className="status-preview" title={`${t('Page')} ${index + 1}`}>
      <SourcePage key={page.id} page={page} source={source} scale={scale} minor />
    </div>
  );
}
