import './textEditing.css';
import type { LayerProps } from '../../layers';
import { textEditing } from '../../state/typing/textEditing';
import { useSlice } from '../../window/hooks';
import { usePageFrame } from '../kit/pageLayers/pageFrame';
import { FlawNotes } from './FlawNotes';
import { Paragraphs } from './Paragraphs';
import { TypedTexts } from './TypedTexts';
import { useBlocks } from './useBlocks';

/**
 * The paragraphs of a page's own text, to be corrected, moved and deleted where they stand. Inactive, it only tells what
 * won't come out right of them.
 */
export default function TextEditLayer({ isActive, ...layer }: LayerProps & { isActive: boolean }) {
  const frame = usePageFrame(layer);
  const blocks = useBlocks(layer);
  const typedKey = useSlice(textEditing, ({ typed }) =>
    typed?.pageId === layer.page.id ? typed.block.key : undefined,
  );
  if (!frame) return null;
  return (
    <>
      <FlawNotes frame={frame} typedKey={typedKey} isBrief={!isActive} />
      {isActive && <Paragraphs frame={frame} blocks={blocks} typedKey={typedKey} />}
      <TypedTexts frame={frame} blocks={blocks} />
    </>
  );
}
