import { folderOf } from '../../shared/fileName';
import { kindOfType } from '../creation/fileKinds';
import { extensionOf } from '../document/canOpenAttachment';
import { insideFolder } from './watchCandidate';
import type { WatchTask } from './watchTasks';

const kindOf = ({ name }: WatchTask) => kindOfType(extensionOf(name));

/** Pictures beside or below a web page stay there until it is converted: it may show them. */
export function picturesOfPages(tasks: readonly WatchTask[]) {
  const pages = tasks.filter(task => (task.state === 'waiting' || task.state === 'running') && kindOf(task) === 'web');
  const folders = [...new Set(pages.map(({ location }) => folderOf(location)))];
  return (task: WatchTask) => kindOf(task) === 'image' && folders.some(folder => insideFolder(task.location, folder));
}
