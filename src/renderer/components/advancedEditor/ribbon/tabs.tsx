import { t } from '../../../i18n';
import type { RibbonTab } from '../../ribbon/Ribbon';
import { FindGroup } from '../changes/FindGroup';
import { ReviewGroup } from '../changes/ReviewGroup';
import { ParagraphDialogsGroup, ParagraphGroup } from '../formats/ParagraphGroup';
import { ClipboardGroup } from '../letters/ClipboardGroup';
import { TextGroup } from '../letters/TextGroup';
import { InsertGroups } from '../objects/InsertGroups';
import { PagesGroup } from '../pages/PagesGroup';
import { PaperGroup } from '../pages/PaperGroup';
import { CloseGroup } from './CloseGroup';

/** Each group is in the folder of what it is about. */
export const TABS: readonly RibbonTab[] = [
  {
    id: 'advanced',
    label: t('Édition avancée'),
    content: (
      <>
        <ClipboardGroup />
        <TextGroup />
        <ParagraphGroup />
        <FindGroup />
        <CloseGroup />
      </>
    ),
  },
  {
    id: 'insert',
    label: t('Insertion'),
    content: (
      <>
        <PagesGroup />
        <InsertGroups />
      </>
    ),
  },
  {
    id: 'layout',
    label: t('Mise en page'),
    content: (
      <>
        <PaperGroup />
        <ParagraphDialogsGroup />
      </>
    ),
  },
  { id: 'review', label: t('Révision'), content: <ReviewGroup /> },
  { id: 'view', label: t('Affichage'), content: null },
];
