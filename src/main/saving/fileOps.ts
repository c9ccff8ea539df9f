import { constants, createReadStream } from 'node:fs';
import {
  type FileHandle,
  mkdir,
  open,
  readFile,
  readlink,
  realpath,
  rename,
  stat,
  statfs,
  unlink,
  writeFile,
} from 'node:fs/promises';
import { dirname, resolve } from 'node:path';
import { note } from '../journal/journal';
import { codeOf } from './writeError';

/** An open file of the safe write. Positions are counted from the beginning of the file. */
export interface WritableFile {
  /** The number of bytes written, which may be fewer than given. */
  write(bytes: Uint8Array, position: number): Promise<number>;
  /** The number of bytes read into the buffer. */
  read(buffer: Uint8Array, position: number): Promise<number>;
  flush(): Promise<void>;
  truncate(size: number): Promise<void>;
  close(): Promise<void>;
}

export interface FileState {
  path: string;
  size: number;
  isFolder: boolean;
  /** And no folder, device or pipe. */
  isFile: boolean;
  /** The permission bits, as everywhere but on Windows, which only tells "read-only". */
  mode: number;
  owner: number;
  group: number;
  /** When its content, and anything of it, last changed: in nanoseconds since 1970, as exactly as the file system knows. */
  modified: bigint;
  changed: bigint;
  inode: bigint;
  /** The file system that it is on. */
  device: string;
}

/** Every file operation of the safe write, so that tests can play a full disk, a lock or a lost server. */
export interface FileOps {
  /** A new file; fails when the name exists. It gets the rights of the former file that it will replace. */
  create(path: string, former?: FileState): Promise<WritableFile>;
  /** An existing file, for reading and writing, with its content. */
  change(path: string): Promise<WritableFile>;
  read(path: string): Promise<WritableFile>;
  stat(path: string): Promise<FileState>;
  /** Asks the disk that a folder is on for its free room: unlike a date, that is never answered from memory. */
  ask(folder: string): Promise<unknown>;
  /** The file that a symbolic link stands for; any other path as it is. */
  follow(path: string): Promise<string>;
  /** Replaces the destination. */
  rename(from: string, to: string): Promise<void>;
  unlink(path: string): Promise<void>;
  /** Replaces the content of the destination. */
  copy(from: string, to: string): Promise<void>;
  /** With its missing parents. */
  makeFolder(path: string): Promise<void>;
}

export const systemFiles: FileOps = {
  async create(path, former) {
    if (former && process.platform === 'win32' && (await createAsWindows(path, former.path))) {
      return writable(await open(path, 'r+'));
    }
    // Nobody else may open it before it has its rights.
    const file = await open(path, 'wx+', former ? 0o600 : 0o666);
    if (former) await giveRights(file, former);
    return writable(file);
  },
  change: async path => writable(await open(path, 'r+')),
  read: async path => writable(await open(path, 'r')),
  async stat(path) {
    const found = await stat(path, { bigint: true });
    return {
      path,
      size: Number(found.size),
      isFolder: found.isDirectory(),
      isFile: found.isFile(),
      mode: Number(found.mode),
      owner: Number(found.uid),
      group: Number(found.gid),
      modified: found.mtimeNs,
      changed: found.ctimeNs,
      inode: found.ino,
      device: String(found.dev),
    };
  },
  ask: statfs,
  async follow(path) {
    const next = await readlink(path).catch(() => undefined);
    if (next === undefined) return path;
    // The file may be missing: it is then written where the link leads.
    return realpath(path).catch(() => resolve(dirname(path), next));
  },
  async rename(from, to) {
    await rename(from, to);
    await flushFolder(dirname(to));
  },
  unlink,
  async copy(from, to) {
    // Not copyFile: on a file of another user it fails after it has emptied it. And what is there keeps its space on a
    // full disk until it is written over.
    const file = await open(to, constants.O_RDWR | constants.O_CREAT, 0o600);
    try {
      await writeFile(file, createReadStream(from, { highWaterMark: 1 << 20 }));
      await file.truncate((await stat(from)).size);
    } finally {
      await file.close();
    }
    await flushPath(to);
  },
  async makeFolder(path) {
    await mkdir(path, { recursive: true });
  },
};

const writable = (file: FileHandle): WritableFile => ({
  write: async (bytes, position) => (await file.write(bytes, 0, bytes.length, position)).bytesWritten,
  read: async (buffer, position) => (await file.read(buffer, 0, buffer.length, position)).bytesRead,
  flush: () => flush(file),
  truncate: size => file.truncate(size),
  close: () => file.close(),
});

/** Only the administrator can give a file away, and some network folders know no rights at all. */
async function giveRights(file: FileHandle, { owner, group, mode }: FileState) {
  const sameGroup = await file
    .chown(owner, group)
    .catch(() => file.chown(-1, group))
    .then(
      () => true,
      () => false,
    );
  // What the former group was allowed is not meant for another one.
  await file.chmod(mode & (sameGroup ? 0o777 : 0o707)).catch(() => {});
}

/** Not `ReplaceFileW`, which keeps rights too: when it fails half way, no file is left under the name. */
async function createAsWindows(path: string, former: string) {
  // Whoever may not write the former file could not remove one with the same rights.
  await open(former, 'r+').then(
    file => file.close(),
    error => {
      if (codeOf(error) === 'EPERM') throw error;
    },
  );
  // Some offices let no library run that they don't know.
  const library = await import('../system/windows/createLike').catch(error => {
    note('AVERT', 'enregistrement', `droits du fichier remplacé non repris : ${error.message}`);
    return undefined;
  });
  if (!(await library?.createLike(former, path))) return false;
  // Says that the file came from the Internet, so that other programs are careful with it. Most have none.
  const origin = ':Zone.Identifier';
  await readFile(former + origin)
    .then(mark => writeFile(path + origin, mark))
    .catch(() => {});
  return true;
}

const CANNOT_FLUSH = new Set(['EINVAL', 'ENOTSUP', 'ENOSYS']);

async function flush(file: FileHandle) {
  await file.sync().catch(error => {
    if (!CANNOT_FLUSH.has(codeOf(error))) throw error;
  });
}

/** Puts a file and its name on the disk. */
export async function flushPath(path: string) {
  const file = await open(path, 'r+');
  await flush(file).finally(() => file.close());
  await flushFolder(dirname(path));
}

/** Puts new names on the disk too, where the system can. */
async function flushFolder(path: string) {
  const folder = await open(path, 'r').catch(() => undefined);
  await folder?.sync().catch(() => {});
  await folder?.close().catch(() => {});
}
