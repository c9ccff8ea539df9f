import './textEditing.css';
import { memo, use, useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { type Rect, transformRect } from '../../../core/document/geometry';
import type { TextEdit } from '../../../core/text/edits/textEdit';
import type { TextBlock } from '../../../core/text/textBlocks';
import { t } from '../../i18n';
import type { LayerProps } from '../../layers';
import { editBox, editOf, pageTextBlocks } from '../../pdf/pageEditing';
import { needsRecognition } from '../../pdf/pageText';
import { pageViewFor } from '../../pdf/pageView';
import { selection, selectOnPage } from '../../state/selection';
import { textEditing } from '../../state/textEditing';
import { useAppWindow, useSlice } from '../../window/hooks';
import { PicturedFile } from '../kit/PageCanvas';
import { type PageFrame, usePageFrame } from '../kit/pageFrame';
import { BlockEditor, SettlingText } from './BlockEditor';
import { openParagraph } from './openParagraph';
import { blockUnder } from './openText';
import { ParagraphFrame } from './ParagraphFrame';
import { roomBeside } from './placeText';

/** The paragraphs of a page's own text, to be corrected, moved and deleted where they stand. */
export default function TextEditLayer({ isActive, ...layer }: LayerProps & { isActive: boolean }) {
  const frame = usePageFrame(layer);
  const blocks = useBlocks(layer);
  const settling = useSettling(layer);
  const typed = useSlice(textEditing, ({ typed }) => (typed?.pageId === layer.page.id ? typed : null));
  if (!frame) return null;
  const { page, source } = frame;
  const { view } = source.sizes[page.pageIndex] ?? {};
  const room = (block: TextBlock) => roomBeside(block, blocks ?? [], view ?? block.bbox);
  return (
    <>
      {isActive && <Paragraphs frame={frame} blocks={blocks} typedKey={typed?.block.key} />}
      {settling.map(
        ({ block, ...edits }) =>
          block.key !== typed?.block.key && (
            <SettlingText key={block.key} frame={frame} block={block} {...edits} room={room(block)} />
          ),
      )}
      {typed && <BlockEditor key={typed.block.key} frame={frame} typed={typed} room={room(typed.block)} />}
    </>
  );
}

interface ParagraphsProps {
  frame: PageFrame;
  blocks: readonly TextBlock[] | undefined;
  typedKey: string | undefined;
}

/** There may be hundreds: a letter that is typed draws none of them again. */
const Paragraphs = memo(({ frame, blocks, typedKey }: ParagraphsProps) => {
  const app = useAppWindow();
  const { page, toLayer } = frame;
  const edited = useEditedBoxes(frame);
  const selected = useSlice(selection, ({ textBlock }) => (textBlock?.pageId === page.id ? textBlock.key : undefined));
  const asked = useSlice(textEditing, ({ pendingOpen }) => (pendingOpen?.pageId === page.id ? pendingOpen : null));
  const placed = useMemo(
    () =>
      blocks?.map(block => {
        const edit = editOf(page, block);
        const [dx, dy] = edit?.offset ?? [0, 0];
        const box = (edit && edited.get(edit)) ?? transformRect([1, 0, 0, 1, dx, dy], block.bbox);
        return { block, edit, box };
      }),
    [blocks, page, edited],
  );

  useLayoutEffect(() => {
    if (!placed || !asked) return;
    const block = blockUnder([asked.x, asked.y], placed, toLayer);
    if (block) openParagraph(app, page.id, block, [asked.x, asked.y]);
    else app.set(textEditing, { pendingOpen: null });
  }, [app, page.id, placed, asked, toLayer]);

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: Escape does the same
    <div
      className="text-edit-layer"
      aria-busy={!placed}
      onClick={event => {
        event.stopPropagation();
        if (event.target === event.currentTarget) selectOnPage(app, 'textBlock', null);
      }}
    >
      {!blocks && (
        <p className="page-note late" role="status">
          {t('Lecture du texte de la page…')}
        </p>
      )}
      {blocks && isTextless(blocks) && <WithoutText frame={frame} />}
      {placed?.map(
        ({ block, ...place }) =>
          block.key !== typedKey && (
            <ParagraphFrame
              key={block.key}
              frame={frame}
              block={block}
              {...place}
              isSelected={block.key === selected}
            />
          ),
      )}
    </div>
  );
});

/** A scan often has a stamped number or date. */
const FEW_LETTERS = 200;
const isTextless = (blocks: readonly TextBlock[]) =>
  blocks.reduce((count, { flowText }) => count + flowText.replace(/\s/g, '').length, 0) < FEW_LETTERS;

/** Says why nothing can be corrected on an image of a text. */
function WithoutText({ frame: { page, source } }: { frame: PageFrame }) {
  const [isImage, setImage] = useState(false);
  useEffect(() => {
    let isShown = true;
    void needsRecognition(source, page.pageIndex).then(isNeeded => isShown && setImage(isNeeded));
    return () => {
      isShown = false;
    };
  }, [source, page.pageIndex]);
  return (
    isImage && (
      <p className="page-note" role="status">
        {t('Cette page est une image : elle n’a pas de lettres que l’on puisse modifier.')}
      </p>
    )
  );
}

/** Nothing while they are read. */
function useBlocks({ page: { pageIndex }, source }: LayerProps) {
  const [read, setRead] = useState<{ of: unknown; pageIndex: number; blocks: readonly TextBlock[] }>();
  useEffect(() => {
    let isShown = true;
    void pageTextBlocks(source, pageIndex).then(read => {
      // Spaces alone are nothing that one could see or correct.
      const blocks = read.filter(({ flowText }) => flowText.trim());
      if (isShown) setRead({ of: source, pageIndex, blocks });
    });
    return () => {
      isShown = false;
    };
  }, [source, pageIndex]);
  return read?.of === source && read.pageIndex === pageIndex ? read.blocks : undefined;
}

/** Where the page's edited paragraphs lie, as far as that is known. */
function useEditedBoxes({ page: { pageIndex, textEdits }, source }: PageFrame) {
  const [boxes, setBoxes] = useState<ReadonlyMap<TextEdit, Rect>>(new Map());
  useEffect(() => {
    let isShown = true;
    void Promise.all(textEdits.map(async edit => [edit, await editBox(source, pageIndex, edit)] as const)).then(
      found => {
        if (isShown) setBoxes(new Map(found.flatMap(([edit, box]) => (box ? [[edit, box] as const] : []))));
      },
    );
    return () => {
      isShown = false;
    };
  }, [source, pageIndex, textEdits]);
  return boxes;
}

/** What was typed on this page and its picture doesn't show yet: the old text must not come back in between. */
function useSettling({ page, source }: LayerProps) {
  const app = useAppWindow();
  const settling = useSlice(textEditing, ({ settling }) => settling);
  const pictured = use(PicturedFile);
  const waits = settling.some(({ pageId }) => pageId === page.id);
  useEffect(() => {
    if (!waits) return;
    let isCurrent = true;
    const drop = () => {
      const { settling } = app.get(textEditing);
      if (isCurrent) app.set(textEditing, { settling: settling.filter(({ pageId }) => pageId !== page.id) });
    };
    pageViewFor(page, source).then(({ pdf }) => pdf === pictured && drop(), drop);
    return () => {
      isCurrent = false;
    };
  }, [app, waits, page, source, pictured]);
  return useMemo(() => settling.filter(({ pageId }) => pageId === page.id), [settling, page.id]);
}
