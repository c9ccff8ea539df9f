/*
 * Tries the address field of the settings server and the watching of that server in a played
 * window. The first test types addresses and compares the field with what is stored; the second
 * starts the watch several times and counts the calls to the platform.
 */
import { expect, test, vi } from 'vitest';
import { type } from '../../../../test/answer';
import { draw } from '../../../../test/draw';
import { playWindow } from '../../../../test/playWindow';
import { changeServerSettings, loadServerSettings } from '../../state/protection/settingsServer';
import { SettingsServer } from './SettingsServer';
import { watchServer } from './watchServer';

/**
 * Zero hours stands for a check at each start.
 */
const usual = { hours: 0, signedOnly: true };

test('an address that the user does not allow gives way to the one before', async () => {
  const allowSettingsFrom = vi.fn(async (address: string) => address.endsWith('oui'));
  const { app } = playWindow([], { allowSettingsFrom });
  const host = draw(app, <SettingsServer />);
  const field = host.querySelector('input') as HTMLInputElement;
  // The rows build on each other: the refused second address has to give way to the one that the
  // first row stored.
  for (const [typed, kept] of [
    [' http://a.fr/oui ', 'http://a.fr/oui'],
    ['http://b.fr/non', 'http://a.fr/oui'],
    ['', ''],
  ] as const) {
    field.focus();
    await type(field, typed);
    field.blur();
    await vi.waitFor(() => expect([field.value, loadServerSettings().address]).toEqual([kept, kept]));
  }
  // Two calls for three rows: an emptied field is stored without a question.
  expect(allowSettingsFrom).toHaveBeenCalledTimes(2);
});

test('of all tabs, the primary one alone asks the server, once after each start', async () => {
  const fetchSettings = vi.fn().mockRejectedValue(new Error('le serveur répond 404'));
  // The first start finds itself in a tab that isn't primary, the later ones in the primary one.
  const isPrimaryTab = vi.fn(async () => true).mockResolvedValueOnce(false);
  const { app, said } = playWindow([], { fetchSettings, isPrimaryTab });
  changeServerSettings(() => ({ address: 'http://a.fr', ...usual }));
  const leaving = new AbortController();
  const start = () => watchServer(app, leaving.signal);
  start();
  await vi.waitFor(() => expect(isPrimaryTab).toHaveBeenCalledTimes(1));
  start();
  await vi.waitFor(() => expect(said()).toBe('Paramètres de protection du serveur : Échec : le serveur répond 404.'));
  start();
  leaving.abort();
  // The third start is aborted in the same turn, before it has asked for the primary tab or the
  // server.
  expect([fetchSettings.mock.calls.length, isPrimaryTab.mock.calls.length]).toEqual([1, 2]);
});
