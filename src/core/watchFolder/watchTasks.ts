// What has become of the files that a watched folder has taken. Each function gives a new list, in which all tasks but the
// changed ones are the same as before.
import { clamp } from '../../shared/clamp';
import { french } from '../i18n';
import { picturesOfPages } from './picturesOfPages';
import { sameish } from './watchCandidate';

/** With the word that the user reads. */
export const STATE_LABELS = {
  waiting: french('En attente'),
  suspended: french('Suspendue'),
  running: french('En cours'),
  done: french('Convertie'),
  failed: french('Échec'),
} as const;

export interface WatchTask {
  id: string;
  name: string;
  /** Where the file is now. */
  location: string;
  state: keyof typeof STATE_LABELS;
  /** The step that is under way, the notes of what was made, or why it failed. */
  detail: string;
  /** Names of the files that were made. */
  results: readonly string[];
  /** Why these have to be checked, while the file itself is still to be moved. */
  missing?: readonly string[];
  /** In milliseconds. */
  added: number;
  /** The file is in "Traités". */
  stored?: boolean;
}

type Tasks = readonly WatchTask[];

/** Of the converted files, so many stay in the list: a folder may be watched for weeks. */
export const MOST_DONE = 500;

let count = 0;

/** Files that are waiting or being worked on already are left out. */
export function addTasks(
  tasks: Tasks,
  files: readonly { name: string; location: string }[],
  now = Date.now(),
): WatchTask[] {
  const known = new Set(tasks.filter(isOpen).map(({ location }) => sameish(location)));
  const fresh = files.filter(({ location }) => !known.has(sameish(location)));
  const made = fresh.map(
    ({ name, location }): WatchTask => ({
      id: `w${now.toString(36)}-${++count}`,
      name,
      location,
      detail: '',
      results: [],
      added: now,
      state: 'waiting',
    }),
  );
  let surplus = tasks.filter(({ state }) => state === 'done').length - MOST_DONE;
  const kept = surplus > 0 ? tasks.filter(({ state }) => state !== 'done' || surplus-- <= 0) : tasks;
  return [...kept, ...made];
}

const isOpen = ({ state }: WatchTask) => state !== 'done' && state !== 'failed';

/** The oldest ones, as far as there is room. */
export function tasksToStart(tasks: Tasks, processes = 1): WatchTask[] {
  const running = tasks.filter(({ state }) => state === 'running').length;
  const room = clamp(Math.round(processes), 1, 4) - running;
  if (room <= 0) return [];
  const isShown = picturesOfPages(tasks);
  return tasks.filter(task => task.state === 'waiting' && !isShown(task)).slice(0, room);
}

export const updateTask = (tasks: Tasks, id: string, changes: Partial<WatchTask>) =>
  tasks.map(task => (task.id === id ? { ...task, ...changes } : task));

export const toggleSuspend = (tasks: Tasks, id: string) =>
  tasks.map((task): WatchTask => {
    if (task.id !== id) return task;
    if (task.state === 'waiting') return { ...task, state: 'suspended' };
    return task.state === 'suspended' ? { ...task, state: 'waiting' } : task;
  });

/** From where its file now lies. What was written stays: then the file only has to be moved. */
export const retryTask = (tasks: Tasks, id: string) =>
  tasks.map(
    (task): WatchTask => (task.id === id && task.state === 'failed' ? { ...task, state: 'waiting', detail: '' } : task),
  );

/** The tasks once files that were stuck could be moved at last. */
export function tasksMoved(tasks: Tasks, moved: readonly { from: string; to: string }[]): Tasks {
  if (!moved.length) return tasks;
  const places = new Map(moved.map(({ from, to }) => [sameish(from), to]));
  return tasks.map((task): WatchTask => {
    const location = places.get(sameish(task.location));
    if (location === undefined || task.state === 'running') return task;
    const isConverted = task.state === 'failed' && task.results.length > 0;
    return { ...task, location, stored: true, ...(isConverted && { state: 'done', detail: '' }) };
  });
}

export const removeTask = (tasks: Tasks, id: string) =>
  tasks.filter(task => task.id !== id || task.state === 'running');

/** Failed ones stay, to be tried again or removed. */
export const clearFinished = (tasks: Tasks) => tasks.filter(({ state }) => state !== 'done');
