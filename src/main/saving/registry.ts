import type { JsonFile } from '../jsonFile';

/** Lists in a file of the profile the temporary files that exist. What can't be written there is lost, and the save goes on. */
export function createRegistry(file: JsonFile) {
  const list = () => {
    const paths = file.read();
    return Array.isArray(paths) ? paths.filter(path => typeof path === 'string') : [];
  };
  const write = (paths: string[]) => {
    try {
      file.write(paths);
    } catch {
      // A full disk of the profile is no reason to refuse a document its place on another.
    }
  };

  return {
    list,
    add(path: string) {
      write([...list().filter(other => other !== path), path]);
    },
    remove(...paths: string[]) {
      const before = list();
      const after = before.filter(path => !paths.includes(path));
      if (after.length < before.length) write(after);
    },
  };
}
