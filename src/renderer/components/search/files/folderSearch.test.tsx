import { playDocuments } from '../../../../../test/playDocuments';
import '../../../../../test/workersInNode';
import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { handmade } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { addRedactions } from '../../../../core/redaction/zones';
import { binaries } from '../../../state/comments/comments';
import { folderSearchUi, searchInFiles } from '../../../state/search/folderSearch';
import { folderSearchFeature } from './feature';
import { exportHits, openHit } from './hitActions';
import { filesOf, portfolioPlace } from './searchPlaces';

const page = (text: string) => handmade('A', { Atext: `<<>> stream BT /F 9 Tf 9 99 Td (${text}) Tj ET` });

/** Its second page is a picture. */
const SCANNED = {
  Atext: '<<>> stream BT /F 9 Tf 9 99 Td (Un mammouth) Tj ET',
  resources: '<</Font<</F @font>>/XObject<</I @image>>>>',
  image: '<</Type/XObject/Subtype/Image/Width 1/Height 1/ColorSpace/DeviceGray/BitsPerComponent 8>> stream x',
  Btext: '<<>> stream q 200 0 0 200 0 0 cm /I Do Q',
};

function play() {
  const played = playDocuments([folderSearchFeature], {
    pickFolder: async () => '/notes',
    listFolder: async () => [
      ...new Set([...played.files.keys()].filter(path => path.startsWith('/notes/'))).add('/notes/parti.pdf'),
    ],
    openDocuments: async () => [],
    fileInfo: async paths => paths.map(() => null),
  });
  const text = () => document.querySelector('[role=dialog]')?.textContent ?? '';
  return {
    ...played,
    text,
    says: (wanted: string) => vi.waitFor(() => expect(text()).toContain(wanted)),
    async press(label: string) {
      const button = await vi.waitUntil(() =>
        [...document.querySelectorAll('button')].find(({ textContent }) => textContent === label),
      );
      flushSync(() => button.click());
    },
    async type(words: string) {
      const field = await vi.waitUntil(() => document.querySelector<HTMLInputElement>('[type=search]'));
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, words);
      flushSync(() => field.dispatchEvent(new Event('input', { bubbles: true })));
    },
  };
}

test('a folder is searched; what could not be read is named with its reason, and a hidden dialog keeps its results', async () => {
  const { app, files, says, press, type, text } = play();
  files.set('/notes/a.pdf', page('Un mammouth et un autre Mammouth'));
  files.set('/notes/b.pdf', page('Rien'));
  files.set('/notes/secret.pdf', protectedByQpdf(page('mammouth'), 'clef', ['256']));
  files.set('/notes/faux.pdf', new Uint8Array(9));
  searchInFiles(app);
  await press('Rechercher');
  await says('Choisissez d’abord où chercher.');
  await press('Dossier…');
  await says('/notes et ses sous-dossiers — 5 PDF');
  await press('Rechercher');
  await says('Saisissez un mot, ou un critère sur les propriétés.');
  await type('mammouth');
  await press('Rechercher');
  await says('2 résultat(s) dans 1 fichier(s)');
  await says('3 fichier(s) non lu(s)');
  await says('secret.pdf : protégé par mot de passe');
  expect(text()).toMatch(/faux\.pdf : Ce fichier n’est pas un PDF.*parti\.pdf : introuvable/);

  // A file that was searched, but for a scanned page, is not one that could not be read.
  files.set('/notes/parti.pdf', handmade('A B', SCANNED));
  files.set('/notes/venu.pdf', page('Rien'));
  await press('Rechercher');
  await says('/notes et ses sous-dossiers — 6 PDF');
  await says('Recherche incomplète (3)');
  await says('parti.pdf : page(s) 2 numérisée(s)');
  await press('Fermer');
  expect(text()).toBe('');
  flushSync(() => searchInFiles(app));
  await says('3 résultat(s) dans 2 fichier(s)');
  flushSync(() => searchInFiles(app, { files: [], where: 'Porte-documents' }));
  await says('Porte-documents — 0 PDF');
  expect(text()).toContain('Les résultats de la recherche s’affichent ici.');
});

test('a hit opens its file at its page, also one of a portfolio', async () => {
  const { app, files, open, elsewhere, state } = play();
  files.set('/b.pdf', page('B'));
  await open('/a.pdf', page('A'));
  const hit = { pageNumber: 1, kind: 'text', excerpt: { before: '', match: '', after: '' } } as const;
  app.set(folderSearchUi, { isOpen: true });
  await openHit(app, { ...hit, name: 'a.pdf', location: '/a.pdf' });
  expect([elsewhere, app.get(folderSearchUi).isOpen]).toEqual([[], false]);
  await openHit(app, { ...hit, name: 'b.pdf', location: '/b.pdf' });
  expect(elsewhere).toEqual(['b.pdf']);

  const content = page('Plan');
  const attached = { id: 'p', name: 'Plan.PDF', content: binaries.keep(content) };
  app.doc.updateExtras(extras => ({ ...extras, attachments: [attached, { ...attached, id: 'q', name: 'b.txt' }] }));
  const [file, ...others] = portfolioPlace(state().extras.attachments ?? []).files;
  expect([file?.name, others]).toEqual(['Plan.PDF', []]);
  expect(await filesOf(app).read(file as never)).toEqual({ bytes: content, gaps: [] });
  await openHit(app, { ...hit, name: 'Plan.PDF', location: file?.location ?? '' });
  expect(elsewhere).toEqual(['b.pdf', 'Plan.PDF']);
});

test('saved results say nothing of pages of the open document that have marks for redaction', async () => {
  const { app, files, open, picks, said } = play();
  await open('/a.pdf', handmade('A B'));
  app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[0, 0, 9, 9]]));
  const hits = [1, 2].map(pageNumber => {
    const excerpt = { before: `avant ${pageNumber} `, match: 'mot', after: '' };
    return { name: 'a.pdf', location: '/a.pdf', pageNumber, kind: 'text' as const, excerpt };
  });
  picks.push('/r.csv');
  await exportHits(app, hits, 'csv', 'mot');
  expect(said()).toBe(
    'Résultats enregistrés : 1 ligne(s). 1 ligne n’en fait pas partie : sa page a des zones à caviarder.',
  );
  expect(new TextDecoder().decode(files.get('/r.csv'))).toMatch(/avant 2 /);
});
