import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import type { Desktop } from '../../../../bridge/contract';
import type { DocumentSource } from '../../../pdf/opening/source';
import type { AppWindow } from '../../../window/appWindow';
import { saveCleaned } from '../../cleaning/saveCleaned';
import { extractPages } from '../../pages/extracting/extractPages';
import { savePrintLayout } from '../../printing/savePrintLayout';
import { applyRedactions } from '../../redaction/applyRedactions';
import { writeNow } from './autoSave';
import { save } from './save';

const plan = handmade('A B', {
  catalog: '/OCProperties<</OCGs[@owners]/D<<>>>>',
  owners: '<</Type/OCG/Name(Owners)>>',
  resources: '<</Font<</F @font>>/Properties<</O @owners>>>>',
  Atext: '<<>> stream /OC /O BDC BT /F 20 Tf 20 150 Td (Dupont) Tj ET EMC BT /F 20 Tf 20 50 Td (street) Tj ET',
});

/** With the layer hidden by hand: the file itself shows it. */
async function play(members: Partial<Desktop> = {}) {
  const played = playDocuments([], members);
  await played.open('/plan.pdf', plan);
  const config = () => (played.state().sources[0] as DocumentSource).contentConfig;
  for (const [id] of await config()) (await config()).setVisibility(id, false);
  return { ...played, isShown: async () => Array.from(await config(), ([, { visible }]) => visible) };
}

const told = 'Des calques masqués restent dans le fichier, et chacun peut les afficher : « Owners ».';
const extract = { pages: [1], remove: false, open: false, separate: false };

test.each<[string, (app: AppWindow) => Promise<unknown>, tells: boolean]>([
  ['saved under another name', app => save(app, 'saveAs'), true],
  ['extracted', app => app.run('extraction', app => extractPages(app, extract)), true],
  ['printed into a file', app => savePrintLayout(app, { pages: [1], dpi: 300, comments: true }), false],
  ['cleaned', app => saveCleaned(app, { hiddenLayers: true }), false],
  ['cleaned of other things', app => saveCleaned(app, { metadata: true }), true],
])(
  'a layer hidden on the screen is not seen in a document that is %s, and the user hears if it is there',
  async (_, write, tells) => {
    const { app, picks, files, said } = await play();
    picks.push('/out.pdf');
    await write(app);
    const { pages, everything } = pdfReaders(files.get('/out.pdf') as Uint8Array);
    expect(pages()[0]).toBe('street');
    expect([everything().includes('Dupont'), said().startsWith(told)]).toEqual([tells, tells]);
  },
);

test('a document that goes on from another file shows the same layers, and its own file keeps them as they were', async () => {
  const { app, files, isShown } = await play();
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 0, 9, 9]] })));
  await applyRedactions(app, undefined, false);
  expect(await isShown()).toEqual([false]);
  await Promise.all([save(app, 'save'), answer('Caviardage', 'Remplacer')]);
  expect(pdfReaders(files.get('/plan.pdf') as Uint8Array).pages()[0]).toContain('Dupont');
});

test('a layer that was hidden when its file was made stays so however often that is saved, and in its recovery copy', async () => {
  const recoveryWrite = vi.fn<Desktop['recoveryWrite']>(async () => {});
  const { app, picks, files } = await play({ recoveryWrite });
  picks.push('/out.pdf');
  await save(app, 'saveAs');
  for (const revision of [undefined, 'relu']) {
    app.doc.update(pages => pages.map(page => ({ ...page, rotation: (page.rotation + 90) % 360 })));
    await writeNow(app);
    expect(pdfReaders(recoveryWrite.mock.lastCall?.[2] as Uint8Array).pages()[0]).not.toContain('Dupont');
    await save(app, 'save', { revision });
    expect(pdfReaders(files.get('/out.pdf') as Uint8Array).pages()[0]).not.toContain('Dupont');
  }
});
