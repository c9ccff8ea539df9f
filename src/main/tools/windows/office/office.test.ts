import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { playedList, playedObject } from '../../../../../test/playedObject';
import { temporaryFolder } from '../../../../../test/temporaryFolder';
import type { OfficeKind } from '../../../../core/office/officeKind';
import { closeLeft } from './openDocument';
import { toLegacy } from './toLegacy';
import { toPdf } from './toPdf';

const DOCUMENTS = { word: 'Documents', excel: 'Workbooks', powerpoint: 'Presentations' };

/** An Office program with one document, which it has open for its user already or opens when it is asked. */
function play(kind: OfficeKind, document: Record<string, unknown>, isOfUser = false) {
  const log: string[] = [];
  const note = (text: string) => () => void log.push(text);
  const opened = { Saved: 0, Close: note('close'), ...document };
  const documents = {
    Count: isOfUser ? 1 : 0,
    Add() {
      documents.Count++;
      return { ActiveWindow: { Hwnd: 7 }, Close: () => void log.push(`${documents.Count--} empty`) };
    },
    Open({ FileName }: { FileName?: string }) {
      log.push(
        `open: macros ${app.AutomationSecurity}, alerts ${app.DisplayAlerts}, links ${app.Options.UpdateLinksAtOpen}`,
      );
      if (FileName === 'locked.docx') throw new Error('Le mot de passe est incorrect.');
      return opened;
    },
    OpenText: vi.fn(),
  };
  const app = {
    Visible: isOfUser ? -1 : 0,
    UserControl: false,
    Hwnd: 7,
    AutomationSecurity: 1,
    DisplayAlerts: 2,
    Options: { UpdateLinksAtOpen: true },
    WordBasic: { DisableAutoMacros: (isOff: number) => log.push(`automatic macros ${isOff ? 'off' : 'on'}`) },
    Quit: note('quit'),
    ActiveWorkbook: opened,
    ActiveSheet: { UsedRange: { Columns: { AutoFit: note('fit') } } },
    [DOCUMENTS[kind]]: documents,
  };
  const watch = (window: number) => {
    log.push(`watch ${window}`);
    return note('watched');
  };
  const tidyAfter = () => note('tidy');
  return { app, documents, log, office: { create: () => playedObject(app), watch, tidyAfter, mayEnd: async () => {} } };
}

const ORDER = { input: 'a.docx', output: 'a.pdf', comments: true, bookmarks: 2, docx: '' };

test('Word gets the document without macros, links or questions, and quits whatever happens', async () => {
  const ExportAsFixedFormat = vi.fn();
  const SaveAs2 = vi.fn(() => {
    throw new Error('disk full');
  });
  const { app, documents, log, office } = play('word', { ExportAsFixedFormat, SaveAs2 });
  expect(await toPdf({ kind: 'word', ...ORDER, docx: 'copy.docx' }, office)).toEqual({});
  // Its window may go with the document that has it.
  const opening = ['automatic macros off', 'watch 7', '1 empty', 'open: macros 3, alerts 0, links false'];
  expect(log.splice(0)).toEqual([...opening, 'close', 'quit', 'watched']);
  const [[made]] = ExportAsFixedFormat.mock.calls as unknown as [[object]];
  expect(made).toMatchObject({ OutputFileName: 'a.pdf', ExportFormat: 17, Item: 7, CreateBookmarks: 2 });
  expect(SaveAs2).toHaveBeenCalledWith(expect.objectContaining({ FileName: 'copy.docx', FileFormat: 12 }));

  await expect(toPdf({ kind: 'word', ...ORDER, input: 'locked.docx' }, office)).rejects.toThrow(
    'Le mot de passe est incorrect.',
  );
  expect(log).toEqual([...opening, 'quit', 'watched']);
  expect(app.Options.UpdateLinksAtOpen).toBe(true);

  const { Options } = app;
  app.Options = {} as typeof Options;
  await expect(toPdf({ kind: 'word', ...ORDER }, office)).rejects.toThrow('UpdateLinksAtOpen');
  expect(log.at(-1)).toBe('quit');
  app.Options = Options;

  const { Add } = documents;
  documents.Add = () => ({ ...Add(), ActiveWindow: {} as { Hwnd: number } });
  await toPdf({ kind: 'word', ...ORDER }, office);
  expect(log.slice(-3)).toEqual([expect.stringMatching('open'), 'close', 'quit']);
});

