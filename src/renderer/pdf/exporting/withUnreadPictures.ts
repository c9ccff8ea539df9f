import { savePdf } from '../../../core/pdf/savePdf';
import { completePages } from '../printing/completePages';
import { drawerOf } from '../printing/drawUnread';
import type { UnreadPages } from '../printing/unreadPages';
import type { ExportSource } from './exportSource';

/** The PDF with pictures of the pages that a build left blank, since only the rendering engine can read them. */
export async function withUnreadPictures({ doc, onProgress }: ExportSource, unread: UnreadPages) {
  const pdf = await doc();
  const pages = pdf.getPages();
  const complete = completePages(pdf, { comments: false, fieldsOnly: false }, unread.pages, drawerOf(unread));
  for (const [index, page] of pages.entries()) {
    onProgress(index, pages.length);
    await complete(page);
  }
  return { bytes: await savePdf(pdf) };
}
