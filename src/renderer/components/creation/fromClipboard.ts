/*
 * Makes a PDF of what the clipboard holds and opens it as an unsaved document. The richest content
 * wins: a picture, then formatted text, then plain text. All of it runs as one action, whose
 * signal is passed to the converters so that cancelling reaches them.
 */
import { WEB_DEFAULTS } from '../../../core/creation/webPages';
import { t } from '../../i18n';
import { imageFilesToPdf } from '../../pdf/creation/images';
import { textToPdf } from '../../pdf/creation/text';
import { setNotice } from '../../state/frame/status';
import type { ActionWindow, AppWindow } from '../../window/appWindow';
import { finishCreated, tellCreated } from '../files/incoming/finishCreated';
import { openDocuments } from '../files/opening/openDocuments';

export const fromClipboard = (app: AppWindow) =>
  app.run(t('PDF depuis le presse-papiers'), async app => {
    // Shows the notice before the clipboard is read, which may take a while.
    app.track(() => t('Conversion de « {name} »…', { name: t('Presse-papiers') }))(0, 1);
    const bytes = await clipboardPdf(app);
    if (!bytes)
      return setNotice(
        app,
        t('Le presse-papiers est vide (ou ne contient ni image, ni texte) : copiez d’abord quelque chose.'),
      );
    const { file, trouble } = await finishCreated(app, { name: 'Presse-papiers.pdf', bytes, unsaved: true });
    await openDocuments(app, [[file]]);
    // Told last, so that the opening of the document doesn't replace it.
    tellCreated(app, t('PDF créé à partir du presse-papiers : pensez à l’enregistrer.'), trouble);
  });

/** Of its picture, else of its formatted text, else of its plain text. */
async function clipboardPdf({ platform, signal }: ActionWindow) {
  const { clipboard } = navigator;
  // A refused or failed read counts as an empty clipboard, which still leaves `readText` to try
  // below.
  const items = await clipboard.read().catch((): ClipboardItem[] => []);
  // Looks through the items in their order and returns the first type that fits, or undefined. The
  // content is fetched only when `content` is called.
  const first = (isWanted: (type: string) => boolean) =>
    items.flatMap(item => item.types.filter(isWanted).map(type => ({ type, content: () => item.getType(type) })))[0];

  // SVG is passed over, so such a copy falls back to its formatted or plain text.
  const picture = first(type => type.startsWith('image/') && !type.startsWith('image/svg'));
  if (picture) {
    const bytes = new Uint8Array(await (await picture.content()).arrayBuffer());
    // 'image/png' gives the name 'presse-papiers.png'.
    const name = `presse-papiers.${picture.type.slice('image/'.length)}`;
    return imageFilesToPdf([{ name, bytes }], 'a4', signal);
  }
  const page = first(type => type === 'text/html');
  if (page) {
    const copied = await (await page.content()).text();
    // Without a title, the browser would write its own address. The first one counts.
    const html = `${copied}<title>${t('Presse-papiers')}</title>`;
    return (await platform.web.toPdf({ kind: 'html', html }, WEB_DEFAULTS, signal)).bytes;
  }
  // `readText` is a fallback for a missing plain text type, not for an empty one: an empty text is
  // still a result here.
  const text = (await first(type => type === 'text/plain')?.content())?.text() ?? clipboard.readText().catch(() => '');
  const written = await text;
  // Blank text counts as nothing, which leads to the notice about an empty clipboard. Otherwise
  // the text is converted with its outer spaces intact.
  return written.trim() ? textToPdf(written, t('Presse-papiers'), signal) : undefined;
}
