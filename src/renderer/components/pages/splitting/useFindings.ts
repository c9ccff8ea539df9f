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
 * What is known of the pages. They are looked at once for each kind, when it is chosen; for another text, when `findText`
 * is called. The look ends with the dialog, or when another kind is chosen.
 */
export function useFindings(choice: SplitChoice, looks: PageLooks) {
  const { kind } = choice;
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

  const findText = () =>
    look(async signal => {
      const pages = await looks.text(choice.text.trim(), choice.caseSensitive, signal);
      return { text: { key: textKey(choice), pages } };
    });
  const lookFor = useEffectEvent((kind: SplitKind) => {
    if (kind === 'blanks' && !findings.blanks) void look(async signal => ({ blanks: await looks.blanks(signal) }));
    if (kind === 'size' && !findings.size) void look(async signal => ({ size: await looks.size(signal) }));
    if (kind === 'text' && choice.text.trim() && findings.text?.key !== textKey(choice)) void findText();
  });
  useEffect(() => {
    lookFor(kind);
    return () => {
      ending.current?.abort();
      setBusy(false);
      setTrouble('');
    };
  }, [kind]);

  return { findings, busy, trouble, findText };
}
