import { randomBytes } from 'node:crypto';
import { copyFileSync, readFileSync } from 'node:fs';
import { extname } from 'node:path';
import { readText } from '../../../../core/document/readText';
import { french } from '../../../../core/i18n';
import type { OfficeKind } from '../../../../core/office/officeKind';
import { separatorOf } from '../../../../core/office/tableText';
import type { Automation, Create, Value } from '../calls/automation';

/** How Office is reached. */
export interface Office {
  create: Create;
  /** Ends the program of this window should this process be lost. Returns what tells that it has been asked to quit. */
  watch(window: number): () => void;
  /** Has `closeLeft` called should this process be lost. Returns what tells that nothing is left. */
  tidyAfter(presentation: string): () => void;
  /** Told once all this is in place: until then the core lets this process live. */
  mayEnd(): Promise<void>;
}

interface Program {
  name: string;
  /** What it says of the documents that are open. */
  documents: string;
  /** For `DisplayAlerts`. */
  silent: number | boolean;
  absent: string;
  open(documents: Automation, path: string, app: Automation): Automation;
  close(document: Automation): void;
}

const MACROS_DISABLED = 3;
const [YES, NO] = [-1, 0];
const DONT_SAVE = 0;
const NOT_INSTALLED = [0x800401f3, 0x80040154];

/** Whoever knows it is let in; all others are refused at once, in place of being asked. */
const wrongPassword = () => randomBytes(6).toString('hex');

const PROGRAMS: Readonly<Record<OfficeKind, Program>> = {
  word: {
    name: 'Word.Application',
    documents: 'Documents',
    silent: 0,
    absent: french('Microsoft Word n’est pas installé sur ce poste.'),
    open: (documents, path) =>
      documents.get('Open', {
        FileName: path,
        ConfirmConversions: false,
        ReadOnly: true,
        AddToRecentFiles: false,
        PasswordDocument: wrongPassword(),
        NoEncodingDialog: true,
      }),
    close: document => document.get('Close', DONT_SAVE),
  },
  excel: {
    name: 'Excel.Application',
    documents: 'Workbooks',
    silent: false,
    absent: french('Microsoft Excel n’est pas installé sur ce poste.'),
    open(workbooks, path, app) {
      if (extname(path).toLowerCase() === '.csv') return openTable(workbooks, path, app);
      return workbooks.get('Open', {
        Filename: path,
        UpdateLinks: 0,
        ReadOnly: true,
        Password: wrongPassword(),
        IgnoreReadOnlyRecommended: true,
        Notify: false,
        AddToMru: false,
      });
    },
    close: workbook => workbook.get('Close', false),
  },
  powerpoint: {
    name: 'PowerPoint.Application',
    documents: 'Presentations',
    silent: 1,
    absent: french('Microsoft PowerPoint n’est pas installé sur ce poste.'),
    open: (presentations, path) =>
      presentations.get('Open', { FileName: path, ReadOnly: YES, Untitled: NO, WithWindow: NO }),
    close(presentation) {
      presentation.put('Saved', YES);
      presentation.get('Close');
    },
  },
};

const COLUMNS = 500;
const UTF8 = 65001;
const DELIMITED = 1;
const IN_DOUBLE_QUOTES = 1;
const AS_TEXT = 2;

/** Every cell as it is written: "01000" is a postal code. Of a file named .csv Excel would not hear how to read it. */
function openTable(workbooks: Automation, path: string, app: Automation) {
  const copy = `${path}.txt`;
  copyFileSync(path, copy);
  const separator = separatorOf(readText(readFileSync(path)) ?? '');
  workbooks.get('OpenText', {
    Filename: copy,
    Origin: UTF8,
    DataType: DELIMITED,
    TextQualifier: IN_DOUBLE_QUOTES,
    Tab: separator === '\t',
    Other: separator !== '\t',
    OtherChar: separator,
    FieldInfo: Array.from({ length: COLUMNS }, (_, index) => [index + 1, AS_TEXT]),
  });
  // Or each cell would hide the end of the one before it.
  app.get('ActiveSheet').get('UsedRange').get('Columns').get('AutoFit');
  return app.get('ActiveWorkbook');
}

/**
 * Opens a document of a stranger, which nobody sees, and hands it to `use`. Word and Excel start anew for it. PowerPoint
 * runs once only: if the user has it open, it stays as he has it.
 */
