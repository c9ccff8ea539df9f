import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../test/draw';
import { playDocuments } from '../../../../test/playDocuments';
import { searchFor } from '../../state/search/search';
import { SearchPanel } from './SearchPanel';

test('a panel that comes back with the next document leaves the cursor there; who asks for a search gets it', async () => {
  const { app } = playDocuments();
  const answer = draw(app, <input aria-label="Nom" />).querySelector('input');
  answer?.focus();
  draw(app, <SearchPanel />);
  await new Promise(resolve => setTimeout(resolve));
  expect(document.activeElement).toBe(answer);
  flushSync(() => searchFor(app));
  await vi.waitFor(() => expect(document.activeElement?.getAttribute('aria-label')).toBe('Texte à rechercher'));
});
