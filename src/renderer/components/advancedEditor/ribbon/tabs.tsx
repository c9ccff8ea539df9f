import type { ExtraBox } from '../../../../core/advancedEditor/additions/advancedExtras';
import { t } from '../../../i18n';
import type { RibbonTab } from '../../ribbon/Ribbon';
import { FindGroup } from '../changes/FindGroup';
import { ReviewGroup } from '../changes/ReviewGroup';
import { ParagraphDialogsGroup, ParagraphGroup } from '../formats/ParagraphGroup';
import { ClipboardGroup } from '../letters/ClipboardGroup';
import { TextGroup } from '../letters/TextGroup';
import { ImageTab } from '../objects/ImageTab';
import { ShapeTab } from '../objects/ShapeTab';
import { TextBoxTab } from '../objects/TextBoxTab';
import { PagesGroup } from '../pages/PagesGroup';
import { PaperGroup } from '../pages/PaperGroup';
import { TableTab } from '../tables/TableTab';
import { CloseGroup } from './CloseGroup';
import { HistoryGroup } from './HistoryGroup';
import { Hideable } from './hiddenGroups';
import { InsertGroups } from './InsertGroups';
import { ViewTab } from './ViewTab';
import { ZoomGroup } from './ZoomGroup';

/** Each group is in the folder of what it is about. */
export const TABS: readonly RibbonTab[] = [
  {
    id: 'advanced',
    label: t('Édition avancée'),
    content: (
      <>
        <Hideable group="Presse-papiers">
          <ClipboardGroup />
        </Hideable>
        <Hideable group="Édition">
          <HistoryGroup />
        </Hideable>
        <Hideable group="Texte">
          <TextGroup />
        </Hideable>
        <Hideable group="Paragraphe">
          <ParagraphGroup />
        </Hideable>
        <Hideable group="Recherche">
          <FindGroup />
        </Hideable>
        <Hideable group="Affichage">
          <ZoomGroup label={t('Affichage')} />
        </Hideable>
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
  { id: 'view', label: t('Affichage'), content: <ViewTab /> },
];

/** What is shown while such a box is selected. */
export const BOX_TABS: Readonly<Record<ExtraBox['kind'], RibbonTab>> = {
  table: { id: 'table', label: t('Tableau'), contextual: true, content: <TableTab /> },
  image: { id: 'box', label: t('Image'), contextual: true, content: <ImageTab /> },
  shape: { id: 'box', label: t('Forme'), contextual: true, content: <ShapeTab /> },
  text: { id: 'box', label: t('Zone de texte'), contextual: true, content: <TextBoxTab /> },
};
