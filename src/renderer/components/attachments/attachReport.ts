import { changeAttachments } from '../../state/attachments/attachments';
import type { AppWindow } from '../../window/appWindow';
import { unlockAttachments } from '../files/passwords/unlockAttachments';
import { newAttachment } from './attachFiles';
import { mayAttach } from './mayAttach';

/** A report that the program has made of the document: it takes the place of the last one. Answers whether it is attached. */
export async function attachReport(app: AppWindow, name: string, html: string, description: string): Promise<boolean> {
  if (!mayAttach(app) || !(await unlockAttachments(app))) return false;
  const report = { ...newAttachment({ name, bytes: new TextEncoder().encode(html) }), description };
  await changeAttachments(app, list => [...list.filter(file => file.name !== name || file.folder), report]);
  return true;
}
