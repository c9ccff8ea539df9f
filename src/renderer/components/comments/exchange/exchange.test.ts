/*
 * Plays whole exchanges through the window's commands and checks the pages as well as the French
 * sentence shown at the end. `play` opens a document, waits until its comments are read, and
 * returns helpers around it. `exporting` leaves its result in `files`, where `importing` finds it
 * again by its path; another play has to be given the bytes. Most cases compare page coordinates
 * or counts that can be worked out from the small handmade PDFs.
 */
import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { replacement } from '../../../../../test/fixtures/comments';
import { handmade } from '../../../../../test/fixtures/handmade';
import { protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { documentState } from '../../../state/document/document';
import { setStatus } from '../../../state/frame/status';
import { until } from '../../../window/slices';
import { replacePages } from '../../pages/replacePages';
import { addAnswer } from '../discussComment';
import { commentExchangeFeature } from './feature';

const note = (contents: string, more = '') =>
  `<</Type/Annot/Subtype/Text/Rect[10 10 30 30]/F 4/T(Max)/M(D:20240506070809Z)/Contents(${contents})${more}>>`;
/** With a comment that has no date, and a stamp that only another program knows. */
const COMMENTED = handmade('A B C', {
  A: '/Annots[@one @answer @undated]',
  C: '/Annots[@two @logo]',
  one: note('un'),
  answer: note('oui', '/IRT @one'),
  undated: '<</Type/Annot/Subtype/Square/Rect[50 50 90 90]/F 4>>',
  two: note('deux'),
  logo: '<</Type/Annot/Subtype/Stamp/Rect[0 0 9 9]/Name/Logo>>',
});
/**
 * Two pages against the three of `COMMENTED`, so the note on the third has no page to go to.
 */
const SHORTER = handmade('X Y');
const XFDF =
  '<xfdf xmlns="http://ns.adobe.com/xfdf/"><annots><text page="0" rect="10,10,30,30"><contents>Luc</contents></text></annots></xfdf>';

/**
 * `chosen` is what the file picker will answer. It is emptied on use, and each file is handed out
 * as a copy, so the same path can be imported again from intact bytes.
 */
async function play(pdf = SHORTER) {
  const chosen: string[] = [];
  const played = playDocuments([commentExchangeFeature], {
    openFiles: async () =>
      chosen.splice(0).map(path => ({
        ...{ path, name: path.slice(1) },
        bytes: played.files.get(path)?.slice() ?? new Uint8Array(),
      })),
  });
  const { app, files, picks, state, said, idle } = played;
  await played.open('/doc.pdf', pdf);
  await until(app, documentState, ({ commentsRead }) => commentsRead);

  // Without `bytes`, the file already stored at this place is taken, such as one just exported
  // there. The status is cleared first, or the sentence of an earlier import would pass for the
  // new one.
  function choose(location: string, bytes = files.get(location)) {
    if (bytes) files.set(location, bytes);
    chosen.push(location);
    setStatus(app, '');
    app.command('importComments');
  }
  return {
    ...played,
    choose,
    chosen,
    // One string for each page; a comment without contents appears as its kind.
    texts: () => state().pages.map(page => page.annotations.map(({ contents, kind }) => contents || kind).join()),
    /** Answers what was said at the end. */
    async importing(location: string, bytes?: Uint8Array) {
      choose(location, bytes);
      // Error sentences match too, since they name the import of comments. That lets the refusal
      // cases use this helper.
      await vi.waitFor(() => expect(said()).toMatch(/commentaire/));
      await idle();
      return said();
    },
    /** Answers what was written. */
    async exporting(location: string, format: string, missing = '') {
      // The place is queued before the command, because it is asked for only after the dialog is
      // answered.
      picks.push(location);
      app.command('exportComments');
      const choice = () => [...document.querySelectorAll('label')].find(label => label.textContent?.startsWith(format));
      // The dialog's code loads late, so a missing label rejects and `waitFor` tries again.
      (await vi.waitFor(() => choice() ?? Promise.reject(new Error(`no « ${format} »`)))).click();
      await answer('sans le PDF', 'Enregistrer…');
      // Compared in full, so a notice about missing pictures fails the test unless `missing`
      // announces it.
      await vi.waitFor(() => expect(said()).toBe(`Commentaires enregistrés : ${location}${missing}`));
      return files.get(location);
    },
  };
}

test.each([
  ['XFDF', '/a.xfdf'],
  ['FDF', '/a.fdf'],
  ['XML', '/a.xml'],
])(
  'what leaves as %s comes into another document once, in one step, and later answers after it',
  async (format, path) => {
    const from = await play(COMMENTED);
    const file = await from.exporting(path, format);

    const to = await play();
    // The answer counts with its note: « un » and the undated rectangle make 2, and « deux » is
    // the 1 without a page.
    expect(await to.importing(path, file)).toBe(
      '2 commentaire(s) importé(s), 1 ignoré(s) (1 sur des pages absentes ici).',
    );
    expect(to.texts()).toEqual(['un,rectangle', '']);
    // Now the 2 known ones join the 1 outside, which makes 3 ignored.
    expect(await to.importing(path, file)).toContain(
      '0 commentaire(s) importé(s), 3 ignoré(s) (1 sur des pages absentes ici, 2 déjà présent(s))',
    );

    const [page] = from.state().pages;
    const [one] = page?.annotations ?? [];
    // A later answer on a known comment must be added to it, not bring the comment a second time.
    addAnswer(from.app, { pageId: page?.id ?? '', annotationId: one?.id ?? '' }, 'et plus');
    expect(await to.importing(path, await from.exporting(path, format))).toContain(
      '0 commentaire(s) importé(s), 1 complété',
    );
    expect(to.state().pages[0]?.annotations[0]?.replies?.map(({ contents }) => contents)).toEqual(['oui', 'et plus']);

    // Two undos suffice for three imports: the first takes back the new answer, the second the
    // comments. The import that brought nothing left no step and no unsaved change.
    to.app.doc.undo();
    to.app.doc.undo();
    expect([to.texts(), to.state().dirty]).toEqual([['', ''], false]);
  },
);

test('what lies under marked redaction zones does not leave', async () => {
  const { app, exporting } = await play(COMMENTED);
  // The zone covers the note at 10 to 30 but not the rectangle at 50 to 90. The answer « oui » has
  // to stay behind with its note.
  app.doc.update(pages => pages.map((page, index) => (index ? page : { ...page, redactions: [[0, 0, 40, 40]] })));
  const text = new TextDecoder().decode(await exporting('/a.txt', 'Texte'));
  expect(text.match(/Rectangle|un$|oui|deux/gm)).toEqual(['Rectangle', 'deux']);
});

test('a colleague’s proposal to replace a word comes back once, and leaves with the word or not at all', async () => {
  const { app, exporting, importing, texts } = await play(replacement);
  await exporting('/a.xfdf', 'XFDF');
  await exporting('/a.fdf', 'FDF');
  // The proposal is two annotations on the page, the new word and the strikeout, so both are
  // counted as known.
  for (const path of ['/a.xfdf', '/a.fdf']) expect(await importing(path)).toContain('2 déjà présent(s)');
  expect(await importing('/v2.pdf', replacement)).toContain('0 commentaire(s) repris');
  expect(texts()).toEqual(['neuf,strikeout']);

  const asText = async () => new TextDecoder().decode(await exporting('/a.txt', 'Texte'));
  expect(await asText()).toContain('neuf');
  // With the zone over it, the new word must not leave either, as it would tell what the hidden
  // passage was about.
  app.doc.update(pages => pages.map(page => ({ ...page, redactions: [[0, 0, 40, 40]] })));
  expect(await asText()).not.toContain('neuf');
});

test.each([
  ['XFDF', '/a.xfdf'],
  ['FDF', '/a.fdf'],
])('an attached file that can’t be read is missed in %s', async (format, path) => {
  const { exporting } = await play(
    handmade('A', {
      A: '/Annots[@clip]',
      clip: '<</Type/Annot/Subtype/FileAttachment/Rect[0 0 9 9]/F 4/FS<</F(a.csv)/EF<</F @file>>>>>>',
      file: '<</Filter/FlateDecode/Params<</Size 9>>>> stream nope',
    }),
  );
  // The attachment claims to be compressed but holds plain letters, so its bytes can't be had. As
  // text, the same comment leaves without a notice, because that format carries no files.
  await exporting(path, format, ', mais 1 image ou fichier ajouté est illisible et manque.');
  await exporting('/a.txt', 'Texte');
});

test('of another version of the document, each comes to the same place, and what stays out is told', async () => {
  const { importing, texts, state } = await play();
  // The capital extension checks that the kind is recognised whatever the case of the name.
  const said = await importing('/v2.PDF', COMMENTED);
  expect(said).toBe(
    '2 commentaire(s) repris de « v2.PDF » (même page, même place) ; 1 sur des pages absentes ici, ignoré(s) ; non repris : Stamp.',
  );
  expect([texts(), state().pages[0]?.annotations[0]?.migrated]).toEqual([['un,rectangle', ''], 'unset']);
  // Nothing is passed here but the name, so this is the same file again, and its comments must be
  // recognised.
  expect(await importing('/v2.PDF')).toContain('0 commentaire(s) repris');
  expect(texts()).toEqual(['un,rectangle', '']);
});

test('of another version of the page, marks go where their words stand now, and those without are told', async () => {
  // Words start 70 units apart from x 20, so the second one of a line begins at 90.
  const line = (y: number, ...words: string[]) =>
    `BT /F 10 Tf 20 ${y} Td ${words.map(word => `(${word}) Tj 70 0 Td`).join(' ')} ET `;
  // Covers that second word: 60 wide from x 89, and 10 high from 2 below the baseline when `y` is
  // chosen so.
  const strike = (x: number, y: number) =>
    `<</Type/Annot/Subtype/StrikeOut/F 4/T(Max)/Rect[${x} ${y} ${x + 60} ${y + 10}]/QuadPoints[${x} ${y + 10} ${x + 60} ${y + 10} ${x} ${y} ${x + 60} ${y}]>>`;
  const [tariffs, article] = [
    ['Les tarifs', 'municipaux', 'restent'],
    ['Article', 'budget', 'voté'],
  ];
  // `moved` strikes « municipaux » on the line at 130, `gone` strikes « paragraphe » on the line
  // at 150.
  const older = handmade('A', {
    A: '/Annots[@moved @gone]',
    Atext: `<<>> stream ${line(150, 'Un', 'paragraphe', 'de plus')}${line(130, ...tariffs)}${line(110, ...article)}`,
    moved: strike(89, 128),
    gone: strike(89, 148),
  });
  const { importing, state } = await play(
    handmade('A', { Atext: `<<>> stream ${line(150, ...tariffs)}${line(130, ...article)}` }),
  );
  expect(await importing('/v1.pdf', older)).toBe(
    '2 commentaire(s) repris de « v1.pdf » (même page, même place). 1 a suivi son texte ailleurs sur la page. 1 ne retrouve pas ses mots : vérifiez sa place.',
  );
  // « municipaux » now stands at 150, so its mark rises from 128 to 148. « paragraphe » no longer
  // exists, so its mark stays at 148, and both end up in the same place.
  expect(state().pages[0]?.annotations).toMatchObject([
    { quads: [[89, 148, 149, 158]] },
    { quads: [[89, 148, 149, 158]] },
  ]);
  // The mark that was moved must be recognised too, although its place differs from the one in the
  // file.
  expect(await importing('/v1.pdf')).toContain('2 déjà présent(s)');
});

test.each(['imported', 'replaced'])(
  'on a new version of the sheet that lies otherwise in its file, comments are %s where they were seen',
  async way => {
    const comment = (entries: string) => `<</Type/Annot/F 4/T(Max)/M(D:20240506070809Z)${entries}>>`;
    // The sheet is 200 by 300 and turned by 90 degrees, so it is seen as 300 by 200, with its text
    // running upwards in the file.
    const onItsSide = handmade('A', {
      A: '/MediaBox[0 0 200 300]/Rotate 90/Annots[@arrow @mark]',
      Atext: '<<>> stream BT /F 20 Tf 0 1 -1 0 50 20 Tm (A) Tj ET',
      arrow: comment('/Subtype/Line/Rect[20 30 60 130]/L[20 30 60 130]/LE[/None/OpenArrow]'),
      mark: comment('/Subtype/Highlight/Rect[35 20 50 34]/QuadPoints[35 20 35 34 50 20 50 34]'),
    });
    const upright = handmade('A');
    const { app, importing, said, select, state, texts } = await play(way === 'imported' ? upright : onItsSide);
    if (way === 'imported') await importing('/v1.pdf', onItsSide);
    else {
      select(0);
      await replacePages(app, [{ name: 'v2.pdf', bytes: upright }]);
      expect(said()).toBe('1 page(s) remplacée(s) par 1 page(s) de v2.pdf ; 2 commentaires gardés');
    }
    // A point x, y of the turned sheet is seen at y, 200 − x. The arrow's start 20, 30 becomes 30,
    // 180 and its end 60, 130 becomes 130, 140; the highlight follows the same rule.
    expect(state().pages[0]?.annotations).toMatchObject([
      { kind: 'arrow', from: [30, 180], to: [130, 140] },
      { kind: 'highlight', quads: [[20, 150, 34, 165]] },
    ]);
    app.doc.undo();
    // Undoing the import leaves no comments, whereas undoing the replacement brings back the old
    // page with its own two.
    expect(texts()).toEqual([way === 'imported' ? '' : 'arrow,highlight']);
  },
);

test.each([
  ['/v1.pdf', handmade('A', { A: '/MediaBox[0 0 600 400]/Annots[@a]', a: note('Eva') })],
  ['/a.xfdf', new TextEncoder().encode(XFDF.replace(/rect="[^"]*"/, 'rect="500,20,540,60"'))],
])('those that %s brings from a page of another format come with a warning', async (path, file) => {
  // The PDF has a page of its own to compare. The XFDF states no page size, so only the place of
  // its note, now at x 500, can give the difference away.
  const { importing } = await play();
  expect(await importing(path, file)).toMatch(/^1 .* Page d’un autre format : vérifiez la place des commentaires\.$/);
});

test.each(['replaced', 'XFDF', '/v1.pdf'])(
  'comments go along to a larger scan of the same page (%s), and the user is told to look',
  async way => {
    const comment = (entries: string) => `<</Type/Annot/F 4/T(Eva)/M(D:20240506070809Z)${entries}>>`;
    const scan = handmade('A', {
      A: '/MediaBox[0 0 600 840]/Annots[@frame @text]',
      frame: comment('/Subtype/Square/Rect[60 420 120 440]'),
      text: comment('/Subtype/FreeText/Rect[300 600 400 620]/DA(/Helv 12 Tf 0 g)/Contents(Voir 1834)'),
    });
    // A little less high: it was cut otherwise.
    const better = handmade('A', { A: '/MediaBox[0 0 1200 1676]' });
    // Each way ends in `to`: the same window when the page is replaced, a second one when a file
    // carries the comments.
    const from = await play(scan);
    if (way === 'replaced') {
      from.select(0);
      await replacePages(from.app, [{ name: 'v2.pdf', bytes: better }]);
      expect(from.said()).toContain('2 commentaires gardés');
    }
    const to = way === 'replaced' ? from : await play(better);
    if (way === 'XFDF') await to.importing('/a.xfdf', await from.exporting('/a.xfdf', way));
    if (way === '/v1.pdf') await to.importing(way, scan);

    expect(to.said()).toContain('Page d’un autre format : vérifiez la place des commentaires.');
    const [frame, text] = to.state().pages[0]?.annotations ?? [];
    // Measured from the top edge, because the two pages differ slightly in proportion: twice 840
    // would be 1680, not 1676.
    const corner = (comment = frame) => comment && 'rect' in comment && [comment.rect[0], 1676 - comment.rect[3]];
    // The scale is 2: left 60 becomes 120, and 840 − 440 = 400 from the top becomes 800. A
    // precision of −1 allows a difference of less than 5, which leaves room for the cut.
    expect(corner()).toEqual([expect.closeTo(120, -1), expect.closeTo(800, -1)]);
    expect(corner(text)).toEqual([expect.closeTo(600, -1), expect.closeTo(440, -1)]);
    // The letters grow with the page, from 12 to 24, or the text would no longer fill its frame.
    expect(text).toMatchObject({ fontSize: 24 });
  },
);

test.each(['replaced', 'XFDF', '/v1.pdf'])(
  'where only the margins of a page were cut off since, comments stay on what they speak of (%s)',
  async way => {
    const sheet = '/MediaBox[0 0 600 840]';
    const whole = handmade('A', {
      A: `${sheet}/Annots[@frame]`,
      frame: '<</Type/Annot/F 4/T(Eva)/M(D:20240506070809Z)/Subtype/Square/Rect[60 420 120 440]>>',
    });
    // The visible part is 576 by 806, but the content has kept its coordinates. Fitting the
    // comments to the new size would therefore shift them.
    const cut = handmade('A', { A: `${sheet}/CropBox[12 17 588 823]` });
    const from = await play(whole);
    if (way === 'replaced') {
      from.select(0);
      await replacePages(from.app, [{ name: 'v2.pdf', bytes: cut }]);
    }
    const to = way === 'replaced' ? from : await play(cut);
    if (way === 'XFDF') await to.importing('/a.xfdf', await from.exporting('/a.xfdf', way));
    if (way === '/v1.pdf') await to.importing(way, whole);
    expect(to.state().pages[0]?.annotations).toMatchObject([{ rect: [60, 420, 120, 440] }]);
  },
);

test('a new version of a page that still has the comments of the old one does not get them twice', async () => {
  const { app, select, texts } = await play(COMMENTED);
  select(0);
  await replacePages(app, [{ name: 'v2.pdf', bytes: COMMENTED }], undefined, '1');
  // The new page brings comments of its own, and a doubling could show only once these are read.
  await until(app, documentState, ({ commentsRead }) => commentsRead);
  expect(texts()[0]).toBe('un,rectangle');
});

test('copies of several colleagues that are chosen together all bring their comments, in one step', async () => {
  const { app, files, importing, texts, chosen } = await play();
  files.set('/eva.pdf', handmade('A', { A: '/Annots[@a]', a: note('Eva') }));
  files.set('/luc.xfdf', new TextEncoder().encode(XFDF));
  // Together with the path that `importing` adds, the picker returns three files at once.
  chosen.push('/eva.pdf', '/luc.xfdf');
  // One from Eva, one from Luc and two from the PDF make 4. The 2 ignored are the note without a
  // page and the stamp.
  expect(await importing('/v2.pdf', COMMENTED)).toBe(
    '4 commentaire(s) importé(s), 2 ignoré(s) (1 sur des pages absentes ici, Stamp).',
  );
  expect(texts()).toEqual(['Eva,Luc,un,rectangle', '']);
  app.doc.undo();
  expect(texts()).toEqual(['', '']);

  // After the undo the comments are new again. The notice depends on this, as it appears only when
  // something is added or completed.
  app.doc.updateExtras(extras => ({ ...extras, review: { folder: '/commun', id: 'abcdefgh' } }));
  expect(await importing('/v2.pdf')).toContain('Les autres participants de la relecture partagée ne les reçoivent pas');
});

test('a version that is cut off gives what it still has, and says that it is damaged', async () => {
  const { importing } = await play();
  // The last 200 bytes are missing, the end of the file where a PDF reader first looks for its
  // table of objects.
  expect(await importing('/v2.pdf', COMMENTED.subarray(0, COMMENTED.length - 200))).toMatch(
    /^2 commentaire.* ; fichier endommagé : des commentaires peuvent manquer\.$/,
  );
});

test('a protected version asks for its password, whatever else its author forbids', async () => {
  const { choose, said, texts, idle } = await play();
  // `importing` can't be used here, since the password has to be given before any result is said.
  choose('/v2.pdf', protectedByQpdf(COMMENTED, 'clef', ['256', '--modify=none', '--extract=n']));
  await answer('« v2.pdf » est protégé', 'Ouvrir', 'clef');
  await vi.waitFor(() => expect(said()).toContain('2 commentaire(s) repris'));
  await idle();
  expect(texts()).toEqual(['un,rectangle', '']);
});

test.each([
  ['/v2.pdf', '%PDF-1.7 rien', /Erreur \(import des commentaires\) : « v2.pdf » ne peut pas être ouvert : .*endommagé/],
  ['/a.fdf', 'rien', 'Erreur (import des commentaires) : Fichier FDF attendu (en-tête %FDF absent).'],
  ['/a.xfdf', 'PK', 'Erreur (import des commentaires) : Ce fichier n’est pas un fichier XFDF de commentaires.'],
])('%s without sense is refused with a sentence, and changes nothing', async (name, text, sentence) => {
  const { importing, state } = await play();
  // A string given to `toMatch` only has to be contained in the sentence, while the first case
  // needs a pattern for the part that varies.
  expect(await importing(name, new TextEncoder().encode(text))).toMatch(sentence);
  expect(state().dirty).toBe(false);
});