export async function openDocument<Result>(
  kind: OfficeKind,
  path: string,
  { create, watch, tidyAfter, mayEnd }: Office,
  use: (document: Automation) => Result,
): Promise<Result> {
  const program = PROGRAMS[kind];
  const app = start(create, program);
  const documents = app.get(program.documents);
  const before = documents.get<number>('Count');
  const isFree = () => documents.get<number>('Count') <= before;
  const isOurs = !app.get<boolean | number>('Visible') && (kind !== 'powerpoint' || before === 0);
  let [settings, links, hasQuit] = [() => {}, () => {}, () => {}];
  try {
    settings = change(app, { AutomationSecurity: MACROS_DISABLED, DisplayAlerts: program.silent });
    if (kind === 'word') allowAutoMacros(app, false);
    // Word keeps this one.
    if (kind === 'word') links = change(app.get('Options'), { UpdateLinksAtOpen: false });
    if (isOurs) hasQuit = watchProgram(app, kind, watch);
    else if (kind === 'powerpoint') hasQuit = tidyAfter(path);
    await mayEnd();
    const document = program.open(documents, path, app);
    try {
      return use(document);
    } finally {
      quietly(() => program.close(document));
    }
  } finally {
    links();
    quietly(() => {
      if (isOurs && isFree()) return void app.get('Quit', ...(kind === 'word' ? [DONT_SAVE] : []));
      settings();
      if (isOurs) handOver(app, kind);
    });
    hasQuit();
  }
}

function start(create: Create, { name, absent }: Program) {
  try {
    return create(name);
  } catch (cause) {
    throw NOT_INSTALLED.includes(Object(cause).code) ? new Error(absent, { cause }) : cause;
  }
}

/** Returns what puts back the values from before. */
function change(object: Automation, values: Readonly<Record<string, Value>>) {
  const before = Object.keys(values).map(name => [name, object.get<Value>(name)] as const);
  for (const [name, value] of Object.entries(values)) object.put(name, value);
  return () => {
    for (const [name, value] of before) quietly(() => object.put(name, value));
  };
}

/** By its main window, hidden as it is. One that does not tell it goes without. */
function watchProgram(app: Automation, kind: OfficeKind, watch: Office['watch']) {
  let empty: Automation | undefined;
  try {
    // The windows of Word belong to documents, and may go with them.
    if (kind === 'word') empty = app.get('Documents').get('Add');
    return watch((empty?.get('ActiveWindow') ?? app).get<number>('Hwnd'));
  } catch {
    return () => {};
  } finally {
    quietly(() => empty?.get('Close', DONT_SAVE));
  }
}

const MACROS_ALLOWED = 1;

/** Closes what a conversion that was stopped has left, unseen, in the PowerPoint of its user, which would never end. */
export function closeLeft(create: Create, path: string) {
  const { name, close } = PROGRAMS.powerpoint;
  const app = create(name);
  // As PowerPoint has it from its start: this is about documents that programs open.
  app.put('AutomationSecurity', MACROS_ALLOWED);
  for (const presentation of itemsOf(app.get('Presentations')))
    if (placeOf(presentation.get('FullName')) === placeOf(path)) close(presentation);
  if (!app.get<number>('Visible') && !app.get('Presentations').get<number>('Count')) app.get('Quit');
}

/** Each conversion has a folder of its own, which Windows may know by a short path and a long one. */
const placeOf = (path: string) => path.split('\\').slice(-2).join('\\');

export const itemsOf = (list: Automation) =>
  Array.from({ length: list.get<number>('Count') }, (_, index) => list.get('Item', index + 1));

/** Windows has opened another document of the user in it meanwhile. */
function handOver(app: Automation, kind: OfficeKind) {
  app.put('Visible', true);
  if (kind === 'excel') app.put('UserControl', true);
  if (kind === 'word') allowAutoMacros(app, true);
}

/** Those of the company's own templates, which Word runs all the same, may ask something that nobody sees. */
const allowAutoMacros = (app: Automation, isAllowed: boolean) =>
  quietly(() => app.get('WordBasic').get('DisableAutoMacros', isAllowed ? 0 : 1));

/** For what must not hide the failure before it. */
function quietly(act: () => void) {
  try {
    act();
  } catch {
    // The program has gone, or has nothing to undo.
  }
}
