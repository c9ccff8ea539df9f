import { type Attachment, attachmentId } from '../document/attachment';
import type { PortfolioLayout } from './portfolio';

/** The file shown first may have got another name; once it has gone, the document's own pages are shown. */
export function followInitial(
  layout: PortfolioLayout,
  before: readonly Attachment[],
  now: readonly Attachment[],
): PortfolioLayout {
  const isInitial = (file: Attachment) => attachmentId(file) === layout.initial;
  const shown = before.find(isInitial);
  if (!shown) return layout;
  const file = now.find(({ id }) => id === shown.id) ?? now.find(isInitial);
  if (file && isInitial(file)) return layout;
  const { initial, ...rest } = layout;
  return file ? { ...rest, initial: attachmentId(file) } : rest;
}
