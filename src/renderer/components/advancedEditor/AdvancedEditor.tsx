import './AdvancedEditor.css';
import { useEffect } from 'react';
import { boxInHand } from '../../state/advancedEditor/boxInHand';
import { advancedEditor } from '../../state/frame/frame';
import { useAppWindow, useSlice } from '../../window/hooks';
import { focusedElement } from '../kit/keys/focus';
import { focusViewer } from '../kit/keys/viewerKeys';
import { endElsewhere } from '../kit/typedBox/endElsewhere';
import { EditorDialogs } from './dialogs';
import { EditorView } from './EditorView';
import { SidePanel } from './panel/SidePanel';
import { EditorRibbon } from './ribbon/EditorRibbon';
import { StatusLine } from './StatusLine';

/** The pages of the document as those of a word processor. */
export default function AdvancedEditor() {
  const app = useAppWindow();
  const isClosing = useSlice(advancedEditor, ({ closing }) => !!closing);
  // A press can lead from one cell of a table to another.
  useEffect(() => endElsewhere(app, boxInHand, ({ typed }) => typed?.cell ?? typed?.before, '.typing-frame'), [app]);
  // What had the focus is covered now.
  useEffect(() => {
    if (!focusedElement()) focusViewer();
  }, []);
  return (
    <div className="advanced-editor" inert={isClosing}>
      <EditorRibbon />
      <div className="advanced-body">
        <EditorView />
        <SidePanel />
      </div>
      <StatusLine />
      <EditorDialogs />
    </div>
  );
}
