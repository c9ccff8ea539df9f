const stepsOf = (path: string) => path.replace(/[\\/]+$/, '').split(/[\\/]/);

/** From the document's folder, where there is one and the target is on the same drive. */
export function relativeLinkPath(folder: string | undefined, target: string): string {
  if (!folder) return target;
  const [from, to] = [stepsOf(folder), stepsOf(target)];
  let common = 0;
  while (common < to.length - 1 && from[common]?.toLowerCase() === to[common]?.toLowerCase()) common++;
  // Network paths stay whole; beneath the root of a system without drives, the first folder stands for the drive.
  if (/^[\\/]{2}/.test(target) || common <= (to[0] ? 0 : 1)) return target;
  return [...from.slice(common).map(() => '..'), ...to.slice(common)].join('/');
}

/** The path that a link means, with the separator of the folder's system. */
export function resolveLinkPath(folder: string | undefined, path: string): string {
  const separator = (folder ?? path).match(/^\/(?!\/)/) ? '/' : '\\';
  // "/c/" is how PDFs name the drives of Windows.
  if (separator === '\\') path = path.replace(/^\/([a-z])(?=\/)/i, '$1:');
  const isAbsolute = /^([a-z]:[\\/]|[\\/]{2})/i.test(path) || (separator === '/' && path.startsWith('/'));
  if (!folder || isAbsolute) return path.replace(/[\\/]/g, separator);
  const steps = stepsOf(folder);
  // On a server the way up ends at the folder that it shares: above lie other servers.
  const root = /^[\\/]{2}/.test(folder) ? 4 : 1;
  for (const step of stepsOf(path)) {
    if (step !== '..') steps.push(...(step && step !== '.' ? [step] : []));
    else if (steps.length > root) steps.pop();
  }
  return steps.join(separator);
}
