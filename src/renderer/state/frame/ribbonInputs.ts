import type { SelectedFormat } from '../../../core/comments/commentFormat';
import type { CustomStamp } from '../../../core/comments/customStamp';
import type { DocumentExtras } from '../../../core/document/extras';
import type { Favorite, Favorites } from '../../../core/favorites/favorites';
import type { HighlightKind } from '../../../core/forms/highlightKinds';
import type { ArrangeOperation } from '../../../core/placed/arrangeLabels';
import { isProtected } from '../../../core/protection/security';
import type { HandwrittenSignature } from '../../../core/signing/looks';
import type { TextStyle } from '../../../core/textStyle/textStyle';
import type { Off } from '../../../shared/signal';
import type { AppWindow } from '../../window/appWindow';
import { provided } from '../../window/feature';
import { type Derived, derive } from '../../window/slices';
import { documentState, hasDoc } from '../document/document';
import { changeToolSettings, FOLLOW_TOOLS, type Tool, type ToolSettings, toolSettings } from '../tools';
import { viewAids } from '../viewer/viewAids';
import { viewSettings } from '../viewer/viewer';
import { panelState } from './panels';
import { themeState } from './themes';

export interface Named {
  id: string;
  name: string;
}

/** What features bring to the ribbon, as their `ribbon`. */
export interface BroughtInputs {
  /** In the place of the window's own, which knows no selected comments. */
  changeSettings(change: Partial<ToolSettings>): void;
  selectedComment: SelectedFormat | null;
  /** Why its look can't be changed. */
  formatRefusal: string | undefined;
  /** How many comments a change of format reaches. */
  commentCount: number;
  arrangeComments(operation: ArrangeOperation): void;
  selectPageComments(): void;
  notePopups: boolean;

  /** Asked each time their menu opens, as the plans are. */
  standardStamps(): readonly CustomStamp[];

  /** An added text is selected, or being typed. */
  formatsText: boolean;
  textStyle: TextStyle;
  changeTextStyle(change: Partial<TextStyle>): void;
  openFontDialog(): void;
  textDefaultKept: boolean;
  keepTextDefault(style: TextStyle | null): void;
  systemFonts: readonly string[];

  highlightFields: boolean;
  highlightKind: HighlightKind;
  setHighlightKind(kind: HighlightKind): void;
  setFieldTabOrder(order: NonNullable<DocumentExtras['fieldTabOrder']> | null): void;
  tabPicking: boolean;
  /** Or ends it. */
  startTabPicking(): void;
  selectedFieldCount: number;
  selectPageFields(sameKind: boolean): void;
  arrangeFields(operation: ArrangeOperation): void;
  centerFields(direction: 'horizontal' | 'vertical' | 'both'): void;
  copyFields(cut: boolean): void;
  pasteFields(): void;
  canPasteFields: boolean;

  /** Handwritten ones, as PNG. Asked each time their menu opens. */
  signatures(): readonly HandwrittenSignature[];
  signatureAsComment: boolean;
  toggleSignatureAsComment(): void;
  signaturePlans(): readonly (Named & { certify?: boolean })[];
  signWithPlan(id: string): void;
  protectionPlans(): Promise<readonly Named[]>;
  protectWithPlan(id: string): void;

  /** Asked each time their menu opens. */
  favorites(): Favorites;
  /** The document, at the page in view. */
  addFavorite(collectionId: string): void;
  openFavorite(favorite: Favorite): void;
  manageFavorites(): void;

  showOcrText: boolean;
  creationProfileId: string;
  creationProfiles: readonly Named[];
  setCreationProfileId(id: string): void;
  /** The profiles are known for as long as they are seen. */
  followCreationProfiles(): Off;
}

const broughtInputs = derive(
  app => app.get(provided).ribbon.map(brought => app.get(brought)),
  (...brought): Partial<BroughtInputs> => Object.assign({}, ...brought),
);

function windowValues({ get }: AppWindow) {
  const { following, extras, file, pages } = get(documentState);
  const { zoom, twoPages, continuous, coverPage, split } = get(viewSettings);
  return {
    hasDoc: get(hasDoc) && !following,
    canFavorite: !!file?.location && pages.length > 0,
    settings: get(toolSettings),
    panel: get(panelState).open,
    theme: get(themeState).theme,
    zoomMode: zoom.mode,
    twoPages,
    continuous,
    coverPage,
    split,
    viewAids: get(viewAids),
    fieldTabOrder: extras.fieldTabOrder ?? null,
    reviewActive: !!extras.review,
    isProtected: isProtected(extras.security),
    certificateProtected: !!extras.certificates,
    tagged: !!extras.tagging,
  };
}

/** All that the ribbon shows besides its commands. Neither a zoom nor a change of a page makes it another. */
export const ribbonInputs = derive(
  app => [app, app.get(broughtInputs), app.get(hasDoc), ...Object.values(windowValues(app))],
  (app, brought, shown, ..._values) => {
    const values = windowValues(app);
    return {
      ...values,
      toolEnabled: (tool: Tool) => values.hasDoc || (shown && FOLLOW_TOOLS.some(other => other === tool)),
      changeSettings: (change: Partial<ToolSettings>) => changeToolSettings(app, change),
      ...brought,
    };
  },
);

export type RibbonInputs = typeof ribbonInputs extends Derived<infer Inputs> ? Inputs : never;
