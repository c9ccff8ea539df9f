/*
 * Opens a PDF whose form is pure XFA and returns its pages laid out for filling in. The XFA stream
 * is split first, then the engine lays out the form and `prepareControls` adjusts its controls by
 * the template. When some controls turn out to have no data, that is added to the file, which is
 * then opened a second time. Whoever gets the form has to call its `destroy`.
 */
import { addData } from '../../../core/forms/xfa/addData';
import { type LaidOut, prepareControls } from '../../../core/forms/xfa/layout';
import { splitXfaStream } from '../../../core/forms/xfa/splitXfaStream';
import { readTemplate } from '../../../core/forms/xfa/template';
import { readPackets } from '../../../core/forms/xfa/xfaFile';
import { locale, t } from '../../i18n';
import { type EngineDocument, enginePage, startPdf } from './engine';
import { forEngine } from './readSource';

export { XfaLayer } from './engineLibrary';

interface XfaPage {
  layout: LaidOut;
  /** In points. */
  width: number;
  height: number;
}

export interface XfaForm {
  pdf: EngineDocument;
  pages: readonly XfaPage[];
  destroy(): Promise<void>;
}

/** Null when the document has an ordinary form, too: that one is filled in on the pages. */
export async function openXfaForm(bytes: Uint8Array, password = '', signal?: AbortSignal): Promise<XfaForm | null> {
  const split = await splitXfaStream(bytes, password);
  const template = readTemplate((await readPackets(split, password)).get('template') ?? '');

  async function open(file: Uint8Array) {
    // The password can come back in another form than it was typed, so the engine must get this
    // one.
    const given = await forEngine(file, password);
    const { pdf, destroy } = await startPdf(given.bytes, given.password, { enableXfa: true, signal });
    try {
      if (!pdf.isPureXfa) return await destroy().then(() => null);
      const pages: XfaPage[] = [];
      for (let index = 0; index < pdf.numPages; index++) {
        const page = await enginePage(pdf, index);
        const layout = (await page.getXfa()) as LaidOut | null;
        const [left = 0, top = 0, right = 0, bottom = 0] = page.view;
        // A page without a layout is left out, so a position in `pages` need not be the page's
        // index in the file.
        if (layout) pages.push({ layout, width: right - left, height: bottom - top });
      }
      const layouts = pages.map(({ layout }) => layout);
      const keepsNothing = t('Le formulaire ne garde pas cette réponse.');
      return { pdf, pages, destroy, withoutData: prepareControls(layouts, { template, locale, keepsNothing }) };
    } catch (error) {
      await destroy();
      throw error;
    }
  }

  const form = await open(split);
  if (!form?.withoutData.length) return form;
  const complete = await addData(split, password, form.withoutData);
  // The same array back means that nothing was added: opening it again would gain nothing.
  if (complete === split) return form;
  await form.destroy();
  return open(complete);
}
