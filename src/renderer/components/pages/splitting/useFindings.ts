import { useEffect, useEffectEvent, useState } from 'react';
import type { Findings, SplitChoice, SplitKind } from './splitChoice';
import { textKey } from './TextSearch';
import { usePageLook } from './usePageLook';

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
  const { kind, text, caseSensitive } = choice;
  const [findings, setFindings] = useState<Findings>({});
  const { busy, trouble, look, stop } = usePageLook();

  const find = (finding: (signal: AbortSignal) => Promise<Findings>) =>
    void look(finding, found => setFindings(before => ({ ...before, ...found })));
  const findText = () =>
    find(async signal => ({
      text: { key: textKey(choice), pages: await looks.text(text.trim(), caseSensitive, signal) },
    }));
  const lookFor = useEffectEvent((kind: SplitKind) => {
    if (kind === 'blanks' && !findings.blanks) find(async signal => ({ blanks: await looks.blanks(signal) }));
    if (kind === 'size' && !findings.size) find(async signal => ({ size: await looks.size(signal) }));
    if (kind === 'text' && text.trim() && findings.text?.key !== textKey(choice)) findText();
  });
  const leave = useEffectEvent(stop);
  useEffect(() => {
    lookFor(kind);
    return () => leave();
  }, [kind]);

  return { findings, busy, trouble, findText };
}
