/*
 * Runs a small server on this machine, opens a form whose button sends to it, and presses that
 * button by keyboard. The program asks before it sends; once it is told to go on, the server must
 * have had exactly one request.
 */
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { text } from 'node:stream/consumers';
import { expect, onTestFinished, test } from 'vitest';
import { handmade } from '../fixtures/handmade';
import { shareProgram } from '../program';
import { temporaryFolder } from '../temporaryFolder';

test('a form is sent to its server by a press of Enter on its button', async () => {
  const asked: string[] = [];
  const server = createServer(async (request, response) => {
    asked.push(`${request.method} ${request.url} ${await text(request)}`);
    response.end();
  }).listen(0, '127.0.0.1');
  onTestFinished(() => void server.close());
  // Port 0 lets the system pick a free one, which is known only once the server listens. The form
  // can't be written before that.
  await once(server, 'listening');
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/f`;

  const path = join(temporaryFolder(), 'demande.pdf');
  const field = (entries: string) => `<</Subtype/Widget/F 4${entries}>>`;
  writeFileSync(
    path,
    handmade('A', {
      nom: field('/FT/Tx/T(nom)/V(Anne)/Rect[20 100 200 120]'),
      envoi: field(`/FT/Btn/Ff 65536/T(Envoi)/Rect[20 50 90 70]/A<</S/SubmitForm/Flags 4/F(${address})>>`),
      A: '/Annots[@nom @envoi]',
      catalog: '/AcroForm<</Fields[@nom @envoi]>>',
    }),
  );
  const program = await shareProgram(path);
  const page = program.firstPage();
  await page.getByRole('button', { name: 'Envoi', exact: true }).press('Enter');
  await program.answer(address, 'Envoyer');
  await page.getByText('Formulaire envoyé à 127.0.0.1').waitFor();
  // The button is a field too, but has no value, so only `nom` is sent.
  expect(asked).toEqual(['POST /f nom=Anne']);
});
