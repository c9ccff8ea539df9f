import { expect, test } from 'vitest';
import { handmade } from '../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../test/playDocuments';
import { watchQuestions } from '../../../../test/workersInNode';
import type { AddedText } from '../../../core/addedObjects/addedObject';
import type { Annotation } from '../../../core/comments/annotation';
import type { CompareOptions } from '../../../core/comparison/difference';
import { DEFAULT_HEADER_FOOTER, EMPTY_BAND } from '../../../core/decorations/headerFooter';
import { EMPTY_EXTRAS } from '../../../core/document/extras';
import type { PageRef } from '../../../core/document/pageRef';
import { ALL_PERMISSIONS } from '../../../core/pdf/encryption/permissions';
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { sourceLookup } from '../../state/document/document';
import { isPasswordError } from '../opening/describeLoadError';
import { compareWithDocument, forgetComparison } from './compareWithDocument';

const PDF = handmade('A B C', {
  font: '<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/WinAnsiEncoding>>',
  resources: '<</Font<</F @font>>>>',
  Atext: '<<>> stream BT /F 12 Tf 20 100 Td (Le chat dort) Tj ET',
  Btext: '<<>> stream BT /F 12 Tf 20 100 Td (Rien de neuf) Tj ET',
  Ctext: '<<>> stream BT /F 12 Tf 20 100 Td (Fin du texte) Tj ET',
});
const ADDED: AddedText = {
  id: 'text',
  kind: 'text',
  rect: [20, 40, 120, 60],
  rotation: 0,
  text: 'Vu hier',
  style: DEFAULT_TEXT_STYLE,
};

async function play() {
  forgetComparison();
  const played = playDocuments();
  await played.open('/a.pdf', PDF);
  const { app, state } = played;
  const asked = watchQuestions('comparison', 'read');
  async function compare(bytes: Uint8Array = PDF, options?: CompareOptions, signal?: AbortSignal) {
    asked.length = 0;
    const { pages, extras, opened } = state();
    const outcome = await compareWithDocument(
      pages,
      id => app.get(sourceLookup)(id),
      { name: 'r.pdf', bytes },
      options,
      {
        present: { extras, opened },
        ...(signal && { signal }),
      },
    );
    return outcome.differences.map(({ kind, before, after }) => `${kind}: ${before} > ${after}`);
  }
  return { ...played, compare, pagesRead: () => asked.flatMap(([, pages]) => pages) };
}

test('what was added to the pages counts as a save would write it, and only pages that have changed are read again', async () => {
  const { app, compare, pagesRead } = await play();
  expect(await compare()).toEqual([]);
  app.doc.update(pages => pages.map((page, at) => (at === 1 ? { ...page, objects: [ADDED] } : page)));
  expect(await compare()).toEqual(['added:  > Vu hier']);
  expect(pagesRead()).toHaveLength(1);
  const header = { ...DEFAULT_HEADER_FOOTER, header: { ...EMPTY_BAND, left: 'Projet {page}' } };
  app.doc.updateExtras(extras => ({ ...extras, headerFooter: header }));
  expect(await compare()).toContain('added:  > Projet 1');
  const [date, color] = ['2026-01-01T10:00:00.000Z', [1, 0, 0] as const];
  const common = { author: 'Anne', created: date, modified: date, color, opacity: 1, rotation: 0 };
  const comments: Annotation[] = [
    { ...common, id: 'a', kind: 'freetext', contents: 'À revoir', rect: [20, 10, 90, 30], fontSize: 9 },
    { ...common, id: 'b', kind: 'stamp', contents: '', rect: [100, 10, 180, 30], label: 'REÇU' },
  ];
  app.doc.update(pages => pages.with(0, { ...(pages[0] as PageRef), annotations: comments }));
  expect(await compare()).toEqual(expect.arrayContaining(['added:  > À revoir', 'added:  > REÇU']));
  const { bytes } = await app.doc.build();
  expect(await compare(bytes)).toEqual([]);
});

test('a locked reference asks for its password, one that is none says so, and a comparison can be stopped', async () => {
  const { app, compare } = await play();
  const security = { userPassword: 'clé', ownerPassword: '', permissions: ALL_PERMISSIONS };
  const locked = await app.doc.build(undefined, { isWhole: true, extras: { ...EMPTY_EXTRAS, security } });
  await expect(compare(locked.bytes)).rejects.toSatisfy(isPasswordError);
  await expect(compare(new TextEncoder().encode('Rien'))).rejects.toThrow();
  const controller = new AbortController();
  const stopped = compare(PDF, {}, controller.signal);
  controller.abort();
  await expect(stopped).rejects.toMatchObject({ name: 'AbortError', message: 'Comparaison arrêtée' });
  expect(await compare(PDF, { openIsOld: true })).toEqual([]);
});