test('PowerPoint stays as its user has it; slides that he hides are neither shown nor named', async () => {
  const slide = (Hidden: number, title?: string) => ({
    SlideShowTransition: { Hidden },
    Shapes: { HasTitle: title ? -1 : 0, Title: { TextFrame: { TextRange: { Text: title } } } },
  });
  const ExportAsFixedFormat = vi.fn();
  const { app, log, office } = play(
    'powerpoint',
    {
      Slides: playedList(slide(0, 'Le but'), slide(-1, 'Notes'), slide(0)),
      PrintOptions: { PrintComments: 0, Ranges: { Add: (from: number, to: number) => ({ from, to }) } },
      ExportAsFixedFormat,
    },
    true,
  );
  expect(await toPdf({ kind: 'powerpoint', ...ORDER }, office)).toEqual({ slides: ['Le but', ''] });
  expect(ExportAsFixedFormat.mock.calls[0]?.slice(0, 7)).toEqual(['a.pdf', 2, 2, 0, 2, 1, 0]);
  expect(log).toEqual(['open: macros 3, alerts 1, links true', 'close', 'tidy']);
  expect(app).toMatchObject({ AutomationSecurity: 1, DisplayAlerts: 2 });
});

test('what a conversion that was stopped has left in PowerPoint is closed, and nothing of its user', () => {
  const closed: string[] = [];
  const presentation = (FullName: string) => ({ FullName, Saved: 0, Close: () => void closed.push(FullName) });
  const [left, own] = ['C:\\Users\\Jean.Dupont\\Temp\\office-1\\plan.pptx', 'C:\\plan.pptx'];
  const Presentations = playedList(presentation(own), presentation(left));
  const app = { AutomationSecurity: 3, Visible: -1, Presentations };
  closeLeft(() => playedObject(app), 'C:\\Users\\JEAN~1.DUP\\Temp\\office-1\\plan.pptx');
  expect(closed).toEqual([left]);
  expect(app.AutomationSecurity).toBe(1);
});

test('Excel tells how many pages each sheet has, and stays for a workbook that its user has opened meanwhile', async () => {
  const sheet = (Name: string, Visible: number, Count: number) => ({
    Name,
    Visible,
    PageSetup: { PrintComments: -4142, Pages: { Count } },
  });
  const shown = sheet('Budget', -1, 2);
  const { app, documents, log, office } = play('excel', {
    Sheets: playedList(shown, sheet('Calculs', 2, 4), sheet('Annexe', -1, 1)),
    ExportAsFixedFormat: () => {
      documents.Count = 1;
    },
  });
  const sheets = [
    { name: 'Budget', pages: 2 },
    { name: 'Calculs', pages: 0 },
    { name: 'Annexe', pages: 1 },
  ];
  expect(await toPdf({ kind: 'excel', ...ORDER, input: 'a.xlsx' }, office)).toEqual({ sheets });
  expect(shown.PageSetup.PrintComments).toBe(1);
  expect(log).toEqual(['watch 7', 'open: macros 3, alerts false, links true', 'close', 'watched']);
  expect(app).toMatchObject({ Visible: true, UserControl: true, AutomationSecurity: 1, DisplayAlerts: 2 });
});

test('the cells of a table stay as they are written', async () => {
  const input = join(temporaryFolder(), 'codes.csv');
  writeFileSync(input, 'Ville;Code\nBelley;01300');
  const { documents, log, office } = play('excel', { Sheets: playedList(), ExportAsFixedFormat() {} });
  await toPdf({ kind: 'excel', ...ORDER, input }, office);
  const [[given]] = documents.OpenText.mock.calls as [[{ Filename: string; FieldInfo: unknown[] }]];
  expect(given).toMatchObject({ Origin: 65001, OtherChar: ';', FieldInfo: expect.arrayContaining([[2, 2]]) });
  expect(readFileSync(given.Filename, 'utf8')).toContain('01300');
  expect(log).toContain('fit');
});

test.each([
  ['word', 'SaveAs2', { FileName: 'out', FileFormat: 0 }],
  ['excel', 'SaveAs', { Filename: 'out', FileFormat: 56 }],
] as const)('a copy of %s in its format of before 2007', async (kind, name, given) => {
  const save = vi.fn();
  await toLegacy(kind, 'in', 'out', play(kind, { [name]: save, CheckCompatibility: true }).office);
  expect(save).toHaveBeenCalledWith(expect.objectContaining(given));
});
