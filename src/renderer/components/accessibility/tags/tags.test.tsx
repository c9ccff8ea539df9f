import { expect, test, vi } from 'vitest';
import { answer } from '../../../../../test/answer';
import { draw } from '../../../../../test/draw';
import { handmade } from '../../../../../test/fixtures/handmade';
import { pdfReaders, protectedByQpdf } from '../../../../../test/pdfReaders';
import { playDocuments } from '../../../../../test/playDocuments';
import { restrict } from '../../../../../test/playWindow';
import { addRedactions } from '../../../../core/redaction/zones';
import { documentState } from '../../../state/document/document';
import { shownTag } from '../../../state/tags';
import { mainViewer, type ViewerHandle, viewPosition } from '../../../state/viewer/viewer';
import { enableTagging } from '../enableTagging';
import TagsPanel from './TagsPanel';

const text = (role: string, mcid: number, words: string, y: number) =>
  `/${role}<</MCID ${mcid}>>BDC BT /F 20 Tf 20 ${y} Td(${words})Tj ET EMC `;

/** Two pages; on the first a heading, a paragraph and a note with its own tag. */
const report = handmade('A B', {
  catalog: '/MarkInfo<</Marked true>>/StructTreeRoot @tags',
  A: '/StructParents 0/Annots[@note]',
  Atext: `<<>> stream ${text('H1', 0, 'Dupont', 150)}${text('P', 1, 'Martin', 50)}`,
  B: '/StructParents 1',
  Btext: `<<>> stream ${text('P', 0, 'suite', 150)}`,
  note: '<</Type/Annot/Subtype/Text/Rect[0 0 9 9]/Contents(avis)/StructParent 2>>',
  tags: '<</Type/StructTreeRoot/K @document/ParentTree<</Nums[0[@title @first]1[@last]2 @comment]>>>>',
  document: '<</S/Document/P @tags/K[@comment @title @first @last]>>',
  comment: '<</S/Annot/P @document/Pg @A/K<</Type/OBJR/Obj @note>>>>',
  title: '<</S/H1/P @document/Pg @A/K 0>>',
  first: '<</S/P/P @document/Pg @A/K 1>>',
  last: '<</S/P/P @document/Pg @B/K 0>>',
});

async function play(bytes = report, password?: string) {
  const played = playDocuments();
  const opening = played.open('/a.pdf', bytes);
  if (password) await answer('mot de passe', 'Ouvrir', password);
  await opening;
  // With a password it opens once that has been given.
  await vi.waitFor(() => expect(played.state().pages).toHaveLength(2));
  const host = draw(played.app, <TagsPanel />);
  const rows = () => [...host.querySelectorAll<HTMLElement>('[role=treeitem]')];
  const row = (words: string) => rows().find(({ textContent }) => textContent.includes(words));
  return {
    ...played,
    host,
    tags: () =>
      rows()
        .map(({ textContent }) => textContent.split(' ')[0])
        .join(''),
    status: () => host.querySelector('[role=status]')?.textContent,
    choose: (words: string, ctrlKey = false) =>
      row(words)?.dispatchEvent(new MouseEvent('click', { bubbles: true, ctrlKey })),
    press(label: string) {
      const nameOf = (button: Element) => button.getAttribute('aria-label') ?? button.textContent;
      const button = [...host.querySelectorAll('button')].find(button => nameOf(button) === label);
      button?.click();
    },
  };
}

test('a heading is shown on its page and renamed: protection and waiting redactions stay, and the tags are the file’s own', async () => {
  const { app, state, tags, choose, press, status, idle } = await play(
    protectedByQpdf(report, 'ouvre', ['256']),
    'ouvre',
  );
  app.doc.update(pages => addRedactions(pages, pages[0]?.id ?? '', [[10, 140, 290, 190]]));
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H1><P>'));
  choose('<H1>');
  await vi.waitFor(() => expect(status()).toContain('1 contenu(s) surligné(s)'));
  expect(app.get(shownTag).rects.map(([x, y]) => [x, Math.round(y)])).toEqual([[20, 146]]);

  press('Propriétés…');
  await answer('Propriétés de la balise', 'Appliquer', 'H2');
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H2><P>'));
  await idle();
  expect([state().dirty, state().pages[0]?.redactions.length, state().extras.tagging]).toEqual([true, 1, undefined]);
  const tagging = enableTagging(app);
  await answer('ou à la main', 'Annuler');
  expect(await tagging).toBe(false);
  const unredacted = await app.doc.build(
    state().pages.map(page => ({ ...page, redactions: [] })),
    { isWhole: true },
  );
  const readers = pdfReaders(unredacted.bytes, 'ouvre');
  expect(readers.pages().join(' ')).toContain('Dupont');
  expect(readers.carries().tags.join()).toMatch(/\/S \/H2/);
});

test('a tag is not taken for another that has come to its place', async () => {
  const { app, state, tags, choose, press, status, said, idle } = await play();
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H1><P>'));
  choose('<H1>');
  await vi.waitFor(() => expect(status()).toContain('surligné'));
  // The tag of the note goes with it: the others move up.
  app.doc.update(pages => pages.map(page => ({ ...page, annotations: [] })));
  const changed = state().snapshot;
  press('Supprimer');
  await answer('Supprimer la balise <H1>', 'Supprimer');
  await idle();
  expect(said()).toContain('ont changé entre-temps');
  expect(state().snapshot).toBe(changed);
});

test('the next of similar tags is shown on its page', async () => {
  const { app, tags, choose, press, status, host } = await play();
  const scrollToPage = (current: number) => app.set(viewPosition, { current });
  app.set(mainViewer, { handle: { scrollToPage, scrollToRect() {} } as unknown as ViewerHandle });
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H1><P>'));
  choose('<P>');
  await vi.waitFor(() => expect(status()).toContain('surligné'));
  press('Semblables');
  await vi.waitFor(() => expect(host.textContent).toContain('Suivante (1/2)'));
  press('Suivante (1/2)');
  await vi.waitFor(() => expect(status()).toBe('1 contenu(s) surligné(s) dans la page.'));
  const { current } = app.get(viewPosition);
  expect([current, app.get(shownTag).pageId]).toEqual([1, app.get(documentState).pages[1]?.id]);
});

test('tags of one page or of all, merged with the others that are chosen; not where the author forbids changes', async () => {
  const { app, host, tags, choose, press, status, said } = await play();
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H1><P>'));
  app.set(viewPosition, { current: 1 });
  await vi.waitFor(() => expect(tags()).toBe('<Document><P>'));
  choose('<P>');
  await vi.waitFor(() => expect(status()).toMatch(/dans la page\.$/));
  press('Semblables');
  // The chosen one is the second of them.
  await vi.waitFor(() => expect(host.textContent).toContain('Suivante (2/2)'));
  host.querySelector<HTMLInputElement>('[type=checkbox]')?.click();
  await vi.waitFor(() => expect(tags()).toBe('<Document><Annot><H1><P><P>'));
  choose('<H1>');
  await vi.waitFor(() => expect(status()).toBe('Contenu sur d’autres pages (1).'));
  choose('<P>', true);
  await vi.waitFor(() => expect(status()).toMatch(/^1 balise\(s\) choisie/));
  press('Fusionner');
  await vi.waitFor(() => expect(status()).toBe('2 balises fusionnées.'));
  expect(tags()).toBe('<Document><Annot><H1><P>');

  await vi.waitUntil(() => app.get(documentState).commentsRead);
  restrict(app, { modifying: false });
  press('Nouvelle');
  await vi.waitFor(() => expect(said()).toContain('n’autorise pas « nouvelle balise »'));
});
