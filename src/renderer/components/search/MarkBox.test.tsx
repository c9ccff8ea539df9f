import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { documentState } from '../../state/document/document';
import { NO_CHOICES, searchState } from '../../state/search/search';
import { MarkBox } from './MarkBox';
import { runSearch } from './runSearch';

test('nothing is redacted before the search has ended: what it still finds would stay readable', async () => {
  const { app, open } = playDocuments();
  await open('/a.pdf', handmade('secret'));
  await runSearch(app, { query: 'secret', choices: NO_CHOICES, forRedaction: true });
  const button = draw(app, <MarkBox forRedaction />).querySelector<HTMLButtonElement>('.primary');
  const redacted = () => app.get(documentState).pages.flatMap(({ redactions }) => redactions);

  flushSync(() => app.set(searchState, { running: new AbortController() }));
  expect(button?.getAttribute('aria-disabled')).toBe('true');
  flushSync(() => app.set(searchState, { running: null }));
  button?.click();
  await vi.waitFor(() => expect(redacted()).toHaveLength(1));
});
