import { expect, test } from 'vitest';
import type { Attachment } from '../document/attachment';
import type { Pages } from '../document/pageList';
import { pagesFromSource } from '../document/pageRef';
import { MARGIN, WIDTH } from './coverLines';
import { entryOf, listTexts, withFilesListed, withoutFileLists } from './fileList';

const file = (name: string): Attachment => ({ id: name, name, size: 2, content: { sourceId: 's', rank: 0 } });
const filesOf = (count: number) => Array.from({ length: count }, (_, at) => file(`Annexe ${at + 1}.txt`));

function cover(files: readonly Attachment[]) {
  const entries = files.map(({ name, size }) => entryOf(name, size));
  const texts = listTexts({ heading: `Anlagen (${files.length})`, entries, advice: 'Büroklammer' }, 600);
  return pagesFromSource('s', texts.length).map((page, at) => ({ ...page, objects: texts[at] ? [texts[at]] : [] }));
}
const textOf = (pages: Pages) =>
  pages.map(({ objects }) => objects.map(object => (object.kind === 'text' ? object.text : '')).join()).join('|');
const named = (pages: Pages) => textOf(pages).match(/Annexe \d+/g)?.length ?? 0;

test('of many files, each is named once, on as many pages as that takes', () => {
  const files = filesOf(100);
  const pages = cover(files);
  expect([pages.length, named(pages)]).toEqual([3, 100]);
  const left = withFilesListed(pages, files, files.slice(50));
  expect([named(left), textOf(left).startsWith('Anlagen (50)')]).toEqual([50, true]);
});

test('a page without room for all files tells their number, and names them again once it has', () => {
  const few = filesOf(3);
  const many = filesOf(300);
  const full = withFilesListed(cover(few), few, many);
  expect(textOf(full)).toBe('Anlagen (300)\n\nBüroklammer');
  expect(textOf(withFilesListed(full, many, few))).toBe(textOf(cover(few)));
});

test('a long name without spaces goes on in the next line, and is still known there', () => {
  const files = [file(`Rapport_${'de_la_commission_'.repeat(8)}signé.pdf`), file('Plan.pdf')];
  const pages = cover(files);
  const [list] = pages.flatMap(({ objects }) => objects);
  expect(list?.rect[2]).toBeLessThan(WIDTH - MARGIN / 2);
  expect(textOf(pages).replaceAll('\n', '')).toContain(files[0]?.name);
  expect(textOf(withFilesListed(pages, files, files.slice(1)))).toBe(textOf(cover(files.slice(1))));
  expect(withFilesListed(pages, files, files)).toEqual(pages);
});

test('a list that the user has written anew stays his', () => {
  const files = filesOf(2);
  const pages = cover(files).map(page => ({
    ...page,
    objects: page.objects.map(object => ({
      ...object,
      text: 'Nos pièces (2)\n•\xa0\xa0Plan\n•\xa0\xa0Devis\n\nMerci',
    })),
  }));
  expect(withFilesListed(pages, files, [])).toEqual(pages);
  expect(textOf(withoutFileLists(cover(files)))).toBe('');
});
