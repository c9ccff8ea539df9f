import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { reasonOf } from '../../../../shared/reasonOf';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { tagsVersion } from '../../../state/tags';
import { useAppWindow, useSlice } from '../../../window/hooks';
import { readTags, type TagReading } from './tagReading';

/** Several changes of the document are followed by one reading. */
const PAUSE_MS = 600;

interface Listeners {
  /** The document has changed, and its tags are about to be read anew. */
  onChange(): void;
  tell(sentence: string): void;
}

/** The tags of the document as it is now, and what the panel is busy with: one thing at a time. */
export function useTagReading({ onChange, tell }: Listeners) {
  const app = useAppWindow();
  const version = useSlice(tagsVersion);
  const [reading, setReading] = useState<TagReading | null>(null);
  const [work, setWork] = useState<'reading' | 'changing' | 'searching' | null>('reading');
  /** The reading that was last asked for: only that counts. */
  const present = useRef({ asked: new AbortController(), revision: {} as object });

  const stop = () => present.current.asked.abort();

  async function read() {
    stop();
    const asked = new AbortController();
    const { signal } = asked;
    present.current = { asked, revision: app.get(documentState).revision };
    setWork('reading');
    try {
      const now = await readTags(app, signal);
      if (!signal.aborted) setReading(now);
    } catch (error) {
      if (signal.aborted) return;
      setReading(null);
      tell(t('Lecture des balises impossible : {x}', { x: reasonOf(error) }));
    }
    if (!signal.aborted) setWork(null);
  }

  const start = useEffectEvent(() => void read());
  const follow = useEffectEvent(() => {
    if (present.current.revision === app.get(documentState).revision || work === 'changing') return;
    onChange();
    void read();
  });
  const end = useEffectEvent(stop);
  useEffect(() => {
    start();
    return () => end();
  }, []);
  const first = useRef(version);
  useEffect(() => {
    if (first.current === version) return;
    const timer = setTimeout(() => follow(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [version]);

  return {
    reading,
    work,
    setWork,
    read,
    stop,
    /** Takes the tags that a change has left: they need not be read. */
    take(now: TagReading) {
      present.current.revision = now.revision;
      setReading(now);
    },
  };
}
