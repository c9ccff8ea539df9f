import type { Attachment } from '../../../core/document/attachment';
import { t } from '../../i18n';
import { pageViewFor } from '../../pdf/editing/pageView';
import { enginePage } from '../../pdf/opening/engine';
import { readFragments } from '../../pdf/reading/pageText';
import { attachments } from '../../state/attachments/attachments';
import { documentState } from '../../state/document/document';
import { setNotice, setStatus } from '../../state/frame/status';
import type { AppWindow } from '../../window/appWindow';

const unspaced = (text: string) => text.replace(/\s/g, '');

/**
 * Says what was done with these files, as they were before. Covers of ours follow by themselves; one that another program
 * has made, or that the user has written anew, may go on naming them.
 */
export async function tellOfCover(app: AppWindow, files: readonly Pick<Attachment, 'name'>[], done = '') {
  let text = await coverText(app).catch(() => '');
  // "1.pdf" is also the end of "Annexe 1.pdf", which is still there.
  for (const { name } of app.get(attachments) ?? []) text = text.replaceAll(unspaced(name), '\n');
  const named = files.find(({ name }) => text.includes(unspaced(name)));
  if (!named) return done ? setStatus(app, done) : undefined;
  const { name } = named;
  const left = t('La première page nomme encore « {name} » : corrigez-la, ou caviardez ce nom.', { name });
  setNotice(app, done ? `${done} ${left}` : left);
}

async function coverText(app: AppWindow) {
  const { pages, extras } = app.get(documentState);
  const [page] = pages;
  const source = page && app.doc.source(page.sourceId);
  const hasCover = extras.portfolio || extras.info.pageMode === 'UseAttachments';
  if (!source || !hasCover) return '';
  // What the file has of these isn't shown any more.
  if (page.takenLayer)
    return unspaced(page.objects.map(object => (object.kind === 'text' ? object.text : '')).join(' '));
  const { pdf, pageIndex } = await pageViewFor(page, source);
  const { fragments } = await readFragments(await enginePage(pdf, pageIndex));
  return unspaced(fragments.map(({ str }) => str).join(''));
}
