import './AdvancedEditor.css';
import { useEffect } from 'react';
import { useAppWindow } from '../../window/hooks';
import { EditorDialogs } from './dialogs';
import { EditorView } from './EditorView';
import { followEditorKeys } from './editorKeys';
import { SidePanel } from './panel/SidePanel';
import { EditorRibbon } from './ribbon/EditorRibbon';
import { StatusLine } from './StatusLine';

/** The pages of the document as those of a word processor. */
export default function AdvancedEditor() {
  const app = useAppWindow();
  useEffect(() => followEditorKeys(app), [app]);
  return (
    <div className="advanced-editor">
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
