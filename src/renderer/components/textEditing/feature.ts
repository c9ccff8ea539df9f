/*
 * Registers text editing with the window: its tool, layer, notice, deletion, ribbon inputs and the
 * watchers that run from start. State lives in the slices textEditing and textStyles; the ribbon
 * is derived from them and gets the paragraph's own inputs as soon as one is chosen and
 * textEditing has a `ribbon` function. Heavier code is imported on demand, when the tool is taken
 * up or a paragraph deleted. The watchers drop whatever refers to paragraphs that a new edition or
 * a removal has made stale.
 */
import { DEFAULT_TEXT_STYLE } from '../../../core/textStyle/textStyle';
import { allOff } from '../../../shared/signal';
import { t } from '../../i18n';
import { documentState } from '../../state/document/document';
import type { BroughtInputs } from '../../state/frame/ribbonInputs';
import { setStatus } from '../../state/frame/status';
import { forgetReadings } from '../../state/ocr/scannedPages';
import { redactionNote } from '../../state/redaction/redaction';
import { selectOnPage } from '../../state/selection';
import { toolSettings } from '../../state/tools';
import { shareClause } from '../../state/typing/clauseClipboard';
import { chosenParagraph, paragraphTyping, textEditing } from '../../state/typing/textEditing';
import { listFonts, saveTextDefault, textStyles } from '../../state/typing/textStyles';
import type { AppWindow } from '../../window/appWindow';
import type { Feature } from '../../window/feature';
import { derive, during, watch } from '../../window/slices';
import { endElsewhere } from '../kit/typedBox/endElsewhere';
import { keepEarlyTyping } from './keepEarlyTyping';
import { keepMarks } from './marks/keepMarks';
import { openEarlyPressed } from './openEarly';
import { TextEditHost } from './TextEditHost';
import { TextsOverHost } from './TextsOverHost';

/**
 * Ribbon inputs for the style of added text, built anew from each state of textStyles.
 */
const addedText = (app: AppWindow, { next, isKept, installed }: ReturnType<typeof textStyles.load>) =>
  ({
    textStyle: next,
    // The patch is laid over the present style: changing the size alone keeps the font and colour.
    changeTextStyle: patch => app.set(textStyles, { next: { ...next, ...patch } }),
    textDefaultKept: isKept,
    keepTextDefault(style) {
      saveTextDefault(style);
      // Without a style the default is given up, and the next text goes back to DEFAULT_TEXT_STYLE
      // at once. Keeping a style leaves `next` as it is.
      app.set(textStyles, { isKept: !!style, ...(!style && { next: DEFAULT_TEXT_STYLE }) });
      setStatus(
        app,
        style
          ? t('Style par défaut du texte ajouté gardé : il servira aussi aux prochaines sessions.')
          : t('Style par défaut du texte ajouté : retour à Helvetica 12 noir.'),
      );
    },
    systemFonts: installed,
  }) satisfies Partial<BroughtInputs>;

export const textEditingFeature: Feature = {
  tools: ['editText'],
  layers: { textEdit: TextEditHost },
  dialogs: { textsOver: TextsOverHost },
  typing: paragraphTyping,
  deletions: {
    textBlock: {
      description: t('Supprimer le texte sélectionné'),
      // Imported when it is first run, so openParagraph isn't loaded with the feature.
      run: app => import('./openParagraph').then(({ deleteParagraph }) => deleteParagraph(app)),
    },
  },
  ribbon: derive(
    app => [
      app,
      app.get(textStyles),
      app.get(textEditing).typed,
      app.get(textEditing).ribbon,
      app.get(chosenParagraph),
    ],
    (app, styles, _typed, ribbon, chosen) => ({
      ...addedText(app, styles),
      ...(chosen && ribbon?.(app, chosen)),
    }),
  ),
  // Gives back one function that ends all of these together. The import for the editing tool may
  // finish after the tool has been left; beginEditing therefore gets the signal and checks it
  // before it listens to keys.
  start: app =>
    allOff(
      keepEarlyTyping(app),
      keepMarks(app),
      openEarlyPressed(app),
      during(
        app,
        toolSettings,
        ({ tool }) => tool === 'editText',
        (_, signal) => void import('./beginEditing').then(({ beginEditing }) => beginEditing(app, signal)),
      ),
      shareClause(app),
      endElsewhere(app, textEditing, ({ typed }) => typed?.block, '.paragraph-editor'),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool === 'editText' || tool === 'addText',
        isText => isText && void listFonts(app),
      ),
      watch(
        app,
        toolSettings,
        ({ tool }) => tool,
        () => app.get(textEditing).awaited && app.set(textEditing, { awaited: null }),
      ),
      watch(
        app,
        documentState,
        ({ edition }) => edition,
        () => {
          // These hold blocks or presses of the edition before; `typed` is not among them.
          app.set(textEditing, { settling: [], chosen: null, awaited: null, pendingOpen: null, returning: null });
          forgetReadings(app);
        },
      ),
      // A paragraph that was read before would bring back what has been taken out of it.
      watch(
        app,
        redactionNote,
        ({ removals }) => removals,
        () => {
          // Narrower than for a new edition: settling texts, a pending press and `returning` stay.
          app.set(textEditing, { chosen: null, awaited: null });
          // The selection is a slice of its own, so clearing `chosen` doesn't clear it.
          selectOnPage(app, 'textBlock', null);
          forgetReadings(app);
        },
      ),
    ),
};
