/*
 * Searches a directory through mocks for someone who has an address but no name, approves what is
 * found, and checks that the changed server and base are remembered.
 */
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { type } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { playWindow } from '../../../../../test/playWindow';
import { changeDirectory, loadDirectory } from '../../../state/signing/directory';
import { DirectorySearch } from './DirectorySearch';

test('someone without a name is found and approved by his address, and the directory is remembered', async () => {
  changeDirectory(() => ({ server: 'annuaire.fr', base: 'dc=fr' }));
  const certificates = [Uint8Array.of(1), Uint8Array.of(2)];
  const ldapSearch = vi.fn(async () => [{ name: '', mail: 'anne@mairie.fr', certificates }]);
  const trustAdd = vi.fn(async () => 2);
  const said: unknown[] = [];
  // Takes the place of the dialog's `tell` and `changing`: it gathers what the work returns
  // instead of showing it.
  const tell = async (work: () => Promise<unknown>) => void said.push(await work());
  const { app } = playWindow([], { ldapSearch, trustAdd });
  const host = draw(app, <DirectorySearch tell={tell} changing={tell} />);
  const press = (label: string) =>
    flushSync(() => [...host.querySelectorAll('button')].find(({ textContent }) => textContent === label)?.click());

  press('Rechercher');
  // The server is filled in but the query is still empty, so the press must do nothing.
  expect(ldapSearch).not.toHaveBeenCalled();
  // An emptied base is a valid one: it must reach the search and the remembered directory as an
  // empty string, not as the former `dc=fr`.
  await type(host.querySelector('[aria-label="Base de recherche"]') as HTMLInputElement, '');
  await type(host.querySelector('[aria-label="Personne à rechercher"]') as HTMLInputElement, 'anne');
  press('Rechercher');
  // `textContent` joins the two paragraphs without a space, hence the 2 right after the address.
  await vi.waitFor(() => expect(host.textContent).toContain('anne@mairie.fr2 certificat(s) public(s)'));
  expect(ldapSearch).toHaveBeenCalledWith('annuaire.fr', '', 'anne');
  expect(loadDirectory()).toEqual({ server: 'annuaire.fr', base: '' });

  press('Approuver');
  await vi.waitFor(() => expect(said).toContain('anne@mairie.fr : 2 certificat(s) approuvé(s).'));
  // `false`: people found in a directory are not approved as roots.
  expect(trustAdd).toHaveBeenCalledWith(certificates, false);
});
