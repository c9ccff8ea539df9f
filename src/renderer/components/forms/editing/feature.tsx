/*
 * Connects field editing to the window: its tools, the layer over a page, the clipboard, deletion
 * and the inputs of the ribbon. The code that changes fields sits behind dynamic imports, so most
 * actions first await a module and then call it with the app. Selection, tool and copied fields
 * live in shared slices; the ribbon's counts and flags are derived from them.
 */
import { lazy } from 'react';
import { allOff } from '../../../../shared/signal';
import { t } from '../../../i18n';
import type { LayerProps } from '../../../layers';
import { objectsUi } from '../../../state/addedObjects';
import { commentClipboard } from '../../../state/comments/commentClipboard';
import { documentState } from '../../../state/document/document';
import { formFilling } from '../../../state/forms/formFilling';
import { reading } from '../../../state/frame/frame';
import type { BroughtInputs } from '../../../state/frame/ribbonInputs';
import { selection } from '../../../state/selection';
import { drawnField, FIELD_TOOLS, toolSettings } from '../../../state/tools';
import type { AppWindow } from '../../../window/appWindow';
import type { ClipboardAction, Feature } from '../../../window/feature';
import { useSlice } from '../../../window/hooks';
import { derive, watch } from '../../../window/slices';
import { fieldClipboard, shareFields } from './fieldClipboard';

/** What changes fields is loaded at its first use. */
const edits = () => import('./editFields');
const copies = () => import('./copyFields');
/**
 * Rendered only through FieldLayer, so its module is not fetched while no page needs it.
 */
const FieldSurface = lazy(() => import('./FieldSurface'));

/**
 * Fields without an origin are not in the file, so the surface has to show them even when no field
 * tool is in hand. Deleted ones do not count.
 */
const hasNewFields = ({ page }: LayerProps) => page.fields.some(({ origin, deleted }) => !origin && !deleted);

/**
 * A field tool brings up the surface on every page, even in reading mode. Without one, a page
 * needs new fields and reading mode must be off. While the document is following, nothing is shown
 * in either case.
 */
function FieldLayer(layer: LayerProps) {
  const isAtWork = useSlice(toolSettings, ({ tool }) => tool === 'fieldEdit' || !!drawnField(tool));
  const isFollowing = useSlice(documentState, ({ following }) => following);
  const isReading = useSlice(reading, ({ readingMode }) => readingMode);
  return (isAtWork || (hasNewFields(layer) && !isReading)) && !isFollowing && <FieldSurface {...layer} />;
}

/** With a field tool in hand, fields go before all that was copied since. */
function useClipboard(app: AppWindow, action: ClipboardAction) {
  const isSelected = !!app.get(selection).fields;
  // The result is false when no field is selected; otherwise it is the promise of the copy.
  if (action !== 'paste') return isSelected && copies().then(({ copySelected }) => copySelected(app, action === 'cut'));
  if (!app.get(fieldClipboard).copied) return false;
  const { tool } = app.get(toolSettings);
  // With a comment on its clipboard and neither a field tool nor selected fields, a paste is
  // declined here with false. With "fieldEdit" in hand, the same paste takes the fields. With no
  // other copies around, fields are pasted under any tool but "editObject".
  const isAtWork = isSelected || tool === 'fieldEdit' || !!drawnField(tool);
  const isOther = app.get(commentClipboard).comments.length > 0 || !!app.get(objectsUi).clipboard;
  return (
    (isAtWork || (!isOther && tool !== 'editObject')) && copies().then(({ pasteCopied }) => pasteCopied(app, isAtWork))
  );
}

export const fieldEditingFeature: Feature = {
  tools: ['fieldEdit', ...(Object.keys(FIELD_TOOLS) as (keyof typeof FIELD_TOOLS)[])],
  layers: { fields: FieldLayer },
  clipboards: { fields: useClipboard },
  deletions: {
    fields: {
      description: t('Supprimer les champs sélectionnés.'),
      run: async app => (await edits()).removeSelected(app),
    },
  },
  ribbon: derive(
    app => [app, app.get(selection).fields?.ids.length ?? 0, !!app.get(fieldClipboard).copied],
    (app, selectedFieldCount, canPasteFields): Partial<BroughtInputs> => ({
      selectedFieldCount,
      canPasteFields,
      // `isSameKind` decides between the fields like the first selected one and all fields of the
      // page.
      selectPageFields: async isSameKind => (await edits()).selectAlike(app, isSameKind),
      arrangeFields: async operation => (await edits()).arrangeSelected(app, operation),
      centerFields: async direction => (await edits()).centerSelected(app, direction),
      copyFields: async cuts => (await copies()).copySelected(app, cuts),
      pasteFields: async () => (await copies()).pasteFields(app),
    }),
  ),
  // Returns the two subscriptions joined by allOff, so they end together.
  start: app =>
    allOff(
      shareFields(app),
      // The selection ends: nobody then thinks of what the key Delete would take away.
      watch(
        app,
        formFilling,
        ({ focused }) => focused,
        focused => focused && app.get(selection).fields && app.set(selection, { fields: null }),
      ),
    ),
};
