import type { Off } from '../../../shared/signal';
import type { MarkedRects } from '../../state/redaction/redaction';
import type { SelectedText } from '../kit/pageText/selectedText';

export interface SelectedOnPage extends MarkedRects, Pick<SelectedText, 'rotation'> {}

const ASKED = 'ostrel:texte-par-page';

/** What is selected on each page. A selection that goes on from one to the next belongs to several layers. */
export function selectedOnPages(): SelectedOnPage[] {
  const found: SelectedOnPage[] = [];
  dispatchEvent(new CustomEvent(ASKED, { detail: found }));
  return found;
}

/** A layer tells what is selected on its page. */
export function tellSelected(find: () => SelectedOnPage | undefined): Off {
  const listening = new AbortController();
  const tell = (event: Event) => {
    const selected = find();
    if (selected) (event as CustomEvent<SelectedOnPage[]>).detail.push(selected);
  };
  addEventListener(ASKED, tell, { signal: listening.signal });
  return () => listening.abort();
}
