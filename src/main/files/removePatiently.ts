import { rm } from 'node:fs/promises';

/** An antivirus or a backup may hold the file for a moment. Node.js tries again only where it may remove folders too. */
export const removePatiently = (path: string) => rm(path, { recursive: true, force: true, maxRetries: 5 });
