/*
 * Shows a page of the open document with the header and footer of the draft over it. The page
 * number is kept here, while `pages.render` draws the page and takes `overlay` to lay the
 * decorations on it. The slider sets the page, and selecting another section moves it.
 */
import { useState } from 'react';
import type { HeaderFooterDraft } from '../../../../core/decorations/draft/draft';
import { sectionPages } from '../../../../core/decorations/draft/sections';
import { inRange } from '../../../../core/decorations/pageRange';
import type { Rect } from '../../../../core/geometry/geometry';
import { t } from '../../../i18n';
import { documentState } from '../../../state/document/document';
import { useSlice } from '../../../window/hooks';
import { HeaderFooterPreview } from '../HeaderFooterPreview';
import { PagePreview, type PreviewPages } from '../PagePreview';
import { useCreationDate } from '../useCreationDate';

/** In pixels; in a low window, the height that the dialog has for it. */
const ROOM = { width: 360, height: 510 };
/**
 * Subtracted from the height of the window: 600 pixels leave 385 for the page, and from 725 on it
 * has its full 510.
 */
const ROUND_ABOUT = 215;

interface DocumentSampleProps {
  draft: HeaderFooterDraft;
  /** Of the open document. */
  pages: PreviewPages;
}

/** A page of the document as a save will write it. Another section begins with its first page. */
export function DocumentSample({ draft: { settings, section }, pages }: DocumentSampleProps) {
  const info = useSlice(documentState, ({ extras }) => extras.info);
  const created = useCreationDate(settings);
  // The page is stored with the section it was chosen in, so a choice made in another section
  // stops counting without an effect to reset it.
  const [chosen, setChosen] = useState({ section, page: pages.current });
  const { from } = sectionPages(settings, section);
  const { count, title } = pages;
  const room = { ...ROOM, height: Math.min(ROOM.height, innerHeight - ROUND_ABOUT) };
  // A section may begin after the end of the document: one from page 8 shows page 5 of 5.
  const page = Math.min(chosen.section === section ? chosen.page : from, count);
  const overlay = (view: Rect, rotation: number) =>
    inRange(settings.range, page) && (
      <HeaderFooterPreview
        extras={{ headerFooter: settings, info }}
        {...{ view, rotation, page, pages: count, title, ...(created && { created }) }}
      />
    );
  return (
    <PagePreview
      label={t('Aperçu')}
      count={count}
      page={page}
      onPage={page => setChosen({ section, page })}
      height={room.height}
    >
      {pages.render(page, room, overlay)}
    </PagePreview>
  );
}
