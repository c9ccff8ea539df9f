import { useEffect, useEffectEvent, useState } from 'react';
import type { SamplePage, WantedPage } from '../../../core/bates/openNumbered';
import type { PageSize } from '../../../core/geometry/pageSize';
import { createQueue } from '../../../shared/queue';
import { t } from '../../i18n';
import { numberedFiles } from '../../pdf/bates/numberedFiles';
import { describeLoadError } from '../../pdf/opening/describeLoadError';
import { type EngineDocument, enginePage, sizeOfPage, startPdf } from '../../pdf/opening/engine';
import { noteBatesFacts } from '../../state/bates/batesFacts';
import type { BatesFile } from '../../state/bates/batesJob';
import { useAppWindow } from '../../window/hooks';

export interface ShownSample extends Pick<SamplePage, 'inside'> {
  file: BatesFile;
  wanted: WantedPage;
  /** A document with this page alone. */
  pdf: EngineDocument;
  size: PageSize;
  end(): void;
}

/** Of an image: nobody sees more here. */
const MOST_PIXELS = 4_000_000;

/**
 * A page as the job will write it, built and drawn in workers. The file is read once, and again with each of `changes`;
 * the last page stays until the next one is there.
 */
export function useSamplePage(file: BatesFile | undefined, changes: number, wanted: WantedPage | undefined) {
  const app = useAppWindow();
  const [work] = useState(() => ({ files: numberedFiles(), inTurn: createQueue() }));
  /** The file that can be asked for its pages, until the signal ends. */
  const [opened, setOpened] = useState<{ file: BatesFile; signal: AbortSignal }>();
  const [shown, setShown] = useState<ShownSample>();
  const [trouble, setTrouble] = useState('');
  useEffect(() => () => work.files.end(), [work]);
  useEffect(() => () => shown?.end(), [shown]);

  const open = useEffectEvent(async (file: BatesFile, signal: AbortSignal) => {
    try {
      const read = await app.platform.readFile(file.location);
      const facts = await work.files.open({ ...read, name: file.name }, signal);
      noteBatesFacts(app, file.location, facts);
      setOpened({ file, signal });
    } catch (error) {
      if (!signal.aborted) noteBatesFacts(app, file.location, { pages: 0, trouble: describeLoadError(error) });
    }
  });
  const location = file?.location;
  // biome-ignore lint/correctness/useExhaustiveDependencies: a file that has changed is read again
  useEffect(() => {
    if (!file) return;
    const leaving = new AbortController();
    void open(file, leaving.signal);
    return () => leaving.abort();
  }, [location, changes]);

  const draw = useEffectEvent(async ({ file, signal }: NonNullable<typeof opened>, wanted: WantedPage) => {
    const { bytes, inside } = await work.files.page(wanted, signal);
    const { pdf, destroy } = await startPdf(bytes, undefined, { signal, shared: true, maxImagePixels: MOST_PIXELS });
    const end = () => void destroy();
    const size = sizeOfPage(await enginePage(pdf, 0));
    if (size) return { file, wanted, pdf, size, end, ...(inside && { inside }) };
    end();
    throw new Error(t('Cette page n’a pas pu être affichée.'));
  });
  const key = JSON.stringify(wanted);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is wanted may be another object at each display
  useEffect(() => {
    if (!opened || !wanted) return;
    let isOver = false;
    setTrouble('');
    work
      .inTurn(async () => {
        // A slider asks for more than can be drawn.
        if (isOver || opened.signal.aborted) return;
        const drawn = await draw(opened, wanted);
        if (isOver) drawn.end();
        else setShown(drawn);
      })
      .catch(error => isOver || setTrouble(describeLoadError(error)));
    return () => {
      isOver = true;
    };
  }, [opened, key]);
  return { shown, trouble };
}
