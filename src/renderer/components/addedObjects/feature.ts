/*
 * Ties the added objects to the window: tools, commands, typing, the page layer, clipboard,
 * deletion and the inputs of the ribbon. The heavier modules are imported inside the handlers, so
 * the first use of a command waits for its code. The ribbon is derived from the typed or selected
 * text and from the way signatures are placed, and start sets up what must run as long as the
 * feature does.
 */
import { lazy } from 'react';
import { styleOfPart } from '../../../core/addedObjects/typeLetters';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { objectsUi, objectTyping, selectedObjects } from '../../state/addedObjects';
import { commentClipboard } from '../../state/comments/commentClipboard';
import { documentState } from '../../state/document/document';
import type { BroughtInputs } from '../../state/frame/ribbonInputs';
import { loadHandwritten, signaturePlacing } from '../../state/signing/handwrittenSignatures';
import { toolSettings } from '../../state/tools';
import { viewPosition } from '../../state/viewer/viewer';
import type { AppWindow } from '../../window/appWindow';
import type { ClipboardAction, Feature } from '../../window/feature';
import { derive, watch } from '../../window/slices';
import { endElsewhere } from '../kit/typedBox/endElsewhere';

/** What measures texts and reads pictures is loaded at its first use. */
const edits = () => import('./editObjects');
const pictures = () => import('./pictures');

/**
 * False means that there is nothing here for the added objects to do. Otherwise the promise of the
 * work is returned.
 */
function useClipboard(app: AppWindow, action: ClipboardAction) {
  if (action !== 'paste') {
    if (!app.get(selectedObjects)?.objects.length) return false;
    return edits().then(({ copySelected }) => copySelected(app, action === 'cut'));
  }
  // Pasting goes to the current page of the view, not to the page of the selection.
  const page = app.get(documentState).pages[app.get(viewPosition).current];
  if (!page) return false;
  // At most one of the two clipboards should count: comments win if no objects are held. With the
  // editObject tool in hand, pasteCopied is called all the same.
  const hasComments = app.get(commentClipboard).comments.length > 0 && !app.get(objectsUi).clipboard;
  if (hasComments && app.get(toolSettings).tool !== 'editObject') return false;
  return import('./pasteCopied').then(({ pasteCopied }) => pasteCopied(app, page.id));
}

/** The added text that the ribbon formats. */
const formattedText = derive(
  ({ get }) => [get(objectsUi).typed, get(selectedObjects)],
  (typed, selected) => {
    // A text being typed goes before the selection. typed.style is spread last, so what was set
    // there overrides the style of the selected letters.
    if (typed) return { ...styleOfPart(typed.history.present.object, typed.history.present.selected), ...typed.style };
    // Among several selected objects, the first text gives its style.
    const text = selected?.objects.find(object => object.kind === 'text');
    return text?.kind === 'text' ? text.style : undefined;
  },
);

export const objectsFeature: Feature = {
  tools: ['addText', 'signature', 'clipArt'],
  commands: {
    insertImage: async app => (await pictures()).insertImageFile(app),
    editImageExternal: async app => (await import('./externalEditor')).editSelectedImage(app),
  },
  typing: objectTyping,
  layers: { objects: lazy(() => import('./ObjectLayer')) },
  areaActions: { erase: async (app, area) => (await import('./coverArea')).coverArea(app, area) },
  clipboards: { objects: useClipboard },
  deletions: {
    objects: {
      description: t('Supprimer les objets ajoutés sélectionnés.'),
      run: async app => (await edits()).removeSelected(app),
    },
  },
  ribbon: derive(
    app => [app, app.get(formattedText), app.get(signaturePlacing)],
    (app, textStyle, { asComment }): Partial<BroughtInputs> => ({
      ...(textStyle && {
        formatsText: true,
        textStyle,
        // The ribbon gets these handlers just while there is a text to format. Without one, the
        // spread of undefined adds no fields.
        changeTextStyle: patch =>
          void import('./typing/changeStyle').then(({ changeStyle }) => changeStyle(app, patch)),
      }),
      signatures: loadHandwritten,
      signatureAsComment: asComment,
      // asComment is the value this derivation was made with, and a change of signaturePlacing
      // makes a new one, so each toggle starts from the present state.
      toggleSignatureAsComment: () => app.set(signaturePlacing, { asComment: !asComment }),
    }),
  ),
  // The watch drops the copied objects as soon as the comment clipboard changes. That is why
  // copySelected empties the comments before it stores its objects: in the other order, they would
  // be wiped at once. allOff joins both subscriptions into one.
  start: app =>
    allOff(
      endElsewhere(app, objectsUi, ({ typed }) => typed?.opened, '.typing-frame'),
      // What was copied last is pasted.
      watch(
        app,
        commentClipboard,
        ({ comments }) => comments,
        () => app.set(objectsUi, { clipboard: null }),
      ),
    ),
};
