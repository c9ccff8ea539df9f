import { flushSync } from 'react-dom';
import { expect, test, vi } from 'vitest';
import { draw } from '../../../../../test/draw';
import { handmade } from '../../../../../test/fixtures/handmade';
import { playDocuments } from '../../../../../test/playDocuments';
import { defaultPortfolioLayout } from '../../../../core/attachments/portfolio';
import { loadAttachments } from '../../../state/attachments/attachments';
import { queued } from '../../kit/lists/queued';
import { attachFiles } from '../attachFiles';
import { attachmentsFeature } from '../feature';
import { FilePreview } from './FilePreview';
import { PortfolioLayoutDialog } from './PortfolioLayoutDialog';

const utf8 = (text: string) => new TextEncoder().encode(text);

async function openWith(files: Record<string, Uint8Array>) {
  const { app, open } = playDocuments([attachmentsFeature]);
  await open('/a.pdf', handmade('A'));
  await attachFiles(
    app,
    Object.entries(files).map(([name, bytes]) => ({ name, bytes })),
  );
  return { app, attached: await loadAttachments(app) };
}

test.each([
  ['a.txt', utf8(`${'é'.repeat(2999)}aé`), `${'é'.repeat(2999)}a…`],
  ['windows.csv', new Uint8Array([0xe9, 0x3b]), 'é;'],
  ['page.html', utf8('<script>'), 'Pas d’aperçu pour ce type'],
  ['script.xml', utf8('<img src=x onerror=alert()>'), '<img src=x onerror=alert()>'],
  ['faux.pdf', utf8('<html>'), 'Aperçu impossible'],
])('a preview of %s', async (name, bytes, shown) => {
  const { app, attached } = await openWith({ [name]: bytes });
  const [file] = attached;
  const preview = file && draw(app, <FilePreview file={file} onClose={() => {}} />);
  await vi.waitFor(() => expect(preview?.textContent).toContain(shown));
  expect(preview?.querySelector('img, script, iframe')).toBe(null);
});

test('an Office file is converted when that is asked for; why it fails is told, and it can be tried again', async () => {
  const { app, attached } = await openWith({ 'lettre.docx': utf8('PK') });
  const [file] = attached;
  const convert = vi.fn(async () => Promise.reject(new Error('document protégé')));
  const preview = draw(app, file && <FilePreview file={file} convert={convert} onClose={() => {}} />);
  const button = () => [...preview.querySelectorAll('button')].at(-1) as HTMLButtonElement;
  expect([button().textContent, convert.mock.calls]).toEqual(['Afficher l’aperçu', []]);
  flushSync(() => button().click());
  expect([button().disabled, preview.textContent]).toEqual([
    true,
    expect.stringContaining('Conversion pour l’aperçu…'),
  ]);
  await vi.waitFor(() => expect(preview.textContent).toContain('document protégé'));
  expect(button().disabled).toBe(false);
});

test('the layout is handed back by OK alone, with its titles trimmed; none may be blank', () => {
  const { app } = playDocuments();
  const saved = vi.fn();
  const layout = defaultPortfolioLayout(false);
  const dialog = draw(app, <PortfolioLayoutDialog layout={layout} files={[]} onSave={saved} onClose={() => {}} />);
  const [title] = dialog.querySelectorAll<HTMLInputElement>('li input:not([type])');
  const ok = [...dialog.querySelectorAll('button')].at(-1) as HTMLButtonElement;
  function type(text: string) {
    // React sees only what is set as the browser does.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(title, text);
    flushSync(() => title?.dispatchEvent(new Event('input', { bubbles: true })));
  }
  type('  ');
  expect(ok.disabled).toBe(true);
  type(' Pièce ');
  flushSync(() => ok.click());
  expect(saved).toHaveBeenCalledExactlyOnceWith({
    ...layout,
    fields: layout.fields.map((field, at) => (at ? field : { ...field, label: 'Pièce' })),
  });
});

test('two run at a time; what is no longer wanted is never begun', async () => {
  const ends: (() => void)[] = [];
  const begun: string[] = [];
  const leaving = new AbortController();
  const run = (name: string, { signal } = new AbortController()) =>
    queued(signal, () => {
      begun.push(name);
      return new Promise<void>(end => ends.push(end));
    }).catch(() => {});
  const runs = [run('a'), run('b'), run('late', leaving), run('c')];
  leaving.abort();
  await new Promise(done => setTimeout(done));
  expect(begun).toEqual(['a', 'b']);
  ends[0]?.();
  await vi.waitFor(() => expect(begun).toEqual(['a', 'b', 'c']));
  for (const end of ends) end();
  await Promise.all(runs);
});
