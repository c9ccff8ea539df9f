import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { describeLoadError } from '../../../pdf/describeLoadError';
import { type Findings, type SplitChoice, type SplitKind, textKey } from './splitChoice';

/** How the pages are looked at. Each look ends once its signal is aborted. */
export interface PageLooks {
  blanks(signal: AbortSignal): Promise<Findings['blanks']>;
  size(signal: AbortSignal): Promise<Findings['size']>;
  text(text: string, caseSensitive: boolean, signal: AbortSignal): Promise<readonly number[]>;
}

/**
 * What is known of the pages. Blank pages and sizes are looked for when their kind is chosen, a text when `findText` is
 * called, each once; the look ends with the dialog, or when another kind is chosen.
 */
export function useFindings(kind: SplitKind, looks: PageLooks) {
  const [findings, setFindings] = useState<Findings>({});
  const [busy, setBusy] = useState(false);
  const [trouble, setTrouble] = useState('');
  const ending = useRef<AbortController>(undefined);

  async function look(find: (signal: AbortSignal) => Promise<Findings>) {
    ending.current?.abort();
    const own = new AbortController();
    ending.current = own;
    setBusy(true);
    setTrouble('');
    try {
      const found = await find(own.signal);
      if (!own.signal.aborted) setFindings(before => ({ ...before, ...found }));
    } catch (error) {
      if (!own.signal.aborted) setTrouble(describeLoadError(error));
    }
    if (!own.signal.aborted) setBusy(false);
  }

  const lookFor = useEffectEvent((kind: SplitKind) => {
    if (kind === 'blanks' && !findings.blanks) void look(async signal => ({ blanks: await looks.blanks(signal) }));
    if (kind === 'size' && !findings.size) void look(async signal => ({ size: await looks.size(signal) }));
  });
  useEffect(() => {
    lookFor(kind);
    return () => {
      ending.current?.abort();
      setBusy(false);
      setTrouble('');
    };
  }, [kind]);

  const findText = (choice: Pick<SplitChoice, 'text' | 'caseSensitive'>) =>
    look(async signal => {
      const pages = await looks.text(choice.text.trim(), choice.caseSensitive, signal);
      return { text: { key: textKey(choice), pages } };
    });
  return { findings, busy, trouble, findText };
}
